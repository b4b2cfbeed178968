/*
 * Registers RacingTrack and defines its grid, countdown, lap and finish methods, which hand their
 * names to NotBuilt and leave the track's state alone. Questions with a yes or no answer false and
 * those with a number answer 0. The part of the class that sets up the computer drivers is in
 * TrackRivals.cpp.
 */
#include "game/missions/track/RacingTrack.h"

#include "game/missions/track/DynamicTrackObjects.h"
#include "game/missions/track/Gate.h"
#include "game/missions/track/StartingGate.h"
#include "game/vehicles/ai/VKX_AIZones.h"

REGISTER(RacingTrack)
void RacingTrack::PrepareNPCPositions() { NotBuilt("RacingTrack::PrepareNPCPositions"); }
// The pair is value-initialised and doesn't depend on the track, so it's no place on the grid.
std::pair<vec3, quat> RacingTrack::GetPlayerGridPosition() const {
  NotBuilt("RacingTrack::GetPlayerGridPosition");
  return {};
}
std::pair<vec3, quat> RacingTrack::GetGridPosition(int) const {
  NotBuilt("RacingTrack::GetGridPosition");
  return {};
}
void RacingTrack::StartCountDown(int) { NotBuilt("RacingTrack::StartCountDown"); }
void RacingTrack::OnGameStarts() { NotBuilt("RacingTrack::OnGameStarts"); }
void RacingTrack::StopCar() { NotBuilt("RacingTrack::StopCar"); }
void RacingTrack::Reset() { NotBuilt("RacingTrack::Reset"); }
// False for every driver, a null one included, since the pointer is never followed.
bool RacingTrack::OnAICrossedFinishLine(VKX_AICarController*) {
  NotBuilt("RacingTrack::OnAICrossedFinishLine");
  return {};
}
bool RacingTrack::OnPlayerCrossedFinishLine(WayPointTracker*) {
  NotBuilt("RacingTrack::OnPlayerCrossedFinishLine");
  return {};
}
void RacingTrack::MarkAIFinished(VKX_AICarController*) { NotBuilt("RacingTrack::MarkAIFinished"); }
bool RacingTrack::HasAICompletedRace(VKX_AICarController*) const {
  NotBuilt("RacingTrack::HasAICompletedRace");
  return {};
}
int RacingTrack::FinishedCount() const {
  NotBuilt("RacingTrack::FinishedCount");
  return {};
}
int RacingTrack::GetAICurrentLap(VKX_AICarController*) const {
  NotBuilt("RacingTrack::GetAICurrentLap");
  return {};
}
// Doesn't store the name, so GetFinalPosition has nothing to look up; both return 0 for any name.
int RacingTrack::RecordFinish(const std::string&) {
  NotBuilt("RacingTrack::RecordFinish");
  return {};
}
int RacingTrack::GetFinalPosition(const std::string&) const {
  NotBuilt("RacingTrack::GetFinalPosition");
  return {};
}
void RacingTrack::ResetLaps() { NotBuilt("RacingTrack::ResetLaps"); }
void RacingTrack::ResetFinishOrder() { NotBuilt("RacingTrack::ResetFinishOrder"); }
int RacingTrack::FurthestActivatedGate() const {
  NotBuilt("RacingTrack::FurthestActivatedGate");
  return {};
}
int RacingTrack::ClosestUnactivatedGate() const {
  NotBuilt("RacingTrack::ClosestUnactivatedGate");
  return {};
}
void RacingTrack::SpawnUsernameDisplayOnCar(SceneObject*, const std::string&) {
  NotBuilt("RacingTrack::SpawnUsernameDisplayOnCar");
}
void RacingTrack::OnEnable() { NotBuilt("RacingTrack::OnEnable"); }
