#pragma once
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

class TrafficAgentUpdateManager;
class TrafficSystemPiece;
class VKX_CarControllerV3;

// What the TrafficAgentUpdateManager stores for each agent. So far, all agents are traffic cars.
class CachedAgent {
 public:
  Ref<TrafficAgent> agent;
  Ref<SceneObject> cachedGameObject;
  Ref<Transform> cachedTransform;
  Ref<RigidBody> cachedRigidbody;
  Ref<TrafficSystemVehicle> cachedVehicle;  // null for other types of agents
  vec3 lastPosition{0};                     // where the agent reappears, if `_positionInitialized`
  quat lastRotation{1, 0, 0, 0};
  bool _isActive = false;  // as last seen by the manager
  bool _positionInitialized = false;

  bool IsActive() const { return _isActive; }
  // Only activates the agent if there is room at its last position, or just ahead of or behind it.
  void SetActive(bool state);
  void ForceDeactivate();             // until it is placed again
  void SyncExternalActiveState();     // in case other code has activated or deactivated the object
  void SyncFromTransformImmediate();  // takes over the state and position of its object
  void CommonUpdate();
  int CountActiveVehicleOverlaps(vec3 position, float radius, uint32_t layerMask) const;
  void RecordPose();
};

// Drives the traffic cars, and places them on the roads when a mission begins. To save time, only cars near the player
// are active. Cars that the player has left behind are moved to the streets ahead, out of view.
//   TrafficAgentUpdateManager.cpp: which cars are active   MissionTraffic.cpp: start positions   TrafficPaint.cpp
//   ReturningTraffic.cpp: cars that were left behind
class TrafficAgentUpdateManager : public Component {
 public:
  static constexpr int order = -20;              // before the cars that register with it
  static TrafficAgentUpdateManager* Instance();  // null while no city is loaded
  static float MinValidYPosition();

  static constexpr int minVehicleDistance = 450;  // metres; cars around the player are placed closer than this
  static constexpr float defaultMinY = -50;       // metres
  int maxAgents = 1000;                           // 8 for each car, so that `agentsPerUpdate` covers them all
  float updateFrequencySeconds = 0.1f;            // interval between updates, despite its name; 0: in every step
  int maxVehicleDistance = 500;                   // metres within which cars are active; at least `minVehicleDistance`
  float minValidYPosition = defaultMinY;

  bool IsgameStarted() const { return isgameStarted; }
  void SetIsgameStarted(bool started);
  void AddAgent(TrafficAgent* agent);
  void RemoveAgent(TrafficAgent* agent);
  void DeactivateAllAgents();
  void ClearAgentsNearPosition(vec3 position, float radius);
  void InitAllTrafficVehicles();

  // `density` is a fraction of the pool.
  void SpawnTrafficForMission(SceneObject* car, const std::vector<Ref<SceneObject>>& waypoints,
                              std::optional<vec3> goal, float clearStartRadius, float density);
  static void ApplyVehiclePaintVariety(SceneObject* vehicleGo, int agentSeed);

  std::vector<CachedAgent> cachedAgents;
  int numAgents = 0;
  int staggerIndex = 0;  // the next agent to update
  int agentsPerUpdate = 0;

  void OnCreate() override;
  void OnFixedUpdate() override;
  MEMBERS(TrafficAgentUpdateManager, Component, maxAgents, updateFrequencySeconds, maxVehicleDistance,
          minValidYPosition)

 private:
  void UpdateByDistanceAndVisibility(vec3 player);
  bool CanRelocate(const CachedAgent& record) const;
  void RelocateOne(vec3 player, vec3 forward, float speed);  // to the streets ahead
  void SendOneIntoView(vec3 player);                         // of a player who has stopped
  void Relocate(CachedAgent& record, TrafficSystemNode& node, const std::vector<Ref<TrafficSystemNode>>& route = {});
  void UpdateDrivableCars(float passed);  // seconds
  bool IsFree(vec3 at, const CachedAgent& newcomer) const;
  bool LaneIsFree(const TrafficSystemNode& from, const TrafficSystemNode& to, const CachedAgent& newcomer) const;
  void FindSpawnPoints();
  CachedAgent* FindLeftBehind(vec3 player, vec3 forward, bool moving);
  void ShareActiveVehicles();
  void UpdateEngineSounds(vec3 player);
  const std::vector<Ref<TrafficSystemPiece>>& RoadPieces();

  float _timeSinceLastCommonUpdate = 0, _activationDistanceSqr = 0, _deactivationDistanceSqr = 0;
  float relocationTimer = 0, sendTimer = 0, soundTimer = 0;
  std::vector<VKX_CarControllerV3*> drivers;  // only valid for one step
  int wantedCars = 0;                         // in this mission
  bool isgameStarted = false;
  bool activeChanged = false;  // a car was activated or deactivated
  std::vector<Ref<TrafficSystemPiece>> _cachedRoadPieces;
  struct SpawnPoint {  // where cars can reappear
    vec3 at;
    Ref<TrafficSystemNode> node;
  };
  std::vector<SpawnPoint> spawnPoints;  // filled only once, because `entrances` points into it
  // A route on which a car comes around a corner and into view of a player who has stopped.
  struct Entrance {
    const SpawnPoint* from;
    std::vector<Ref<TrafficSystemNode>> route;
    int hiddenNodes;  // number of nodes before the car comes into view
  };
  void FindEntrances(vec3 player);
  std::vector<Entrance> entrances;
  size_t lastChecked = 0;  // index in `spawnPoints`
  vec3 searchedFrom{0};    // position of the player at the last search for entrances
};
