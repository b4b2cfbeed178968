#include "game/cards/season/DailyCheckIn.h"

#include "game/cards/record/player/RewardLists.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/startup/bundles/AssetManager.h"

DailyCheckInRewardsHandler::DailyCheckInRewardsHandler() {
  if (!AssetManager::Available()) return;
  dailyCheckInRewards =
      RewardLists::Read<DailyCheckInRewards>(AssetManager::Instance()->LoadDailyCheckInData(), "DailyCheckInRewards");
  if (!dailyCheckInRewards) return;
  RewardLists::DropUnknown(dailyCheckInRewards->rewards, "DailyCheckInRewards");
  for (DailyCheckInRewardInfo& reward : dailyCheckInRewards->rewards) reward.rewardArena = RewardLists::PlayersArena();
}

int DailyCheckInRewardsHandler::CurrentDay() const {
  if (!dailyCheckInRewards) return 0;
  const auto& rewards = dailyCheckInRewards->rewards;
  const auto firstUnclaimed = std::ranges::find_if(rewards, [](const DailyCheckInRewardInfo& reward) {
    return !UserData::Instance || !UserData::Instance->HasReceivedCheckInReward(reward.uniqueID);
  });
  return int(firstUnclaimed - rewards.begin());
}

bool DailyCheckInRewardsHandler::IsDailyRewardAvailable() const {
  if (!DailyCheckInController::IsEnabled() || !dailyCheckInRewards || !UserData::Instance) return false;
  if (CurrentDay() >= int(dailyCheckInRewards->rewards.size())) return false;
  return Renewal::NextDay(UserData::Instance->LastDailyCheckInTicks()).Due();
}

const DailyCheckInRewardInfo* DailyCheckInRewardsHandler::GetReward(int uniqueId) const {
  if (uniqueId < 0 || !dailyCheckInRewards || !UserData::Instance) return nullptr;
  if (UserData::Instance->HasReceivedCheckInReward(uniqueId)) return nullptr;
  const auto& rewards = dailyCheckInRewards->rewards;
  const auto found = std::find_if(rewards.rbegin(), rewards.rend(),
                                  [&](const DailyCheckInRewardInfo& reward) { return reward.uniqueID == uniqueId; });
  return found == rewards.rend() ? nullptr : &*found;
}

bool DailyCheckInRewardsHandler::RequestReward(int uniqueId, int checkInDay) {
  const DailyCheckInRewardInfo* reward = GetReward(uniqueId);
  return reward && IsDailyRewardAvailable() && UserData::Instance->RequestDailyCheckInReward(*reward, checkInDay);
}
