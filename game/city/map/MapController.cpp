#include "game/city/map/MapController.h"

REGISTER(MapController)
void MapController::UpdateTerrainInfo() { NotBuilt("MapController::UpdateTerrainInfo"); }
vec3 MapController::getProjectPointOnMap(vec3) const {
  NotBuilt("MapController::getProjectPointOnMap");
  return {};
}
void MapController::ShowMinimap(bool) { NotBuilt("MapController::ShowMinimap"); }
void MapController::maxmizing() { NotBuilt("MapController::maxmizing"); }
void MapController::minimizing() { NotBuilt("MapController::minimizing"); }
void MapController::RecenterOnCar() { NotBuilt("MapController::RecenterOnCar"); }
void MapController::SetCustomGpsPin(vec3) { NotBuilt("MapController::SetCustomGpsPin"); }
void MapController::ClearCustomGpsPin() { NotBuilt("MapController::ClearCustomGpsPin"); }
void MapController::InitAIOpponentMarkers(const std::vector<Ref<VKX_AICarController>>&) {
  NotBuilt("MapController::InitAIOpponentMarkers");
}
void MapController::ClearAIOpponentMarkers() { NotBuilt("MapController::ClearAIOpponentMarkers"); }
void MapController::InitMultiplayerMarker(SceneObject*, const std::string&) {
  NotBuilt("MapController::InitMultiplayerMarker");
}
void MapController::DeleteMultiplayerMarker(const std::string&) { NotBuilt("MapController::DeleteMultiplayerMarker"); }
void MapController::ClearAllMultiplayerMarkers() { NotBuilt("MapController::ClearAllMultiplayerMarkers"); }
void MapController::InitCollectibleMarker(int, SceneObject*) { NotBuilt("MapController::InitCollectibleMarker"); }
void MapController::DeleteCollectibleMarker(int) { NotBuilt("MapController::DeleteCollectibleMarker"); }
void MapController::ClearAllCollectibleMarkers() { NotBuilt("MapController::ClearAllCollectibleMarkers"); }
void MapController::OnPrepareRacing(bool, WayPointTracker*) { NotBuilt("MapController::OnPrepareRacing"); }
void MapController::OnRaceFinished() { NotBuilt("MapController::OnRaceFinished"); }
void MapController::CleanUpLines() { NotBuilt("MapController::CleanUpLines"); }
