#include "game/cardgame/store/season/DailyCheckInController.h"

#include "game/cardgame/matches/Arena.h"

REGISTER(DailyCheckInController)

bool DailyCheckInController::IsEnabled() { return Arena::instance && Arena::instance->showDailyCheckIn; }

DailyCheckInRewardsHandler& DailyCheckInController::RewardsHandler() {
  static std::optional<DailyCheckInRewardsHandler> handler;
  if (!handler || !handler->Rewards()) handler.emplace();  // the bundles may have come meanwhile
  return *handler;
}
