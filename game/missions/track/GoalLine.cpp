/*
 * Registers GoalLine, whose methods hand their names to NotBuilt, the trigger and enable hooks
 * included. GetCurrentRacingTrack then returns null, so check it before use, and
 * GetRewardingPositionCount returns 0 for any mission data it is given.
 */
#include "game/missions/track/GoalLine.h"

REGISTER(GoalLine)
RacingTrack* GoalLine::GetCurrentRacingTrack() const {
  NotBuilt("GoalLine::GetCurrentRacingTrack");
  return {};
}
void GoalLine::CheckAndEndRaceForAIFinish(RacingTrack&) { NotBuilt("GoalLine::CheckAndEndRaceForAIFinish"); }
void GoalLine::TriggerOpponentWon() { NotBuilt("GoalLine::TriggerOpponentWon"); }
int GoalLine::GetRewardingPositionCount(const MissionData&) {
  NotBuilt("GoalLine::GetRewardingPositionCount");
  return {};
}
void GoalLine::TriggerObject() { NotBuilt("GoalLine::TriggerObject"); }
void GoalLine::OnCreate() { NotBuilt("GoalLine::OnCreate"); }
void GoalLine::OnEnable() { NotBuilt("GoalLine::OnEnable"); }
void GoalLine::OnDisable() { NotBuilt("GoalLine::OnDisable"); }
void GoalLine::OnTriggerEnter(Collider&) { NotBuilt("GoalLine::OnTriggerEnter"); }
