#pragma once
#include "game/shared/core/EventManager.h"

// Switches between the two games, by a button.
class GameDoor : public Component, public Tandrel::IEventNotifiable {
 public:
  bool afterFirstSteps = false;  // hidden until the player has completed the tutorial

  void ToFeastLane();
  void ToGarage();

  void OnStart() override;
  void OnEventHappend(Tandrel::EventType type) override;
  MEMBERS(GameDoor, Component, afterFirstSteps, ToFeastLane, ToGarage)

 private:
  void Refresh();
};
