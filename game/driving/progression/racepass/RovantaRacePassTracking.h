#pragma once
#include "game/driving/progression/racepass/RacePassScreen.h"

// Reports to analytics when the season pass is opened, and when a level of it is bought.
class RovantaRacePassTracking : public Component {
 public:
  Ref<RacePassScreen> racePassScreen;
  void OnCreate() override;
  MEMBERS(RovantaRacePassTracking, Component, racePassScreen)

 private:
  void OnScreenOpened();
  void OnTierPurchased();
};
