#pragma once
#include "game/Game.h"

namespace engine {
class Camera;
}
class TrafficSystemFollowCamera;
class TrafficSystemNode;
class TrafficSystemPiece;
class TrafficSystemVehicle;
class TrafficSystemVehicleSpawner;

// Keeps the city's traffic cars: a pool that is created once and used for every mission. The TrafficAgentUpdateManager
// decides which of them drive.
class TrafficSystem : public Component {
 public:
  static constexpr int order = -30;  // before the roads, which read the speed limit from it
  enum class RoadType { LANES_0, LANES_1, LANES_2, LANES_MULTI, OFFRAMP, CHANGE_LANE };
  enum class DriveSide { RIGHT, LEFT };
  enum class RoadQuality { VERSION_2, VERSION_2_MOBILE, MAX };
  enum class TrafficSystemTooltip { ANCHOR, EDIT };
  static TrafficSystem* Instance();  // null while no city is loaded

  // Settings. Speeds are m/s.
  int m_vehicleSpawnCountMax = -1;                // cars in the pool; −1: no pool, and no limit for spawners
  std::vector<std::string> m_vehiclePrefabNames;  // templates in "Traffic Cars/"; a name may occur more than once
  std::vector<Ref<SceneObject>> m_vehiclePrefabs;
  float m_randVehicleVelocityMin = 1, m_randVehicleVelocityMax = 5;   // top speed of a placed car until its next node
  int m_globalSpeedLimit = 5;                                         // for roads without their own
  float m_globalSpeedVariation = 1.5f, m_globalLanePosVariation = 0;  // random differences between cars: m/s, metres
  // Places a car on each piece of road, for scenes without a TrafficAgentUpdateManager.
  bool m_randomVehicleSpawnPerNode = false;
  Ref<Camera> m_mainGameCamera;
  // Metres. No effect so far, unlike `maxVehicleDistance` of the TrafficAgentUpdateManager.
  float m_distanceToCullRoad = 200, m_distanceToCullTraffic = 200;

  // The pool
  std::vector<Ref<TrafficSystemVehicle>> m_spawnedVehicles;
  void InstantiateTrafficVehicles();  // creates the pool
  void ClearAllRegisteredVehicle();   // destroys all cars
  void ResetTrafficVehicles();        // deactivates all cars
  void ResetAndRespawnTraffic();
  void SpawnTrafficVehicles();  // one on each piece of road, if `m_randomVehicleSpawnPerNode` is set
  void ClearTrafficNearPosition(vec3 position, float radius);  // deactivates the cars there
  void RegisterVehicle(TrafficSystemVehicle* a_vehicle);
  void UnRegisterVehicle(TrafficSystemVehicle* a_vehicle);
  const std::vector<Ref<TrafficSystemVehicle>>& GetSpawnedVehicles() const { return m_spawnedVehicles; }
  bool IsInView(vec3 a_worldPos, bool a_isTraffic) const;

  // Spawn points
  std::vector<Ref<TrafficSystemVehicleSpawner>> m_vehicleSpawners;
  void RegisterVehicleSpawner(TrafficSystemVehicleSpawner* a_spawner);
  void RespawnVehicle();
  bool CanSpawn() const;

  Ref<TrafficSystemFollowCamera> m_followCameraScript;
  bool VehicleHasFocus(const TrafficSystemVehicle* a_vehicle) const;

  // For tools that lay out roads: markers above the piece being extended and the piece being edited.
  Ref<SceneObject> TooltipAnchor, TooltipEdit;
  Ref<TrafficSystemPiece> AnchorTrafficSystemPiece, EditTrafficSystemPiece;
  std::vector<Ref<SceneObject>> CLRevealObjectsFrom, CLRevealObjectsTo;
  RoadQuality m_roadQualityVal = RoadQuality::VERSION_2_MOBILE;
  int RoadQualityElementsIndex = 0;
  RoadQuality GetRoadQualityVal() const { return m_roadQualityVal; }
  void SetRoadQualityVal(RoadQuality a_quality) { m_roadQualityVal = a_quality; }
  void SetTrafficSystemPiece(TrafficSystemTooltip a_tooltip, TrafficSystemPiece* a_obj);
  void PositionTooltip(TrafficSystemTooltip a_tooltip, const TrafficSystemPiece* a_obj);
  void ShowTooltip(TrafficSystemTooltip a_tooltip, bool a_show);
  void AddToCLRevealObjsFrom(SceneObject* a_obj) { CLRevealObjectsFrom.push_back(a_obj); }
  void AddToCLRevealObjsTo(SceneObject* a_obj) { CLRevealObjectsTo.push_back(a_obj); }
  void ClearCLRevealObjsFrom() { CLRevealObjectsFrom.clear(); }
  void ClearCLRevealObjsTo() { CLRevealObjectsTo.clear(); }

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(TrafficSystem, Component, m_vehicleSpawnCountMax, m_vehiclePrefabNames, m_vehiclePrefabs,
          m_randVehicleVelocityMin, m_randVehicleVelocityMax, m_globalSpeedLimit, m_globalSpeedVariation,
          m_globalLanePosVariation, m_randomVehicleSpawnPerNode, m_mainGameCamera, m_distanceToCullRoad,
          m_distanceToCullTraffic, m_roadQualityVal, TooltipAnchor, TooltipEdit)

 private:
  std::vector<Ref<TrafficSystemPiece>> roadPieces;
};

// Stores which traffic car has the focus, for VehicleHasFocus(). Nothing uses it so far.
class TrafficSystemFollowCamera : public Component {
 public:
  Ref<TrafficSystemVehicle> m_vehicleToFollow;
  MEMBERS(TrafficSystemFollowCamera, Component, m_vehicleToFollow)
};

// A marker of the tools that lay out roads.
class ToolTip : public Component {
 public:
  bool m_disableOnStart = true;
  void OnStart() override;
  MEMBERS(ToolTip, Component, m_disableOnStart)
};
