#pragma once
#include "game/driving/city/traffic/TrafficSystemVehicle.h"

class TrafficAgentUpdateManager;
class TrafficSystemPiece;
class VKX_CarControllerV3;

// What the manager knows of one agent.
class CachedAgent {
 public:
  Ref<TrafficAgent> agent;
  Ref<SceneObject> cachedGameObject;
  Ref<Transform> cachedTransform;
  Ref<RigidBody> cachedRigidbody;
  Ref<TrafficSystemVehicle> cachedVehicle;  // none for agents of another kind
  vec3 lastPosition{0};                     // where it comes back, once a valid pose was recorded
  quat lastRotation{1, 0, 0, 0};
  bool _isActive = false;  // as the manager sees it
  bool _positionInitialized = false;

  bool IsActive() const { return _isActive; }
  void SetActive(bool state);  // refused where another car stands at its place, ahead of it and behind
  void ForceDeactivate();
  void SyncExternalActiveState();
  void SyncFromTransformImmediate();
  void CommonUpdate();
  int CountActiveVehicleOverlaps(vec3 position, float radius, uint32_t layerMask) const;
  void RecordPose();
};

// Lets traffic cars drive, only those near the player, so that their number costs little; and puts them onto the roads
// when a mission begins. Cars that he left behind come back ahead of him, where he does not see it.
//   TrafficAgentUpdateManager.cpp near and far   MissionTraffic.cpp: where they start   TrafficPaint.cpp
//   ReturningTraffic.cpp
class TrafficAgentUpdateManager : public Component {
 public:
  static constexpr int order = -20;              // before the cars that register with it
  static TrafficAgentUpdateManager* Instance();  // none while no city is loaded
  static float MinValidYPosition();

  static constexpr int leastVehicleDistance = 450;  // metres; cars are put onto the roads within it
  static constexpr float lowestPlace = -50;         // metres
  int maxAgents = 1000;
  float updateFrequencySeconds = 0.1f;  // between two updates, in spite of its name; 0: in each step
  int maxVehicleDistance = 500;         // metres within which they drive; `leastVehicleDistance` at least
  float minValidYPosition = lowestPlace;

  bool IsgameStarted() const { return isgameStarted; }
  void SetIsgameStarted(bool started);
  void AddAgent(TrafficAgent* agent);
  void RemoveAgent(TrafficAgent* agent);
  void DeactivateAllAgents();
  void ClearAgentsNearPosition(vec3 position, float radius);
  void InitAllTrafficVehicles();

  // Puts the traffic of a mission onto the roads, most of it along the course. `density` is a share of the pool.
  void SpawnTrafficForMission(SceneObject* car, const std::vector<Ref<SceneObject>>& waypoints,
                              std::optional<vec3> goal, float clearStartRadius, float density);
  static void ApplyVehiclePaintVariety(SceneObject* vehicleGo, int agentSeed);

  std::vector<CachedAgent> cachedAgents;
  int numAgents = 0, staggerIndex = 0, agentsPerUpdate = 0;

  void OnCreate() override;
  void OnFixedUpdate() override;
  MEMBERS(TrafficAgentUpdateManager, Component, maxAgents, updateFrequencySeconds, maxVehicleDistance,
          minValidYPosition)

 private:
  void UpdateByDistanceAndVisibility(vec3 player);
  bool ComesBackAhead(const CachedAgent& agent) const;
  void BringBackOne(vec3 player, vec3 way, float speed);
  void SendOneIntoView(vec3 player);
  void Bring(CachedAgent& record, TrafficSystemNode& node, const std::vector<Ref<TrafficSystemNode>>& route = {});
  void NoteDrivers(float passed);  // seconds
  bool IsFree(vec3 at, const CachedAgent& comer) const;
  bool LaneIsFree(const TrafficSystemNode& from, const TrafficSystemNode& to, const CachedAgent& comer) const;
  void FindPlaces();
  CachedAgent* LeftBehind(vec3 player, vec3 way, bool drivesOn);
  void TellAllWhoDrives();
  void HearNearest(vec3 player);
  const std::vector<Ref<TrafficSystemPiece>>& RoadPieces();

  float _timeSinceLastCommonUpdate = 0, _activationDistanceSqr = 0, _deactivationDistanceSqr = 0;
  float sinceReturn = 0, sinceSent = 0, sinceHeard = 0;
  std::vector<VKX_CarControllerV3*> drivers;    // for one step
  int wantedCars = 0;                           // for this mission
  bool isgameStarted = false, changed = false;  // changed: a car was switched on or off
  std::vector<Ref<TrafficSystemPiece>> _cachedRoadPieces;
  struct Place {
    vec3 at;
    Ref<TrafficSystemNode> node;
  };
  std::vector<Place> places;  // where cars can come back; filled once, since `entrances` point into it
  // A way on which a car comes round a corner to a player who stands still.
  struct Entrance {
    const Place* from;
    std::vector<Ref<TrafficSystemNode>> route;
    int hidden;  // nodes up to where he sees it
  };
  void LookForEntrances(vec3 player);
  std::vector<Entrance> entrances;
  size_t nextPlace = 0;  // the next one to look at for an entrance
  vec3 entrancesOf{0};   // where the player stood when they were found
};
