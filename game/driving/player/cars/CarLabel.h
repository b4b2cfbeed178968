#pragma once
#include "engine/interface/Text.h"
#include "game/shared/core/EventManager.h"

// Shows the tier, name and stars of the player's current car. Hidden if there is none.
class CarLabel : public Component, public Tandrel::IEventNotifiable {
 public:
  Ref<Text> tier, carName, stars;
  bool ofAll = false;  // shows the stars as "2/25" instead of "2"

  void OnStart() override;
  void OnEnable() override;
  void OnEventHappend(Tandrel::EventType eventType) override;
  MEMBERS(CarLabel, Component, tier, carName, stars, ofAll)

 private:
  void Refresh();
};
