#pragma once
#include "game/cardgame/matches/road/ArenaRoadData.h"
#include "game/ui/windows/QvWindow.h"

class ArenaRoadSection;

// The window that shows the road.
class ArenaRoad : public QvWindow {
 public:
  using RequestRewardHandler = Action<int>;  // the reward's place in their list

  static ::ArenaRoadData& ArenaRoadData();   // the one that all share; throws while there are no arenas yet
  static int GetNextClaimableRewardIndex();  // -1: nothing waits
  void OnRewardBtnClicked(int rewardIndex);  // takes all that waits
  ArenaRoadSection* FindReward(int uniqueID) const;
  MEMBERS(ArenaRoad, QvWindow)
};
