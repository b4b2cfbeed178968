/*
 * Registers FreeRoamMode, whose methods so far hand their own names to NotBuilt and change no
 * state here. The two questions about objectives then answer false, and the Action given to
 * DoWhenLoaded is neither kept nor called in this body.
 */
#include "game/missions/FreeRoamMode.h"

REGISTER(FreeRoamMode)
void FreeRoamMode::Setup() { NotBuilt("FreeRoamMode::Setup"); }
void FreeRoamMode::StarCollected() { NotBuilt("FreeRoamMode::StarCollected"); }
void FreeRoamMode::GemCollected() { NotBuilt("FreeRoamMode::GemCollected"); }
void FreeRoamMode::PartCollected() { NotBuilt("FreeRoamMode::PartCollected"); }
void FreeRoamMode::BarrelCollected() { NotBuilt("FreeRoamMode::BarrelCollected"); }
bool FreeRoamMode::isObjectiveSetComplete(const std::vector<Ref<SceneObject>>&) {
  NotBuilt("FreeRoamMode::isObjectiveSetComplete");
  return {};
}
bool FreeRoamMode::FreeRoamObjectivesComplete() {
  NotBuilt("FreeRoamMode::FreeRoamObjectivesComplete");
  return {};
}
void FreeRoamMode::DoWhenLoaded(Action<>) { NotBuilt("FreeRoamMode::DoWhenLoaded"); }
