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

// A traffic car. It has no simulated wheels: in each step it chooses a speed, turns towards the next node of its lane
// and moves there. The TrafficAgentUpdateManager drives it.
//   VehicleDriving.cpp: along the lane   VehicleSight.cpp: other cars   VehicleAtLights.cpp: junctions
//   VehicleRoute.cpp: to a chosen node   VehicleRecovery.cpp: after it got stuck, lost or hit
//   VehiclePassing.cpp: around stationary cars   VehicleSounds.cpp
//
// Drivable cars are those with a VKX_CarControllerV3: the player's, a rival's or another player's. Units are metres,
// seconds and m/s. CommonUpdate() drives one fixed step, so each car has to be updated in every step.
class TrafficSystemVehicle : public Component, public TrafficAgent {
 public:
  enum class AxisType { X, Y, Z, NONE };
  enum class TrafficLightDetection { NONE, RAY_TRACE, CAPSULE_CAST, RAY_AND_CAPSULE };

  // Destination
  VehicleState vehicleState = VehicleState::NoNodeAssigned;
  Ref<TrafficSystemNode> m_nextNode;
  float m_nextNodeThreshold = 1;  // a node this close counts as reached
  vec3 m_offsetPosVal{0};         // from its origin to the point that follows the lane
  float m_randomLaneChange = 0.2f, m_chanceOfUsingOfframp = 0.2f, m_chanceOfDirChange = 0.2f;
  bool m_killOnEmptyPath = false;
  // Cosine between its heading and the direction to a node. Below this, the car would have to turn round.
  static constexpr float behindCosine = -0.17f;
  void SetNextNode(TrafficSystemNode* a_node);
  // Puts the car on a node, ready to follow its lane, or a route that begins with the node after this one.
  void PlaceOn(TrafficSystemNode& node, std::vector<Ref<TrafficSystemNode>> route = {});
  bool IsTurning() const;
  bool IsTurningLeft() const;
  bool IsTurningRight() const;
  bool IsTurningIntoIncomingTraffic() const;

  // A route to a chosen node, which the car then follows
  bool m_useNodeToPathToOnStart = false;
  Ref<TrafficSystemNode> m_nodeToPathTo;
  std::vector<Ref<TrafficSystemNode>> m_nodeToPathToRoute, m_nodeToPathToAllNodesEverUsed;
  bool m_calculatingPathToTake = false;  // while this is set, the car doesn't move
  int m_nodeToPathToRouteIndex = 0;
  bool FollowsRoute() const { return m_nodeToPathToRouteIndex < int(m_nodeToPathToRoute.size()); }
  void CalculatePathToTake(TrafficSystemNode* a_nodeToPathTo);  // ignored while another route is being planned

  // Speed
  bool Accelerate = true;
  bool m_useRoadSpeedLimits = false;  // if false, a changed `m_velocityMax` is reset after a while
  float m_velocity = 0;
  float m_velocityMin = 0;
  float m_velocityMax = 5;          // random when the car is placed, then set by the speed limit of each road
  float m_velocityMaxOriginal = 5;  // `m_velocityMax` is reset to this value
  bool m_changeMaxVelocityOnSpeedLimitInc = true;  // if false, limits above `m_velocityMaxOriginal` have no effect
  float m_accelerationRate = 10;
  float m_decelerationPercentage = 0.4f;               // braking, as a fraction of `m_accelerationRate`
  float m_rotationSpeed = 3.5f;                        // at half of `m_velocityMax`, in units of 45 degrees per second
  float m_speedVariation = 0, m_lanePosVariation = 0;  // random, chosen whenever the car is activated
  bool StopMoving = false;                             // decided again in each update
  void Stop();                                         // at once, while StartBraking() lets the body roll on
  bool IsStopped() const { return m_velocity <= 0; }
  bool IsHeldUp() const { return heldUp > 3; }  // by a stationary drivable car in its lane, for several seconds

  // Body
  Ref<RigidBody> m_rigidbody;
  Ref<Collider> m_collider, m_colliderOnCrash;  // the second one replaces the first while a crash lasts
  std::vector<Ref<Transform>> m_wheelsFront, m_wheelsRear;
  AxisType m_wheelAxis = AxisType::X;
  float m_wheelRotMultiplier = 1;  // degrees per update at 1 m/s
  float halfLength = 2;            // from its origin to its bumpers
  Ref<MeshRenderer> body;          // its shader values set the paint and the lights

  // Other cars
  float m_vehicleCheckDist = 1.6f;     // directly in front
  float m_vehicleCheckRadius = 0.72f;  // only used with `m_enableVehicleCheckMid`
  float m_vehicleCheckDistRay = 14;    // cars within this distance slow it down
  // Within this fraction of `m_vehicleCheckDistRay`, the car takes over the top speed of the car ahead.
  float m_vehicleCheckDistRayMimicSpeedThreshold = 0.4f;
  bool m_vehicleCheckOvertakeOnHighway = true;
  float m_vehicleCheckDistOvertakeHighwayOnly = 3.2f, m_vehicleCheckRadiusOvertakeHighwayOnly = 0.72f;
  float m_randomChanceToOvertake = 0.5f;
  bool m_enableVehicleCheckMid = false;
  float m_vehicleCheckDistMid = 1.2f, m_vehicleCheckRadiusMid = 1.58f;
  float m_vehicleCheckDistAtLightsCapsule = 6;
  vec3 m_vehicleCheckOffset{0};
  TrafficLightDetection m_trafficLightDetection = TrafficLightDetection::RAY_AND_CAPSULE;
  float m_waitTimeMin = 0.05f, m_waitTimeMax = 0.25f;   // pause after a car was found directly in front
  std::vector<Ref<TrafficSystemVehicle>> _allVehicles;  // all that are active
  Ref<TrafficSystemVehicle> VehicleHit, VehicleInSights;
  struct DrivableCar {
    static constexpr float extraLength = 1.35f;  // metres by which half of its length exceeds half of its width
    vec3 position, velocity, forward;
    uint64_t id = 0;       // of its controller
    float stoppedFor = 0;  // seconds without moving
  };
  static inline std::vector<DrivableCar> drivableCars;  // updated in every step
  void WatchAllVehicles();                              // fills `_allVehicles`
  bool IsInFront(vec3 originPoint, vec3 pointToCheck, float maxDistance, vec3 direction,
                 float directionThreshold) const;
  bool VehicleIsOnSameSide(const TrafficSystemVehicle* a_vehicle) const;
  // Despite its name, the parameter restricts the search to stationary cars.
  TrafficSystemVehicle* CanSeeVehicleViaRay(bool a_checkVehicleIsMoving) const;  // on the same side
  bool CanSeeVehicleViaSphere(bool a_checkVehicleIsMoving) const;                // on any side, but only close ahead

  // At traffic lights and roundabouts
  Ref<TrafficSystemTrafficLight> TrafficLight;  // the one it has to obey
  bool WaitingForTraffic = false;
  float m_trafficLightCoolDown = 0;     // since the last light
  float m_trafficLightCoolDownMax = 3;  // until the car obeys another one
  // How long after the change to yellow the car still drives on. OnCreate() chooses a random value.
  float m_trafficLightYellowEnterDuration = 0.5f, m_trafficLightYellowEnterDurationTimer = 0;
  void AssignTrafficLight(TrafficSystemTrafficLight* a_trafficLight);
  bool CanFitAcrossIntersection() const;  // no car has stopped just ahead
  bool HasRoomBehindJunction() const;     // no car has stopped where this one leaves the junction
  void MoveThroughIntersection();         // obeys the light
  void DriveThroughLights();              // passes the light, or waits for oncoming traffic

  // Stuck, waiting for too long, or lost
  bool m_enableWaitingDestroyTimer = true;
  float m_waitingDestroyTimerMax = 50, m_waitingDestroyTimer = 0;
  float m_stuckDestroyTimerMax = 5, m_stuckDestroyTimer = 0;
  float m_returnToOriginalVelocityTimerMax = 10, m_returnToOriginalVelocityTimer = 0;
  bool m_hasNotMovedSinceLastCheck = false;
  bool m_useNavMeshFallback = true;
  float m_navMeshSearchRadius = 100;
  void GameStarted();         // from now on the car checks whether it is stuck
  void Kill();                // deactivates the car until it is placed again, but waits until the player can't notice
  bool TryFindNearestNode();  // continues from there; false if there is none
  bool TryRecover();          // the same, but only once at each position
  void CheckForStuckAndStop();
  bool IsStuck() const;

  // After a collision with a drivable car or a pedestrian, the car rolls freely for a while
  bool m_strictCrashCheck = false, CrashDetected = false;
  float m_timetoWaitAfterCrash = 4, m_timetoWaitAfterCrashTimer = 0;
  int m_crashes = 0;      // current contacts
  void Crashed();         // begins a crash, or restarts its timer
  void CrashOverCheck();  // ends the crash when its time is over
  void UseCrashCollider(bool crashed);
  static bool IsCollisionHazard(const SceneObject* obj);

  // Sounds
  Ref<SoundSource> m_audioSource;
  std::shared_ptr<SoundClip> m_audioClipEngine, m_audioClipHorn;
  bool m_playHornOnCrash = true;
  bool m_playHornOnCrashProcessing = false;  // the horn is sounding
  void PlaySoundEngine();
  void PlaySoundHorn();
  void SetEngineAudible(bool on);  // only the cars nearest to the player are audible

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
  static constexpr float HEAD_ON_STUCK_TIMEOUT = 3, NODE_CACHE_DURATION = 5;  // seconds
  static constexpr int MAX_NODE_REJECTIONS = 5, MAX_NAVMESH_FALLBACK_ATTEMPTS = 3;

  void Drive();
  void Advance(float speed);
  void ShowLamps(bool braking);
  void MoveToNextNode();
  float AdaptToCarAhead();
  float ResolveStandoff(const TrafficSystemVehicle& other, bool yields);
  void ApplySpeedLimit();
  void SpinWheels(float speed) const;
  void StartBraking();
  void RollToStop();
  float RoomAhead() const;
  struct DrivableCarAhead {
    const DrivableCar* car = nullptr;
    float room = INFINITY;  // metres
  };
  DrivableCarAhead FindDrivableCarAhead() const;
  bool PassWhenHeldUp();
  bool TryPassing(const DrivableCar& car);
  bool IsLeftLaneFree(const std::vector<vec3>& way) const;
  vec3 ContinuePass();
  bool MayEnterJunction() const;
  bool MustGiveWay() const;
  void CheckAhead();
  void HandleNotOnHighway(float reach);  // stops for a car ahead
  void HandleOnHighway();                // the same, but may overtake it
  bool IsAhead(const TrafficSystemVehicle& other, float reach) const;
  Routine PlanRoute();
  TrafficSystemNode* NextUnvisited(const TrafficSystemNode& from) const;
  TrafficSystemNode* Backtrack();
  bool WasVisited(const TrafficSystemNode* node) const;
  void Visit(TrafficSystemNode* node);
  Routine TrackPosition();
  void RecoverFromRejections();
  void CollectNodes();
  Routine InitPlaySoundEngine();
  Routine PlaySoundHornProcess();

  // Cars are reused, so PlaceOn() has to reset every field of this class that changes while driving.

  // How the car passes a stationary car in its lane: on the lane to the left.
  struct Pass {
    vec3 car;   // position of the stationary car
    vec3 from;  // start of the current segment of the lane that the passing car returns to
  };
  std::optional<Pass> pass;
  float heldUp = 0;                 // seconds behind a stationary drivable car
  float bodySpeed = 0;              // speed of the body, which brakes gradually after `m_velocity` has dropped
  TrafficSystem::DriveSide side{};  // of its lane; in a turn, of the lane that it leaves
  float m_waitTimer = 0;            // seconds since `VehicleHit` was set
  float m_waitTime = 0;             // seconds to wait until the next check
  Ref<TrafficSystemVehicle> m_previousVehicleToTryOvertaking;
  Ref<TrafficSystemNode> m_nodeHighwaySearch;  // chosen for overtaking
  vec3 m_previousPos{0};
  float _headOnStuckTimer = 0;
  std::set<uint64_t> contacts;  // ids of the colliders of drivable cars and pedestrians
  bool _triedNavMeshRecovery = false;
  vec3 recoveredAt{INFINITY};  // where it last looked for a new lane
  bool killPending = false;    // deactivate it as soon as the player can't notice
  int _consecutiveNodeRejections = 0, _navMeshFallbackAttempts = 0;
  static inline std::vector<Ref<TrafficSystemNode>> _cachedAllNodes;
  static inline double _lastNodeCacheTime = 0;
};
