#pragma once
#include "game/shared/core/EventManager.h"

// Switches between the driving game, which starts in the garage, and the card game, Feast Lane. Called by buttons.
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
