#pragma once
#include "game/driving/vehicles/ai/AIArchetypeConfig.h"
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

enum class AIType { FollowWaypoints, ChaseTarget };

// The computer driver of the car that it is attached to: decides on throttle, brake and steering in each fixed step, in
// place of a player's controls.
//   VKX_AICarController.cpp: start, stop, the car's inputs    AiPath.cpp: the course and the road to its next point
//   AiDriving.cpp: steering and speed   AiLanes.cpp: other cars   AiMistakes.cpp: bends, and what goes wrong
//   AiSensors.cpp: walls and zones      AiRecovery.cpp: getting free, respawning on the course
//   AiModes.cpp: after the finish, on a drag strip, chasing another car
//
// Each driver races for itself, by what its own tyres allow. These values shape the race as a whole, and may be set at
// any time:
//   archetype                  its character: bolder or calmer in bends, careless, patient, rough
//   pace                       how fast it should be here, on straights and in bends
//   pressed                    a faster car is close behind, which leads to mistakes
//   limitSpeed, maximumSpeed   hold it back without changing its car
//   lateralLaneOffset          where on the road it drives while no car is beside it
//   cornerSpeedGripFactor      how much grip it expects
// A start clears `limitSpeed`; the others keep their values.
class VKX_AICarController : public Component, public RoadProbes {
 public:
  static constexpr int order = -8;             // after the car and its wheels
  static constexpr int RaycastSkipFrames = 1;  // fixed steps that are skipped between two scans for walls
  static constexpr float nothingAhead = 999;   // metres that the sensors report if the road is free

  Ref<VKX_AIWaypointsContainer> waypointsContainer;
  int currentWaypoint = 0;
  Ref<SceneObject> targetChase;  // the nearest car with `targetTag`, updated in each frame
  std::string targetTag = "Player";
  AIType _AIType = AIType::FollowWaypoints;
  // Metres. Races set these values, but they have no effect: the driver's sensors have other ranges.
  int wideRayLength = 14, tightRayLength = 18, sideRayLength = 3;
  uint32_t obstacleLayers = ~0u;
  // The driver lifts off the throttle from 90 % of `maximumSpeed` on, and never exceeds it under its own power. It
  // doesn't brake for this limit, which may therefore change in every frame.
  bool limitSpeed = false;
  float maximumSpeed = 100;  // km/h
  float pace = INFINITY;     // wanted speed here, in m/s; the driver also brakes for it
  bool pressed = false;      // a faster car is close behind
  bool smoothedSteer = true;
  float steeringSensitivity = 1.2f;
  // Metres to the right of the middle of the road, at most `maxLaneOffset` in AiLanes.cpp. Takes effect some seconds
  // after the start (`lanesFrom`), less in bends, and only as far as cars beside it leave room.
  float lateralLaneOffset = 0;
  float cornerSpeedGripFactor = 1;  // higher is bolder, within the limits in SampleLiveLateralGripMs2
  // The driver uses these fields of its archetype:
  //   cornerSpeedMultiplier   how bold it is in bends, 0.8 to 0.98; see BendSpeedFactor() in AiMistakes.cpp
  //   mistakeProbability      chance of a mistake, drawn once per bend; 0: never any
  //   patienceLevel           how long it follows a slower car before overtaking, 0 to 1
  //   bumpingTendency         how little room it leaves beside another car, 0 to 1
  // The other fields have no effect so far: VKX_AIRacingEnhancements decides on boost, blocking and slipstream without
  // them.
  AIArchetypeConfig archetype;
  bool isDragRace = false, isCircuitLoop = false;
  Ref<SceneObject> finishGoalTransform;
  int lap = 0;
  int totalWaypointPassed = 0;      // of the course, over all laps
  int nextWaypointPassRadius = 14;  // metres
  bool ignoreWaypointNow = false;
  // Metres from which the driver notices zones and cars. A brake zone is placed where its bend begins
  // (tools/city/courses/Modes.cpp), so this is also the distance that is left for braking.
  static constexpr float detectionRange = 20;
  float detectorRadius = detectionRange;                // a car is forgotten at 1.25 times this distance
  std::vector<Ref<VKX_CarControllerV3>> targetsInZone;  // the cars that the detector has found; only in a chase
  int _fixedUpdateCounter = 0;

  Ref<VKX_CarControllerV3> carController;
  Ref<RigidBody> rigid;
  Ref<SceneObject> detector;
  float gasInput = 0, brakeInput = 0, steerInput = 0, steerInputTarget = 0;
  bool inBoostZone = false, inBrakeZone = false;
  float maximumSpeedInBrakeZone = 0;  // km/h
  double raceStartLoggingTime = 0;    // when the driver set off
  bool startFollowingWayPoints = false;
  float resetTime = 0;  // seconds that the car has been stalled, or has been reversing to get free

  enum class Mistake { None, Lifts, RunsWide, TouchesKerb };
  Mistake mistake = Mistake::None;  // the current one
  int mistakes = 0;                 // since the start
  int respawns = 0;                 // onto the course, since the start

  // Sensor readings
  bool raycasting = false;                        // a wall is close enough to steer away from
  float rayInput = 0;                             // how hard to steer away from walls: −1 left, 1 right
  float _wallAvoidUrgency = 0;                    // 0 to 1
  float closestFrontObstacleDist = nothingAhead;  // metres
  float lastTargetAngleDeg = 0;                   // from the heading to the aim, positive to the right

  static Event<VKX_AICarController*> OnVKXAISpawned, OnVKXAIDestroyed;

  void StartFollowingWayPoints();
  void SetCarToPosition(vec3 position, vec3 eulerAngles, bool hardStop);
  void Stop(bool hardStop);  // brakes; a hard stop takes all speed from the car at once
  void StopCar();            // stops the car at once, and ends the drive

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
          lateralLaneOffset, cornerSpeedGripFactor, archetype, isDragRace, isCircuitLoop, finishGoalTransform,
          nextWaypointPassRadius, detectorRadius)

  // Course
  void RebuildRacePath(bool force);
  vec3 GetPrevPathPoint(int index) const;
  vec3 GetNextPathPoint(int index) const;
  const std::vector<vec3>& RacePath() const { return _racePath; }
  static float ComputeDeflectionRad(vec3 in, vec3 corner, vec3 out);
  static float ComputeUnifiedCornerMaxSpeedMs(vec3 in, vec3 corner, vec3 out, float grip);

  struct WallPush {
    float push = 0;              // how hard to steer away from walls: −1 left, 1 right
    float urgency = 0;           // 0 to 1
    float front = nothingAhead;  // metres to the nearest obstacle ahead
  };
  static WallPush EvaluatePredictiveWallAvoidance(const SceneObject* self, uint32_t layers, vec3 position, vec3 forward,
                                                  vec3 velocity, float frontOffset, float preferredSide);
  static bool IsAvoidableObstacleCollider(const Collider* collider, vec3 hitNormal);
  static float ProbeOpenDistance(const SceneObject* self, vec3 origin, vec3 direction, float most, uint32_t layers);

 private:
  static constexpr float laneClearance = 3.2f;  // metres from the points of the course to walls

  struct Aim {
    vec3 point{0};       // the driver steers towards this point
    vec3 look{0, 0, 1};  // direction of the route there
    vec3 closest{0};     // the point of the route nearest to the car
    size_t segment = 0;  // of `_activeSegmentCorners`, the one with `closest`
  };
  struct Room {  // metres of free road on both sides of a point; those to the left are negative
    float left = 0, right = 0;
  };
  struct LinePoint {  // of the line that drivers follow while they are alone
    vec3 position, way;
    Room room;
  };
  struct RoadPlace {
    int index = 0;               // of the nearest point of the line
    float along = 0, aside = 0;  // metres along it, and to its right
    vec3 way{0, 0, 1};           // direction of the line there
  };
  struct RoadUser {  // another car; `gap` is in metres from bumper to bumper, and negative beside it
    const RigidBody* body = nullptr;
    float gap = 0, aside = 0, speed = 0;
    bool ahead = false;
    bool isRacing = true;  // otherwise it is traffic: overtaken but never followed, since it may be standing for long
    bool IsInLane(float laneAside) const;
  };
  struct Bend {
    int first = -1, last = -1;  // points of the course
    float turn = 0;             // degrees, to the right
  };

  void Navigation();
  void NavigateDragLane();
  void NavigateChaseTarget();
  void ParkAfterFinish();

  void PassPoints();  // and finds out whether the sprint is over
  void PassPoint();
  bool HasReachedNextPoint() const;
  bool HasFinishedSprint() const;
  void UpdateSegment();
  bool FindDetour(vec3 origin, vec3 target);
  void BuildActiveRoadSegment(vec3 origin, vec3 previous, vec3 current);
  bool IsOnFinalLeg() const;
  bool GoToNextPoint(int& index) const;   // of the course; returns false at the end of a sprint
  vec3 ClearPoint(int index, vec3 from);  // of the course, away from walls

  Aim FindAim(float speed);
  void ScanRoad(const Aim& aim);
  vec3 ClampLookAheadToLineOfSight(vec3 corner, vec3 aim);
  void Steer(vec3 aim);
  void ControlSpeed(const Aim& aim, float speed);
  float SlowestAhead(const Aim& aim, float speed);  // m/s
  float SampleLiveLateralGripMs2() const;
  float SampleLiveBrakeDecelMs2() const;
  float AngleTo(vec3 direction) const;
  void SteerTowards(float target, float rate);

  void BuildLine();
  RoadPlace PlaceOnLine(vec3 point, int around, int back, int ahead) const;
  RoadPlace FindSelf();
  float RequestedLane(const Aim& aim) const;
  float ChooseLane(const Aim& aim, float speed);
  Room RoomAhead(const RoadPlace& here) const;
  void FindCars(const RoadPlace& here);
  void ReactToCars(const RoadPlace& here, const Room& road, float speed);
  float FreeLane(const RoadPlace& here, const Room& road, float wantedLane, float speed);
  float OvertakingLane(const RoadUser& slower, const Room& road, float aside, float wantedLane);
  void KeepDistance(float speed);
  void KeepPace(float speed);

  void AnalyseCourse();
  void ResetMistakes();
  void FindBends();
  void EnterBend(const Bend& bend);
  void LeaveBend();
  float BendSpeedFactor() const;  // fraction of the speed that the tyres allow
  float MistakeLane(const Room& road, float lane);
  void LiftOff();

  void FeedVKX();
  void FixedRaycasts();
  void StabilizeAIChassis();
  void Resetting();
  bool IsMakingProgress();
  void RespawnOnCourse();
  Routine MonitorCarStart();
  void UpdateDetector();
  void ResetProgress();
  void CaptureDragLaneFromCurrentPose();
  SceneObject* GetClosestEnemy();
  vec3 Position() const { return transform->WorldPosition(); }

  // Course. Walls don't move, so `_clearPoints` and `_legs` are kept after the first lap.
  std::vector<std::optional<vec3>> _clearPoints;  // the points of the course, moved away from walls
  std::vector<std::vector<vec3>> _legs;           // the route to each point
  std::vector<vec3> _racePath;                    // the points of the course
  std::vector<vec3> _activeSegmentCorners;        // the route to the next point
  std::vector<vec3> _speedScanChain;              // the road ahead, to be checked for bends
  std::vector<vec3> _navPath;                     // the last detour
  Ref<VKX_AIWaypointsContainer> _cachedPathSource;
  Ref<SceneObject> _cachedGoalSource;
  bool _cachedLoopFlag = false, _completedSprintRunThrough = false, _hasStartOrigin = false;
  int _pathIdx = 0, _lastNavPathIdx = -1;
  double _lastNavRefreshTime = -999;
  float _aimPullback = 0;  // fraction of the way from the aim to the next corner
  float _parkingSide = 0;  // of the road, after a sprint: 1 right, −1 left; 0: not chosen yet
  vec3 _startOriginPos{0}, _dragLaneOrigin{0}, _dragLaneForward{0, 0, 1};

  // Other cars
  std::vector<LinePoint> _line;
  int _lineIndex = -1;          // the nearest point
  float _lane = 0;              // metres to the right of the lane that the race asks for
  float _targetLane = 0;        // `_lane` moves towards this value, which leaves room for other cars
  std::vector<RoadUser> _cars;  // around this one
  Room _freeLanes;              // the part of the road that they leave free
  bool _alone = true;           // no car beside this one
  float _queueSpeed = 0;        // m/s that the cars ahead allow
  bool _isBlocked = false;      // by a car ahead that stands or hardly moves
  float _heldUpTime = 0;        // seconds behind a slower car; negative while it waits to look for a way past again
  float _overtakingSide = 0;    // side for overtaking: 1 right, −1 left; 0: follows

  // Bends and mistakes
  std::vector<Bend> _bends;
  Bend _bend;
  float _bendVariation = 1;  // random factor on the speed in this bend
  double _liftUntil = 0;     // off the throttle until then
  double _lastMistake = 0, _mistakeEnds = 0;

  // Recovery
  float _distanceToNext = 0;  // metres of road to the next point of the course
  float _nearestSoFar = 0;    // the smallest such distance since the last point
  double _lastProgress = 0;   // when the car last came nearer
  int _returnedTowards = -1;  // the next point of the course at the last respawn
};
