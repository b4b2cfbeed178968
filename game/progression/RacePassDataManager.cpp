#include "game/progression/RacePassDataManager.h"

#include "game/core/ThisRun.h"
#include "game/save/QvPrefs.h"
#include "game/save/SaveFileManager.h"

REGISTER(RacePassDataManager)

const RacePassReward* RacePassDataManager::GetRacePassData(int racePassId) const {
  if (currentRewards.empty()) NotBuilt("RacePassDataManager::Initialize");
  for (const RacePassReward& reward : currentRewards)
    if (reward.Id == racePassId) return &reward;
  return nullptr;
}

bool RacePassDataManager::IsRacePassPremium() const {
  const bool subscriber = ThisRun().isVip || ThisRun().isVipPremium;
  return subscriber || QvPrefs::GetBool("IsRacePassPremium");
}

void RacePassDataManager::ActivateRacePassPremium() {
  if (IsRacePassPremium()) return;
  QvPrefs::SetBool("IsRacePassPremium", true);
  SaveFileManager::SaveNow();
  OnRacePassPremiumToggled.Raise();
}
