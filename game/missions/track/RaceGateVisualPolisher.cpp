/*
 * Gives the gate functions bodies that hand their names to NotBuilt and leave gates and handles
 * untouched. Both Polish functions then return an empty shared_ptr, so whoever keeps the result
 * must test it before reading a field. The Ensure and Set functions don't look into the handle
 * they are given.
 */
#include "game/missions/track/RaceGateVisualPolisher.h"

std::shared_ptr<RaceGateVisualPolisher::StartGateHandle> RaceGateVisualPolisher::PolishStartGate(StartingGate*) {
  NotBuilt("RaceGateVisualPolisher::PolishStartGate");
  return {};
}
void RaceGateVisualPolisher::EnsureStartGroundStripe(StartingGate*, const std::shared_ptr<StartGateHandle>&) {
  NotBuilt("RaceGateVisualPolisher::EnsureStartGroundStripe");
}
void RaceGateVisualPolisher::SetStartGatePhase(const std::shared_ptr<StartGateHandle>&, SignalPhase) {
  NotBuilt("RaceGateVisualPolisher::SetStartGatePhase");
}
std::shared_ptr<RaceGateVisualPolisher::FinishGateHandle> RaceGateVisualPolisher::PolishFinishGate(GoalLine*) {
  NotBuilt("RaceGateVisualPolisher::PolishFinishGate");
  return {};
}
void RaceGateVisualPolisher::EnsureFinishGroundStripe(GoalLine*, const std::shared_ptr<FinishGateHandle>&) {
  NotBuilt("RaceGateVisualPolisher::EnsureFinishGroundStripe");
}
void RaceGateVisualPolisher::SetFinishGateFlash(const std::shared_ptr<FinishGateHandle>&, bool) {
  NotBuilt("RaceGateVisualPolisher::SetFinishGateFlash");
}
