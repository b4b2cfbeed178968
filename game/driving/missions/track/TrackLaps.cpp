// Laps and places on a course.
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

// A car that reverses over the line or respawns behind it crosses it again. That only counts as a lap if at least half
// of the waypoints have been passed since the previous lap.
bool RacingTrack::OnAICrossedFinishLine(VKX_AICarController* ai) {
  if (!ai) return false;
  int& laps = aiLapProgress[ai];
  const int waypoints = wayPointsContainer ? int(wayPointsContainer->waypoints.size()) : 0;
  if (ai->totalWaypointPassed < laps * waypoints + waypoints / 2) return false;
  if (++laps < requiredLaps) return false;
  MarkAIFinished(ai);
  return true;
}

bool RacingTrack::OnPlayerCrossedFinishLine(WayPointTracker* tracker) {
  if (tracker && tracker->currentWaypoint() < tracker->MaxWayPoints() / 2) return false;
  onLapCompleted.Raise(++playerCurrentLap, requiredLaps);
  if (playerCurrentLap >= requiredLaps) return true;
  if (tracker) tracker->SetCurrentWaypoint(0);
  return false;
}

void RacingTrack::SetPlayerLaps(int completed) {
  if (std::exchange(playerCurrentLap, completed) != completed) onLapCompleted.Raise(completed, requiredLaps);
}

void RacingTrack::MarkAIFinished(VKX_AICarController* ai) {
  if (!HasAICompletedRace(ai)) aiFinishedRace.push_back(ai);
}

bool RacingTrack::HasAICompletedRace(VKX_AICarController* ai) const { return Contains(aiFinishedRace, ai); }

int RacingTrack::FinishedCount() const { return int(aiFinishedRace.size()); }

int RacingTrack::GetAICurrentLap(VKX_AICarController* ai) const {
  const auto found = aiLapProgress.find(ai);
  return found == aiLapProgress.end() ? 0 : found->second;
}

int RacingTrack::RecordFinish(const std::string& carName) {
  if (const int place = GetFinalPosition(carName); place > 0) return place;
  if (finishOrder.empty()) firstFinish = Time::now;
  finishOrder.push_back(carName);
  return int(finishOrder.size());
}

int RacingTrack::GetFinalPosition(const std::string& carName) const {
  const auto found = std::find(finishOrder.begin(), finishOrder.end(), carName);
  return found == finishOrder.end() ? -1 : int(found - finishOrder.begin()) + 1;
}

void RacingTrack::ResetLaps() {
  playerCurrentLap = 0;
  aiFinishedRace.clear();
  aiLapProgress.clear();
  ResetFinishOrder();
}

void RacingTrack::ResetFinishOrder() { finishOrder.clear(); }
