#pragma once
#include "game/core/Singleton.h"

class VKX_AICarController;
class WayPointTracker;

// The round map beside the clock and the whole city that opens from it, with what is marked on them.
class MapController : public StrictSingleton<MapController> {
 public:
  static MapController* instance() { return Instance(); }

  void UpdateTerrainInfo();
  vec3 getProjectPointOnMap(vec3 worldPoint) const;
  void ShowMinimap(bool show);
  void maxmizing();
  void minimizing();
  void RecenterOnCar();
  void SetCustomGpsPin(vec3 worldPoint);
  void ClearCustomGpsPin();

  void InitAIOpponentMarkers(const std::vector<Ref<VKX_AICarController>>& opponents);
  void ClearAIOpponentMarkers();
  void InitMultiplayerMarker(SceneObject* opponent, const std::string& opponentName);
  void DeleteMultiplayerMarker(const std::string& opponentName);
  void ClearAllMultiplayerMarkers();
  void InitCollectibleMarker(int collectibleId, SceneObject* collectible);
  void DeleteCollectibleMarker(int collectibleId);
  void ClearAllCollectibleMarkers();
  void OnPrepareRacing(bool updateguideArrow, WayPointTracker* tracker);
  void OnRaceFinished();
  void CleanUpLines();

  MEMBERS(MapController, Component, maxmizing, minimizing, RecenterOnCar)
};
