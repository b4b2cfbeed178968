#pragma once
#include "game/driving/player/missions/MissionData.h"

// The result of a mission.
struct MissionEnd {
  SharedMission mission;
  GameEndReason reason = GameEndReason::Success;
  float timeSpent = 0;  // seconds
  float speed = 0;      // mph
  int passengers = 0, floor = 0, distance = 0;
  int place = 0;  // in a race; 0: none
  // In seconds. For the winner: the lead over the next car. For others who succeeded: how far they were behind the
  // winner. For a player who lost: how far they were behind the last place that counts.
  float gap = 0;
  bool isTutorial = false, asksToRate = false;

  // A player who has hardly driven has no average speed to estimate the gap from, so large values are not shown.
  bool ShowsGap() const { return gap > 0 && gap < 60; }

  // The place that decides the reward. Only races reward other places than the first.
  int RewardedPlace() const { return mission->mType == MissionType::Race ? std::max(place, 1) : 1; }
  bool Won() const {
    using enum GameEndReason;
    static_assert(CountUpTo<OnlineRaceLost>() == 13, "does the new reason count as success?");
    return IsOneOf(reason, {Success, SuccessOneTimeReward, OnlineRaceWon});
  }
};
