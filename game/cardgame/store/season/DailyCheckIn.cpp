#include "game/cardgame/store/season/DailyCheckInController.h"

REGISTER(DailyCheckInController)

bool DailyCheckInController::IsEnabled() { return false; }
DailyCheckInRewardsHandler& DailyCheckInController::RewardsHandler() {
  static DailyCheckInRewardsHandler handler;
  return handler;
}
DailyCheckInRewardsHandler::DailyCheckInRewardsHandler() { NotBuilt("DailyCheckInRewardsHandler"); }
bool DailyCheckInRewardsHandler::IsDailyRewardAvailable() const { return false; }
bool DailyCheckInRewardsHandler::RequestReward(int, int) { return false; }
const DailyCheckInRewardInfo* DailyCheckInRewardsHandler::GetReward(int) const { return nullptr; }
