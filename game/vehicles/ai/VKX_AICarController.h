#pragma once
#include "game/vehicles/ai/RoadProbes.h"
#include "game/vehicles/ai/VKX_AIZones.h"
#include "game/vehicles/kit/VKX_CarControllerV3.h"

enum class AIType { FollowWaypoints, ChaseTarget };

// The computer driver of the car that it sits on: decides gas, brake and steering at each fixed step, where a player's
// controls would.
//   VKX_AICarController.cpp: start, stop, what the car gets   AiPath.cpp: the course and the road to its next point
//   AiDriving.cpp: steering and speed   AiSensors.cpp: walls, zones, getting free again
class VKX_AICarController : public Component, public RoadProbes {
 public:
  static constexpr int order = -8;  // after the car and its wheels
  static constexpr int RaycastSkipFrames = 1;
  static constexpr float nothingAhead = 999;

  Ref<VKX_AIWaypointsContainer> waypointsContainer;
  int currentWaypoint = 0;
  Ref<SceneObject> targetChase;
  std::string targetTag = "Player";
  AIType _AIType = AIType::FollowWaypoints;
  int wideRayLength = 14, tightRayLength = 18, sideRayLength = 3;
  uint32_t obstacleLayers = ~0u;
  bool limitSpeed = false;
  float maximumSpeed = 100;  // km/h
  bool smoothedSteer = true;
  float steeringSensitivity = 1.2f;
  float lateralLaneOffset = 0;      // metres, to the right
  float cornerSpeedGripFactor = 1;  // more is bolder
  bool isDragRace = false, isCircuitLoop = false;
  Ref<SceneObject> finishGoalTransform;
  int lap = 0, totalWaypointPassed = 0, nextWaypointPassRadius = 14;
  bool ignoreWaypointNow = false;
  float detectorRadius = 20;
  std::vector<Ref<VKX_CarControllerV3>> targetsInZone;
  int _fixedUpdateCounter = 0;

  Ref<VKX_CarControllerV3> carController;
  Ref<RigidBody> rigid;
  Ref<SceneObject> detector;
  float gasInput = 0, brakeInput = 0, steerInput = 0, steerInputTarget = 0;
  bool inBoostZone = false, inBrakeZone = false;
  float maximumSpeedInBrakeZone = 0;  // km/h
  double raceStartLoggingTime = 0;
  bool startFollowingWayPoints = false;
  float resetTime = 0;

  // What the sensors say
  bool raycasting = false;
  float rayInput = 0, _wallAvoidUrgency = 0, closestFrontObstacleDist = nothingAhead;
  float lastTargetAngleDeg = 0;  // from the heading to the aim, positive to the right

  static Event<VKX_AICarController*> OnVKXAISpawned, OnVKXAIDestroyed;

  void StartFollowingWayPoints();
  void SetCarToPosition(vec3 position, vec3 eulerAngles, bool hardStop);
  void Stop(bool hardStop);
  void StopCar();

  void OnCreate() override;
  void OnEnable() override { OnVKXAISpawned.Raise(this); }
  void OnStart() override;
  void OnFixedUpdate() override;
  void OnUpdate() override;
  void OnDestroy() override { OnVKXAIDestroyed.Raise(this); }
  void OnTriggerEnter(Collider& other) override;
  void OnTriggerExit(Collider& other) override;

  MEMBERS(VKX_AICarController, Component, waypointsContainer, targetTag, _AIType, wideRayLength, tightRayLength,
          sideRayLength, obstacleLayers, limitSpeed, maximumSpeed, smoothedSteer, steeringSensitivity,
          lateralLaneOffset, cornerSpeedGripFactor, isDragRace, isCircuitLoop, finishGoalTransform,
          nextWaypointPassRadius, detectorRadius)

  // Course
  void RebuildRacePath(bool force);
  vec3 GetPrevPathPoint(int index) const;
  vec3 GetNextPathPoint(int index) const;
  const std::vector<vec3>& RacePath() const { return _racePath; }
  static float ComputeDeflectionRad(vec3 in, vec3 corner, vec3 out);
  static float ComputeUnifiedCornerMaxSpeedMs(vec3 in, vec3 corner, vec3 out, float grip);

  struct WallPush {
    float push = 0, urgency = 0, front = nothingAhead;
  };
  static WallPush EvaluatePredictiveWallAvoidance(const SceneObject* self, uint32_t layers, vec3 position, vec3 forward,
                                                  vec3 velocity, float frontOffset, float preferredSide);
  static bool IsAvoidableObstacleCollider(const Collider* collider, vec3 hitNormal);
  static float ProbeOpenDistance(const SceneObject* self, vec3 origin, vec3 direction, float most, uint32_t layers);

 private:
  struct Aim {
    vec3 point{0}, look{0, 0, 1}, closest{0};
    size_t segment = 0;  // of the chain
  };
  void Navigation();
  void NavigateDragLane();
  void NavigateChaseTarget();
  void RunOut();
  bool PassPoints();  // false: the sprint is over
  void PassOne();
  void UpdateSegment();
  void BuildActiveRoadSegment(bool allowNavMeshRouting, vec3 origin, vec3 previous, vec3 current);
  bool FinalLeg() const;
  bool MoreAhead(int& index) const;       // steps to the next point of the course
  vec3 ClearPoint(int index, vec3 from);  // of the course, away from walls
  Aim FindAim(float speed);
  vec3 ClampLookAheadToLineOfSight(vec3 corner, vec3 aim);
  vec3 OffsetIntoLane(const Aim& aim) const;
  void Steer(vec3 aim);
  void ControlSpeed(const Aim& aim, float speed);
  float SlowestAhead(const Aim& aim, float speed);  // m/s
  float SampleLiveLateralGripMs2() const;
  float SampleLiveBrakeDecelMs2() const;
  float AngleTo(vec3 direction) const;
  void SteerTowards(float target, float rate);
  void FeedVKX();
  void FixedRaycasts();
  void StabilizeAIChassis();
  void Resetting();
  void ReturnToCourse();
  Routine MonitorCarStart();
  void Detect();
  void ResetProgress();
  void CaptureDragLaneFromCurrentPose();
  SceneObject* GetClosestEnemy();
  vec3 Position() const { return transform->WorldPosition(); }

  // Walls stand still, so the way is looked for in the first lap only.
  std::vector<std::optional<vec3>> _clearPoints;
  std::vector<std::vector<vec3>> _legs;
  std::vector<vec3> _racePath, _activeSegmentCorners, _speedScanChain, _navPath;
  Ref<VKX_AIWaypointsContainer> _cachedPathSource;
  Ref<SceneObject> _cachedGoalSource;
  bool _cachedLoopFlag = false, _completedSprintRunThrough = false, _hasStartOrigin = false;
  int _pathIdx = 0, _lastNavPathIdx = -1;
  double _lastNavRefreshTime = -999, _lastPassTime = 0;
  float _aimDrawnBack = 0;  // share of the way from the aim to the next corner
  float _parkingSide = 0;   // of the road after a sprint: 1 right, −1 left; 0: not chosen yet
  vec3 _startOriginPos{0}, _dragLaneOrigin{0}, _dragLaneForward{0, 0, 1};
};
