#include "game/driving/missions/MissionMode.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/DistanceJumpMode.h"
#include "game/driving/missions/FloorJumpMode.h"
#include "game/driving/missions/ObstacleMode.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/SpeedCameraMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/missions/track/UltraOptimizedRaceFinish.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(MissionMode)
REGISTER(RacingMode)
REGISTER(ObstacleMode)
REGISTER(SpeedCameraMode)
REGISTER(FloorJumpMode)
REGISTER(DistanceJumpMode)

namespace {

float RequiredValue(ConditionType condition) {
  return GameplayManager::Instance()->currentMissionData->Condition(condition);
}

// A player who fell, crashed or ran out of time is told so, rather than that they missed the target.
GameEndReason FailReason(GameEndReason ended, GameEndReason otherwise) {
  static_assert(CountUpTo<GameEndReason::OnlineRaceLost>() == 13, "is the player told the new reason, too?");
  return IsOneOf(ended, {GameEndReason::Fallen, GameEndReason::Crashed, GameEndReason::TimeOver}) ? ended : otherwise;
}

// Estimates how many seconds a car needs to the finish at its average speed so far. `counted`: the waypoints counted
// for it in all laps.
float SecondsToGoal(const RacingTrack& track, vec3 carPosition, int counted) {
  if (!track.startingPoint || !track.goalPoint || !track.wayPointsContainer) return 0;
  const int waypointsPassed = track.Progress(carPosition, counted).first;
  std::vector<vec3> lap{track.startingPoint->WorldPosition()};
  for (const auto& waypoint : track.wayPointsContainer->waypoints) lap.push_back(waypoint->transform->WorldPosition());
  const int waypointsPerLap = int(lap.size()) - 1;
  lap.push_back(track.goalPoint->WorldPosition());
  const float lapLength = LengthOf(lap);

  const int lapsDone = std::min(waypointsPassed / std::max(waypointsPerLap, 1), track.requiredLaps - 1);
  const int passedInLap = std::clamp(waypointsPassed - lapsDone * waypointsPerLap, 0, waypointsPerLap);
  lap[passedInLap] = carPosition;  // the rest of this lap begins there
  const float remaining =
      LengthOf(std::span(lap).subspan(size_t(passedInLap))) + lapLength * float(track.requiredLaps - 1 - lapsDone);
  const float driven = lapLength * float(track.requiredLaps) - remaining;
  return driven > 0 ? UltraOptimizedRaceFinish::CalculateMissionTime() * remaining / driven : 0;
}

// How many seconds the next car is behind a player who has won the race.
float WinningLead(const RacingTrack& track) {
  float shortestLead = INFINITY;
  for (const auto& rival : track.carAIControllers)
    if (rival)
      shortestLead =
          std::min(shortestLead, SecondsToGoal(track, rival->transform->WorldPosition(), rival->totalWaypointPassed));
  return std::isfinite(shortestLead) ? shortestLead : 0;
}

}  // namespace

Transform* MissionMode::startingPoint() const { return currentTrack ? currentTrack->startingPoint.Get() : nullptr; }
Transform* MissionMode::goalPoint() const { return currentTrack ? currentTrack->goalPoint.Get() : nullptr; }

// Two cars start side by side, each two metres from the middle. GameplayManager puts them on the road.
std::pair<vec3, quat> MissionMode::GetOnlineStartPosition(VKX_CarControllerV3*, int index) const {
  const quat heading = startingPoint()->WorldRotation();
  return {startingPoint()->WorldPosition() + heading * vec3(index ? 2 : -2, 0, 0) + vec3(0, 2, 0), heading};
}

void MissionMode::ResetCurrentTrack() {
  if (!currentTrack) return;
  currentTrack->Reset();
  currentTrack->object->SetActive(false);
}

void MissionMode::HideAllTracks() { ShowParts(racingTracks, false); }

void MissionMode::StartCountDown(int number) {
  if (currentTrack) currentTrack->StartCountDown(number);
}

void MissionMode::HideCurrentTrack() {
  if (currentTrack) currentTrack->object->SetActive(false);
  currentTrack = nullptr;
}

bool MissionMode::HasTrack(int level) const {
  return std::ranges::any_of(racingTracks, [level](const auto& track) { return track && track->level == level; });
}

void MissionMode::SwitchOn(RacingTrack* track) {
  currentTrack = track;
  track->object->SetActive(true);
}

void MissionMode::ChooseByNumber(int number) {
  std::vector<RacingTrack*> fitting;
  for (const auto& track : racingTracks)
    if (track && track->level == number) fitting.push_back(track.Get());
  if (fitting.empty()) return LogError("[MissionMode] There is no track {}", number);
  SwitchOn(Random::OneOf(fitting));
}

void MissionMode::ChooseByIndex(int index) {
  if (index < 0 || size_t(index) >= racingTracks.size()) return LogError("No Racing track found");
  SwitchOn(racingTracks[index].Get());
}

// In races and on obstacle courses, a mission's TrackId is the track's own number. In the other modes it is the index
// in the list from content. tools/city/courses/Modes.cpp rejects lists in which the two differ.
void RacingMode::SetTrackLevel(int level) {
  HideAllTracks();  // including the current one, to reset its goal line for ResumeOnlineRace()
  ChooseByNumber(level);
}
void ObstacleMode::SetTrackLevel(int level) { ChooseByNumber(level); }
void SpeedCameraMode::SetTrackLevel(int level) { ChooseByIndex(level); }
void FloorJumpMode::SetTrackLevel(int level) { ChooseByIndex(level); }
void DistanceJumpMode::SetTrackLevel(int level) { ChooseByIndex(level); }

// --- Results

// The player has to pass all waypoints but the last, whatever their place.
MissionEnd RacingMode::Judge(GameEndReason reason) const {
  const VKX_CarControllerV3* car = GameplayManager::PlayersCar();
  const WayPointTracker* tracker = car ? car->Get<WayPointTracker>() : nullptr;
  const bool crossed = car && currentTrack && currentTrack->GetFinalPosition(car->object->name) > 0;
  const bool skipped = (reason == GameEndReason::Success || crossed) && tracker && !tracker->HasCoveredAllWayPoints();
  if (skipped) return {.reason = GameEndReason::WrongRoute};
  MissionEnd end{.reason = reason};
  if (!tracker || !currentTrack) return end;
  if (reason == GameEndReason::OpponentWon && !crossed)
    end.gap = SecondsToGoal(*currentTrack, car->transform->WorldPosition(), tracker->totalWaypointPassed());
  if (reason == GameEndReason::Success)
    end.gap =
        currentTrack->HasAICompletedRace() ? float(Time::now - currentTrack->firstFinish) : WinningLead(*currentTrack);
  return end;
}

// SpeedCamera::Show() uses the same rule to show the player whether they are fast enough.
MissionEnd SpeedCameraMode::Judge(GameEndReason reason) const {
  if (reason == GameEndReason::TimeOver) return {.reason = reason};  // the player never reached the camera
  const VKX_CarControllerV3* car = GameplayManager::PlayersCar();
  const float speed = car ? car->GetMPHSpeed() : 0;
  const bool reached = speed > RequiredValue(ConditionType::Speed);
  return {.reason = reached ? GameEndReason::Success : FailReason(reason, GameEndReason::LowSpeed), .speed = speed};
}

MissionEnd FloorJumpMode::Judge(GameEndReason reason) const {
  const int floor = currentTrack->FurthestActivatedGate();
  const bool reached = float(floor) >= RequiredValue(ConditionType::Floor);
  return {.reason = reached ? GameEndReason::Success : FailReason(reason, GameEndReason::FloorFail), .floor = floor};
}

MissionEnd DistanceJumpMode::Judge(GameEndReason reason) const {
  const int landed = currentTrack->ClosestUnactivatedGate();  // despite its name, where the car landed
  if (float(landed) >= RequiredValue(ConditionType::Distance)) return {.distance = landed};
  if (reason == GameEndReason::TutorialFailOffJump) return {.reason = reason};
  return {.reason = FailReason(reason, GameEndReason::DistanceFail), .distance = std::max(landed, 0)};
}
