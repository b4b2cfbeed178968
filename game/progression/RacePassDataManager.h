#pragma once
#include "game/core/Singleton.h"
#include "game/missions/ResourceItem.h"

enum class RacePassItemTier { Free, RacePass };

// What a level of the season's pass gives on one of its two tracks.
struct RacePassReward {
  int Id = 0, UnlocksAt = 0;  // completed levels
  RacePassItemTier Tier = RacePassItemTier::Free;
  std::vector<ResourceItem> Rewards;
};

// The season that runs now.
class RacePassDataManager : public StrictSingleton<RacePassDataManager> {
 public:
  std::vector<RacePassReward> currentRewards;
  const RacePassReward* GetRacePassData(int racePassId) const;  // none when the season has no such item
  bool IsRacePassPremium() const;
  void ActivateRacePassPremium();  // for this season
  Event<> OnRacePassPremiumToggled;
  MEMBERS(RacePassDataManager, Component)
};
