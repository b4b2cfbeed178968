#pragma once
#include "engine/interface/Text.h"
#include "game/shared/core/EventManager.h"

// Says which car the player drives: its tier, its name and its stars. Hidden while he has none.
class CarLabel : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<Text> tier, carName, stars;
  bool ofAll = false;  // the stars as a share of all that the car can have

  void OnStart() override;
  void OnEnable() override;
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(CarLabel, Component, tier, carName, stars, ofAll)

 private:
  void Refresh();
};
