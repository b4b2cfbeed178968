#pragma once
#include "game/cardgame/store/events/PointEventInfo.h"
#include "game/ui/windows/QvWindow.h"

// The window of the point event: its road of rewards.
class PointEventController : public QvWindow {
 public:
  using RequestRewardHandler = Action<int>;  // the reward's place

  static PointEventInfoHandler& InfoHandler();  // loaded when first asked for
  static void LoadInfo();                       // anew
  static int LastPoints();                      // that the player has seen
  static void SetLastPoints(int points);
  MEMBERS(PointEventController, QvWindow)
};
