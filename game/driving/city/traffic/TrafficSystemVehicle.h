#pragma once
#include <set>

#include "engine/sound/SoundSource.h"
#include "game/driving/city/traffic/TrafficAgent.h"
#include "game/driving/city/traffic/TrafficSystem.h"

class TrafficSystemNode;
class TrafficSystemTrafficLight;
namespace engine {
class MeshRenderer;
class RigidBody;
}  // namespace engine

// A car of the city's traffic. It has no wheels that grip: in each step it chooses a speed, turns towards the next node
// of its lane and glides there. It watches the cars ahead, obeys the lights, and finds its way back to the road when it
// was pushed off. The TrafficAgentUpdateManager lets it drive.
//   VehicleDriving.cpp   VehicleSight.cpp: the cars around   VehicleAtLights.cpp   VehicleRoute.cpp: to a chosen node
//   VehicleRecovery.cpp: stuck, lost, crashed   VehiclePassing.cpp: round cars that stand   VehicleSounds.cpp
// Metres, seconds and m/s. CommonUpdate counts as one fixed step, so a car has to get one in each step: the manager's
// updateFrequencySeconds is 0 in content, and its agentsPerUpdate is more than there are cars.
class TrafficSystemVehicle : public Component, public TrafficAgent {
 public:
  enum class AxisType { X, Y, Z, NONE };
  enum class TrafficLightDetection { NONE, RAY_TRACE, CAPSULE_CAST, RAY_AND_CAPSULE };

  // Where it is going
  VehicleState vehicleState = VehicleState::NoNodeAssigned;
  Ref<TrafficSystemNode> m_nextNode;
  float m_nextNodeThreshold = 1;  // how near a node counts as reached
  vec3 m_offsetPosVal{0};         // from its origin to the point that follows the lane
  float m_randomLaneChange = 0.2f, m_chanceOfUsingOfframp = 0.2f, m_chanceOfDirChange = 0.2f;
  bool m_killOnEmptyPath = false;
  static constexpr float liesBehind = -0.17f;  // cosine to its heading: a node below that would make it turn round
  void SetNextNode(TrafficSystemNode* a_node);
  // Stands on a node, ready to drive on along its lane, or along a route that begins with the node after this one.
  void PlaceOn(TrafficSystemNode& node, std::vector<Ref<TrafficSystemNode>> route = {});
  bool IsTurning() const;
  bool IsTurningLeft() const;
  bool IsTurningRight() const;
  bool IsTurningIntoIncomingTraffic() const;

  // A way to a chosen node, which it then follows
  bool m_useNodeToPathToOnStart = false;
  Ref<TrafficSystemNode> m_nodeToPathTo;
  std::vector<Ref<TrafficSystemNode>> m_nodeToPathToRoute, m_nodeToPathToAllNodesEverUsed;
  bool m_calculatingPathToTake = false;  // it stands still meanwhile
  int m_nodeToPathToRouteIndex = 0;
  bool FollowsRoute() const { return m_nodeToPathToRouteIndex < int(m_nodeToPathToRoute.size()); }
  void CalculatePathToTake(TrafficSystemNode* a_nodeToPathTo);  // does nothing while it still looks for another way

  // Speed
  bool Accelerate = true;
  bool m_useRoadSpeedLimits = false;  // without them, a changed `m_velocityMax` is reset after a while
  // `m_velocityMax` has no effect in a template: TrafficSystem draws it for each car that is placed, and each road then
  // sets its limit.
  float m_velocity = 0, m_velocityMin = 0, m_velocityMax = 5, m_velocityMaxOriginal = 5;
  bool m_changeMaxVelocityOnSpeedLimitInc = true;
  float m_accelerationRate = 10, m_decelerationPercentage = 0.4f;
  float m_rotationSpeed = 3.5f;                        // times 45 degrees a second at half of `m_velocityMax`
  float m_speedVariation = 0, m_lanePosVariation = 0;  // drawn again each time that it is switched on
  bool StopMoving = false;                             // in this update
  void Stop();
  bool IsStopped() const { return m_velocity <= 0; }
  bool IsHeldUp() const { return heldUp > 3; }  // for seconds, by a driven car that stands in its lane

  // Its body
  Ref<RigidBody> m_rigidbody;
  Ref<Collider> m_collider, m_colliderOnCrash;  // the second one stands in while it is crashed
  std::vector<Ref<Transform>> m_wheelsFront, m_wheelsRear;
  AxisType m_wheelAxis = AxisType::X;
  float m_wheelRotMultiplier = 1;  // degrees in each update for 1 m/s
  float halfLength = 2;            // from its origin to its bumpers
  Ref<MeshRenderer> body;          // its values are the paint and the lamps

  // The cars around it
  float m_vehicleCheckDist = 1.6f;     // directly in front
  float m_vehicleCheckRadius = 0.72f;  // counts only with `m_enableVehicleCheckMid`
  float m_vehicleCheckDistRay = 14;    // in sight
  float m_vehicleCheckDistRayMimicSpeedThreshold = 0.4f;
  bool m_vehicleCheckOvertakeOnHighway = true;
  float m_vehicleCheckDistOvertakeHighwayOnly = 3.2f, m_vehicleCheckRadiusOvertakeHighwayOnly = 0.72f;
  float m_randomChanceToOvertake = 0.5f;
  bool m_enableVehicleCheckMid = false;
  float m_vehicleCheckDistMid = 1.2f, m_vehicleCheckRadiusMid = 1.58f;
  float m_vehicleCheckDistAtLightsCapsule = 6;
  vec3 m_vehicleCheckOffset{0};
  TrafficLightDetection m_trafficLightDetection = TrafficLightDetection::RAY_AND_CAPSULE;
  float m_waitTimeMin = 0.05f, m_waitTimeMax = 0.25f;   // after a car was found in front
  std::vector<Ref<TrafficSystemVehicle>> _allVehicles;  // those it watches: all that are switched on
  Ref<TrafficSystemVehicle> VehicleHit, VehicleInSights;
  struct DrivenCar {
    vec3 place, velocity;
    uint64_t id = 0;      // of the car
    float standsFor = 0;  // seconds
  };
  static inline std::vector<DrivenCar> drivenCars;  // of the player and his rivals, in this step
  void WatchAllVehicles();
  bool IsInFront(vec3 originPoint, vec3 pointToCheck, float maxDistance, vec3 direction,
                 float directionThreshold) const;
  bool VehicleIsOnSameSide(const TrafficSystemVehicle* a_vehicle) const;
  // In spite of its name, the parameter asks for one that stands.
  TrafficSystemVehicle* CanSeeVehicleViaRay(bool a_checkVehicleIsMoving) const;
  bool CanSeeVehicleViaSphere(bool a_checkVehicleIsMoving);

  // At lights and roundabouts
  Ref<TrafficSystemTrafficLight> TrafficLight;  // the one that it must obey
  bool WaitingForTraffic = false;
  float m_trafficLightCoolDown = 0, m_trafficLightCoolDownMax = 3;
  // So long after the change to yellow it still drives on: OnCreate draws it for each car.
  float m_trafficLightYellowEnterDuration = 0.5f, m_trafficLightYellowEnterDurationTimer = 0;
  void AssignTrafficLight(TrafficSystemTrafficLight* a_trafficLight);
  bool CanFitAcrossIntersection() const;
  bool HasRoomBehindCrossing() const;
  void MoveThroughIntersection();
  void DriveThroughLights();

  // Stuck, waiting for too long, or lost
  bool m_enableWaitingDestroyTimer = true;
  float m_waitingDestroyTimerMax = 50, m_waitingDestroyTimer = 0;
  float m_stuckDestroyTimerMax = 5, m_stuckDestroyTimer = 0;
  float m_returnToOriginalVelocityTimerMax = 10, m_returnToOriginalVelocityTimer = 0;
  bool m_hasNotMovedSinceLastCheck = false;
  bool m_useNavMeshFallback = true;
  float m_navMeshSearchRadius = 100;
  void GameStarted();  // from now on it notices when it is stuck
  void Kill();         // out of the game until it is placed again; waits until nobody looks
  bool TryFindNearestNode();
  bool FindsWayOut();
  void CheckForStuckAndStop();
  bool IsStuck() const;

  // Hit by a car that somebody drives, it rolls freely for a while
  bool m_strictCrashCheck = false, CrashDetected = false;
  float m_timetoWaitAfterCrash = 4, m_timetoWaitAfterCrashTimer = 0;
  int m_crashes = 0;  // contacts that last
  void Crashed();
  void CrashOverCheck();
  void UseCrashCollider(bool crashed);
  static bool IsCollisionHazard(const SceneObject* obj);

  // Sounds
  Ref<SoundSource> m_audioSource;
  std::shared_ptr<SoundClip> m_audioClipEngine, m_audioClipHorn;
  bool m_playHornOnCrash = true, m_playHornOnCrashProcessing = false;
  void PlaySoundEngine();
  void PlaySoundHorn();
  void HearEngine(bool on);  // only those near the player are worth it

  // For the update manager
  VehicleState GetVehicleState() const override { return vehicleState; }
  SceneObject* GetGameObject() const override { return Alive() ? object : nullptr; }
  void CommonUpdate() override;
  virtual void RegisterTrafficAgent();
  virtual void UnregisterTrafficAgent();
  virtual bool IsVisible() const { return false; }

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnDestroy() override;
  void OnCollisionEnter(Collision& collision) override;
  void OnCollisionStay(Collision& collision) override;
  void OnCollisionExit(Collision& collision) override;
  void OnTriggerStay(Collider& other) override;
  MEMBERS(TrafficSystemVehicle, Component, m_nextNode, m_nextNodeThreshold, m_offsetPosVal, m_randomLaneChange,
          m_chanceOfUsingOfframp, m_chanceOfDirChange, m_killOnEmptyPath, m_useNodeToPathToOnStart, m_nodeToPathTo,
          m_useRoadSpeedLimits, m_velocityMin, m_velocityMax, m_changeMaxVelocityOnSpeedLimitInc, m_accelerationRate,
          m_decelerationPercentage, m_rotationSpeed, m_rigidbody, m_collider, m_colliderOnCrash, m_wheelsFront,
          m_wheelsRear, m_wheelAxis, m_wheelRotMultiplier, halfLength, body, m_vehicleCheckDist, m_vehicleCheckRadius,
          m_vehicleCheckDistRay, m_vehicleCheckDistRayMimicSpeedThreshold, m_vehicleCheckOvertakeOnHighway,
          m_vehicleCheckDistOvertakeHighwayOnly, m_vehicleCheckRadiusOvertakeHighwayOnly, m_randomChanceToOvertake,
          m_enableVehicleCheckMid, m_vehicleCheckDistMid, m_vehicleCheckRadiusMid, m_vehicleCheckDistAtLightsCapsule,
          m_vehicleCheckOffset, m_trafficLightDetection, m_waitTimeMin, m_waitTimeMax, m_trafficLightCoolDownMax,
          m_enableWaitingDestroyTimer, m_waitingDestroyTimerMax, m_stuckDestroyTimerMax,
          m_returnToOriginalVelocityTimerMax, m_useNavMeshFallback, m_navMeshSearchRadius, m_strictCrashCheck,
          m_timetoWaitAfterCrash, m_audioSource, m_audioClipEngine, m_audioClipHorn, m_playHornOnCrash)

 private:
  static constexpr float HEAD_ON_STUCK_TIMEOUT = 3, NODE_CACHE_DURATION = 5;
  static constexpr int MAX_NODE_REJECTIONS = 5, MAX_NAVMESH_FALLBACK_ATTEMPTS = 3;

  void Drive();
  void Glide(float speed);
  void ShowLamps(bool braking);
  void MoveToNextNode();
  float SightFactor();
  void ApplySpeedLimit();
  void SpinWheels(float speed) const;
  void BrakeToStop();
  void KeepRolling();
  float RoomAhead() const;
  float RoomToDrivenCars(const DrivenCar** nearest = nullptr) const;
  bool GetsPastDrivenCar();
  bool BeginToPass(const DrivenCar& car);
  vec3 WayPast();
  void Look();
  void HandleNotOnHighway(float reach);
  void HandleOnHighway();
  bool Ahead(const TrafficSystemVehicle& other, float reach) const;
  Routine PlanRoute();
  TrafficSystemNode* NextUnvisited(const TrafficSystemNode& from) const;
  TrafficSystemNode* WayOut();
  bool WasVisited(const TrafficSystemNode* node) const;
  void Visit(TrafficSystemNode* node);
  Routine TrackPosition();
  void RecoverFromRejections();
  void CollectNodes();
  Routine InitPlaySoundEngine();
  Routine PlaySoundHornProcess();

  // Cars are used again: what a drive changes, here or above, PlaceOn has to put back.

  // Round a car that stands in its lane, along the lane to the left.
  struct Pass {
    vec3 car;
    vec3 from;  // where the stretch of its own lane to the next node begins
  };
  std::optional<Pass> pass;
  float heldUp = 0;                       // seconds that it has stood behind such a car
  float rolling = 0;                      // how fast its body still is after it was told to stop
  TrafficSystem::DriveSide side{};        // of the lane that it drives in, or leaves in a turn
  float m_waitTimer = 0, m_waitTime = 0;  // since VehicleHit was set, and until it looks again
  Ref<TrafficSystemVehicle> m_previousVehicleToTryOvertaking;
  Ref<TrafficSystemNode> m_nodeHighwaySearch;  // reached by overtaking
  vec3 m_previousPos{0};
  float _headOnStuckTimer = 0;
  std::set<uint64_t> inTouch;  // drivable cars and people that push it: their colliders
  bool _triedNavMeshRecovery = false;
  vec3 recoveredAt{INFINITY};  // where it last found back to a lane
  bool killed = false;         // disappears as soon as nobody looks
  int _consecutiveNodeRejections = 0, _navMeshFallbackAttempts = 0;
  static inline std::vector<Ref<TrafficSystemNode>> _cachedAllNodes;
  static inline double _lastNodeCacheTime = 0;
};
