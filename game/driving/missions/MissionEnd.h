#pragma once
#include "game/driving/player/missions/MissionData.h"

// How a mission went, as its result tells it.
struct MissionEnd {
  SharedMission mission;
  GameEndReason reason = GameEndReason::Success;
  float timeSpent = 0, speed = 0;  // seconds, mph
  int passengers = 0, floor = 0, distance = 0;
  int place = 0;  // of a race; 0: none
  // Seconds: from the winner to the next one, from others to the winner, or from a loser to the last place that counts.
  float gap = 0;
  bool isTutorial = false, asksToRate = false;

  // Who has hardly driven has no pace by which the gap could be told.
  bool TellsGap() const { return gap > 0 && gap < 60; }

  // The place by which it is paid: only races have others than the first.
  int PaidPlace() const { return mission->mType == MissionType::Race ? std::max(place, 1) : 1; }
  bool Won() const {
    using enum GameEndReason;
    static_assert(CountUpTo<OnlineRaceLost>() == 13, "does the new reason count as success?");
    return IsOneOf(reason, {Success, SuccessOneTimeReward, OnlineRaceWon});
  }
};
