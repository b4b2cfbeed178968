#pragma once
#include "game/driving/vehicles/ai/AIArchetypeConfig.h"
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

enum class AIType { FollowWaypoints, ChaseTarget };

// The computer driver of the car that it sits on: decides gas, brake and steering at each fixed step, where a player's
// controls would.
//   VKX_AICarController.cpp: start, stop, what the car gets   AiPath.cpp: the course and the road to its next point
//   AiDriving.cpp: steering and speed   AiLanes.cpp: the cars around him   AiMistakes.cpp: bends, and what goes wrong
//   AiSensors.cpp: walls and zones      AiRecovery.cpp: getting free, back to the course
//   AiModes.cpp: after the finish, on a drag strip, after another car
//
// He races for himself, by what his own tyres allow. What shapes the race as a whole may be set at any time:
//   archetype                  his character: bolder or calmer in bends, careless, patient, rough
//   pace                       how fast he means to be here, in straights and bends
//   pressed                    he makes a mistake in the next bend
//   limitSpeed, maximumSpeed   holds him back without touching his car
//   lateralLaneOffset          where on the road he drives when nobody is beside him
//   cornerSpeedGripFactor      how much grip he counts on
// A start clears `limitSpeed`; the others stay until they are written again.
class VKX_AICarController : public Component, public RoadProbes {
 public:
  static constexpr int order = -8;  // after the car and its wheels
  static constexpr int RaycastSkipFrames = 1;
  static constexpr float nothingAhead = 999;

  Ref<VKX_AIWaypointsContainer> waypointsContainer;
  int currentWaypoint = 0;
  Ref<SceneObject> targetChase;  // the nearest car with `targetTag`, found anew in each frame
  std::string targetTag = "Player";
  AIType _AIType = AIType::FollowWaypoints;
  int wideRayLength = 14, tightRayLength = 18, sideRayLength = 3;  // the race layer's; his sensors have their own
  uint32_t obstacleLayers = ~0u;
  // He takes his foot off the gas from nine tenths of `maximumSpeed` on and never goes beyond it by his own power. He
  // does not brake for it, so it may change in every frame.
  bool limitSpeed = false;
  float maximumSpeed = 100;  // km/h
  float pace = INFINITY;     // m/s that he means to drive here; he slows down for it, too
  bool pressed = false;      // by somebody faster behind him
  bool smoothedSteer = true;
  float steeringSensitivity = 1.2f;
  // Metres to the right of the middle of the road, at most `widestWish` of AiLanes.cpp. It counts from some seconds
  // after the start on (`lanesFrom`), less in bends, and gives way to the room that cars beside him need.
  float lateralLaneOffset = 0;
  float cornerSpeedGripFactor = 1;  // more is bolder, within the bounds that SampleLiveLateralGripMs2 sets
  // The driver uses these of its values:
  //   cornerSpeedMultiplier   how bold he is in bends, 0.8 to 0.98: BendShare() in AiMistakes.cpp makes a speed of it
  //   mistakeProbability      chance of a mistake, drawn once for each bend; 0: never one
  //   patienceLevel           how long he follows a slower car before he passes it, 0 to 1
  //   bumpingTendency         how little room he leaves beside another car, 0 to 1
  // The others have no effect so far: VKX_AIRacingEnhancements decides on boost, blocking and slipstream without them.
  AIArchetypeConfig archetype;
  bool isDragRace = false, isCircuitLoop = false;
  Ref<SceneObject> finishGoalTransform;
  int lap = 0, totalWaypointPassed = 0, nextWaypointPassRadius = 14;
  bool ignoreWaypointNow = false;
  // Metres from which he notices zones and cars. A brake zone lies where its bend begins (tools/city/Modes.cpp), so
  // this is also the way that he has for braking.
  static constexpr float noticesFrom = 20;
  float detectorRadius = noticesFrom;  // he forgets a car at 1.25 times this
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

  enum class Mistake { None, Lifts, RunsWide, TouchesKerb };
  Mistake mistake = Mistake::None;  // the one that he is making
  int mistakes = 0, returns = 0;    // since the start; a return puts him back onto the course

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
    float push = 0, urgency = 0, front = nothingAhead;
  };
  static WallPush EvaluatePredictiveWallAvoidance(const SceneObject* self, uint32_t layers, vec3 position, vec3 forward,
                                                  vec3 velocity, float frontOffset, float preferredSide);
  static bool IsAvoidableObstacleCollider(const Collider* collider, vec3 hitNormal);
  static float ProbeOpenDistance(const SceneObject* self, vec3 origin, vec3 direction, float most, uint32_t layers);

 private:
  static constexpr float laneClearance = 3.2f;  // metres from the points of the course to walls

  struct Aim {
    vec3 point{0}, look{0, 0, 1}, closest{0};
    size_t segment = 0;  // of the chain
  };
  struct Room {  // metres of free road on both sides of a place; those to the left are negative
    float left = 0, right = 0;
  };
  struct LinePoint {  // of the curve that drivers follow when they are alone
    vec3 place, way;
    Room room;
  };
  struct RoadPlace {
    int index = 0;               // of the nearest point of the line
    float along = 0, aside = 0;  // metres along it, and to its right
    vec3 way{0, 0, 1};
  };
  struct RoadUser {  // another car: metres from bumper to bumper, beside him negative
    float gap = 0, aside = 0, speed = 0;
    bool ahead = false;
    bool races = true;  // else it is traffic: passed, never followed, for it may stand for long
  };
  struct Bend {
    int first = -1, last = -1;  // points of the course
    float turn = 0;             // degrees, to the right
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
  void ScanRoad(const Aim& aim);
  vec3 ClampLookAheadToLineOfSight(vec3 corner, vec3 aim);
  void Steer(vec3 aim);
  void ControlSpeed(const Aim& aim, float speed);
  float SlowestAhead(const Aim& aim, float speed);  // m/s
  float SampleLiveLateralGripMs2() const;
  float SampleLiveBrakeDecelMs2() const;
  float AngleTo(vec3 direction) const;
  void SteerTowards(float target, float rate);

  void FindLine();
  RoadPlace PlaceOnLine(vec3 point, int around, int back, int ahead) const;
  RoadPlace FindMyself();
  float WishedLane(const Aim& aim) const;
  float ChooseLane(const Aim& aim, float speed);
  Room RoomAhead(const RoadPlace& here) const;
  float MindCars(const RoadPlace& here, const Room& road, float wish, float speed);
  int LookForCars(const RoadPlace& here, std::span<RoadUser> found) const;
  float LanePast(const RoadUser& slower, std::span<const RoadUser> all, const Room& road, float here, float wish);
  void KeepDistance(float speed);
  void KeepPace(float speed);

  void StudyCourse();
  void BeginAfresh();
  void FindBends();
  void MeetBend(const Bend& bend);
  void LeaveBend();
  float BendShare() const;  // of the speed that the tyres allow
  float MistakeLane(const Room& road, float lane);
  void Hesitate();

  void FeedVKX();
  void FixedRaycasts();
  void StabilizeAIChassis();
  void Resetting();
  bool ComesNearer();
  void ReturnToCourse();
  Routine MonitorCarStart();
  void Detect();
  void ResetProgress();
  void CaptureDragLaneFromCurrentPose();
  SceneObject* GetClosestEnemy();
  vec3 Position() const { return transform->WorldPosition(); }

  // Course. Walls stand still, so the way is looked for in the first lap only.
  std::vector<std::optional<vec3>> _clearPoints;
  std::vector<std::vector<vec3>> _legs;
  std::vector<vec3> _racePath, _activeSegmentCorners, _speedScanChain, _navPath;
  Ref<VKX_AIWaypointsContainer> _cachedPathSource;
  Ref<SceneObject> _cachedGoalSource;
  bool _cachedLoopFlag = false, _completedSprintRunThrough = false, _hasStartOrigin = false;
  int _pathIdx = 0, _lastNavPathIdx = -1;
  double _lastNavRefreshTime = -999;
  float _aimDrawnBack = 0;  // share of the way from the aim to the next corner
  float _parkingSide = 0;   // of the road after a sprint: 1 right, −1 left; 0: not chosen yet
  vec3 _startOriginPos{0}, _dragLaneOrigin{0}, _dragLaneForward{0, 0, 1};

  // Other cars
  std::vector<LinePoint> _line;
  int _onLine = -1;  // the point where he is
  // Metres to the right of where he would like to drive: now, and where the others leave him room.
  float _lane = 0, _laneAside = 0;
  bool _alone = true;     // nobody beside him
  float _queueSpeed = 0;  // m/s that the car ahead leaves him
  bool _pushes = false;   // a car ahead that stands or hardly moves
  float _heldUp = 0;      // seconds behind a slower car
  float _passSide = 0;    // on which he goes past: 1 right, −1 left; 0: he follows

  // Bends and mistakes
  std::vector<Bend> _bends;
  Bend _bend;
  float _form = 1;         // a factor of his speed in this bend
  double _liftsUntil = 0;  // off the gas until then
  double _lastMistake = 0, _mistakeEnds = 0;

  // Getting back
  float _toNextPoint = 0, _nearest = 0;  // metres of road to the next point of the course: now, and the least so far
  double _nearerAt = 0;                  // when he last came nearer
  int _returnedTowards = -1;             // the next point of the course when he was last put back
};
