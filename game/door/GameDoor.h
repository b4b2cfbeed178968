#pragma once
#include "game/shared/core/EventManager.h"

// Leads from one game into the other, by a button.
class GameDoor : public Component, public Tandrel::IEventNotifiable {
 public:
  bool afterFirstSteps = false;  // hidden while they lead the player through the garage

  void ToFeastLane();
  void ToGarage();

  void OnStart() override;
  void OnEventHappend(Tandrel::EventType type) override;
  MEMBERS(GameDoor, Component, afterFirstSteps, ToFeastLane, ToGarage)

 private:
  void Refresh();
};
