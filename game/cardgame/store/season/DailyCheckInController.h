#pragma once
#include "game/cardgame/store/season/DailyCheckIn.h"
#include "game/ui/windows/QvWindow.h"

// The window with the presents of the month.
class DailyCheckInController : public QvWindow {
 public:
  using RequestRewardHandler = Action<int>;  // the day's place

  static bool IsEnabled();
  static DailyCheckInRewardsHandler& RewardsHandler();  // loaded when first asked for
  MEMBERS(DailyCheckInController, QvWindow)
};
