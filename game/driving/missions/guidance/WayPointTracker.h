#pragma once
#include <set>

#include "engine/draw/LineRenderer.h"
#include "engine/physics/Physics.h"
#include "game/Game.h"

class BezierSpline;
struct CourseProgress;
class GuideArrowControl;
class SplineContainer;
class VKX_AIWaypointsContainer;
class VKX_CarControllerV3;

// Guides the player along a course. Attached to the player's car, it tracks the progress, notices when the player
// drives the wrong way, and draws the guide line on the road. Distances are metres. Values from
// content/templates/cars/common.json override the defaults here.
//
// A course has waypoints, which the player passes in order. To a goal without waypoints, the line follows the lanes or
// runs through key points: positions on the road, found by searching for a way. A leg leads from one point to the next.
//
//   WayPointTracker.cpp  progress along the course
//   GuideLine.cpp        when the line is shown, where it goes, how it is drawn
//   ClassicRoute.cpp     the line along the waypoints
//   SplineRoute.cpp      the line along the waypoints, as one smooth curve
//   DirectRoute.cpp      the line to a goal without waypoints: along the lanes, or through key points
//   KeyPointFilters.cpp, KeyPointRoads.cpp, RouteSmoothing.cpp, RouteRepair.cpp  turn key points into a line
//   RoadProbes.cpp       where the road is
//   ObstacleProbes.cpp   obstacles, and detours around them
class WayPointTracker : public Component {
 public:
  // Progress
  Ref<VKX_AIWaypointsContainer> waypointsContainer;
  int nextWaypointPassRadius = 40;   // distance within which a waypoint counts as reached; see also TrackLaps.cpp
  bool useDistanceWaypoints = true;  // otherwise a waypoint is reached by touching its trigger
  bool canFollowWaypoints = false;
  bool wrongWay = false;  // currently off the course, or facing the wrong way
  Event<> onWayPointChanged;

  void Init(GuideArrowControl* guideArrow, VKX_AIWaypointsContainer* course);
  void Reset();
  int currentWaypoint() const { return _currentWaypoint; }
  void SetCurrentWaypoint(int index);  // the leg to it starts at the car; a new lap starts with index 0
  void ResumeFrom(int index);          // for a car that starts midway; all waypoints before `index` count as passed
  CourseProgress Progress() const;
  void RestoreProgress(const CourseProgress& progress);             // after a rewind
  int totalWaypointPassed() const { return _totalWaypointPassed; }  // in all laps
  bool HasCoveredAllWayPoints() const;                              // all except the last one, which may still be ahead
  int MaxWayPoints() const;
  vec3 GetPreviousWaypoint() const;
  vec3 GetCurrentWaypoint() const;

  // The line on the road
  float _initialForwardSegmentLength = 10;   // the line first runs this far straight ahead
  float _followLineHeightAdjustment = 0.1f;  // height above the road
  float _minOpacity = 0.3f;                  // on straights
  float _maxOpacity = 1;                     // in sharp turns
  float _sharpTurnAngle = 45;                // degrees from which a turn is sharp
  bool _useDirectWaypointPath = true;  // through the waypoints themselves; otherwise as one smooth curve near them

  // Depends on the player's variant of an A/B test. Without the line, the arrow shows the way.
  static bool IsLineEnabled();
  void CreatePathLineOnGround(SceneObject* finalPosition);
  void SetGuidelineEnabled(bool enabled);
  void DestroyPathLineOnGround();
  std::vector<vec3> LineAhead() const;  // its corners, starting at the car; empty if the player has left the line
  bool IsDragRace() const;
  std::vector<vec3> GenerateStraightLinePath(vec3 start, vec3 goal) const;
  void ApplyTurnBasedOpacity(LineRenderer* lineRenderer, const std::vector<vec3>& positions) const;

  // The line along the waypoints
  bool _validateNavMeshPath = true;  // replaces legs that leave the streets
  int _navMeshValidationSamples = 10;
  float _splineTension = 0.5f;  // lower values round corners more
  int _samplesPerSegment = 50;  // only a third of these are used
  bool _avoidObstacles = true;
  float _obstacleCheckDistance = 8;  // how far to each side of the line obstacles are searched
  float _obstacleMinDistance = 4;    // distance that the line keeps from obstacles
  uint32_t _obstacleLayerMask = ~0u;
  bool _simplifyLine = true;
  float _simplificationTolerance = 1;

  std::vector<vec3> GenerateSmoothPathClassic(std::vector<vec3> controlPoints) const;
  std::vector<vec3> ValidateNavMeshPathClassic(const std::vector<vec3>& points) const;
  bool IsDirectPathOnNavMesh(vec3 start, vec3 end) const;
  static std::vector<vec3> GetNavMeshRoute(vec3 start, vec3 end);  // empty if there is none
  static std::vector<vec3> SimplifyPath(const std::vector<vec3>& points, float tolerance);
  static std::vector<vec3> ChaikinSmooth(const std::vector<vec3>& points);
  bool PathHitsObstacle(const std::vector<vec3>& points) const;
  static bool ShouldIgnoreObstacle(const Collider* collider);
  std::vector<vec3> ValidateSmoothedPath(const std::vector<vec3>& points) const;
  std::vector<vec3> ApplyObstacleAvoidance(const std::vector<vec3>& points) const;
  float CheckObstacleDistance(vec3 point, vec3 direction) const;  // −1: nothing nearby
  std::vector<vec3> InterpolateWithHeightClassic(const std::vector<vec3>& points) const;

  // The line along the waypoints, as one smooth curve
  Ref<SplineContainer> followLineSplineContainer;
  float _loopDetectionPathLengthMultiplier = 3;  // a route this many times longer than the straight line is a detour
  float _roadCenteringStrength = 0;              // 0 to 1: how far points move to the middle of the road
  float _roadCenteringSampleDistance = 20;
  float _followLineAirThreshold = 8;  // a road this far above the curve is a bridge, and belongs to another street
  float _followLineCornerMergeThreshold = 4;
  float _followLineSmoothness = 0.3f;  // length of the curve's tangents, as a fraction of their leg's length

  std::vector<vec3> GenerateSplinePath(const std::vector<vec3>& routePoints, bool toGoalLine);
  bool IsPathGoingBackwards(const std::vector<vec3>& corners, vec3 expectedDirection, vec3 startPoint,
                            vec3 endPoint) const;
  static float CalculatePathLength(const std::vector<vec3>& corners);
  vec3 CenterPointOnRoad(vec3 point, vec3 pathDirection) const;  // by `_roadCenteringStrength`
  float FindDistanceToNavMeshEdge(vec3 origin, vec3 direction) const;

  // Where the road is
  static bool RaycastToRoad(vec3 origin, vec3 direction, Hit& roadHit, float maxDistance);
  static std::optional<vec3> SnapToRoad(vec3 position);
  static bool IsOnRoad(vec3 position);
  static bool IsDirectPathOnRoad(vec3 start, vec3 end);
  // Without the margin beside the line that CheckSegmentHitsObstacleWithInfo() checks, too
  static bool CheckSegmentHitsObstacleWithName(vec3 start, vec3 end, vec3& hitPoint, std::string& obstacleName);
  static std::vector<vec3> TruncateAtFirstClearLineToGoal(const std::vector<vec3>& keyPoints);
  static vec3 CenterOnRoad(vec3 position, vec3 direction);  // moves it by up to 2 metres
  bool IsKeyPointForSmoothing(vec3 p) const;

  // Obstacles. `suppressLog` has no effect.
  static bool CheckSegmentHitsObstacleWithInfo(vec3 start, vec3 end, vec3& hitPoint, vec3& hitNormal,
                                               bool suppressLog = false);
  static bool Blocked(vec3 start, vec3 end);  // CheckSegmentHitsObstacleWithInfo() without the details
  static float DistancePointToLine(vec3 point, vec3 lineStart, vec3 lineEnd);
  struct ClearOffset {
    float offset = -1;  // −1: no clear position found
    bool onRoad = false;
  };
  static ClearOffset FindClearOffsetPreferRoad(vec3 start, vec3 end, vec3 hitPoint, vec3 direction, float stepSize,
                                               float maxOffset);
  static vec3 SnapDetourPointToNavMesh(vec3 point, vec3 direction, float referenceY);
  // Returns where to swing out and where to pass the obstacle; empty if there is no way around it.
  static std::vector<vec3> FindSimpleDetour(vec3 start, vec3 end, vec3 hitPoint);
  static std::vector<vec3> ValidatePathAgainstObstacles(const std::vector<vec3>& points, int skipFirstNSegments);

  // To a goal without waypoints
  std::vector<vec3> GenerateDirectPathToGoal(vec3 startPos, vec3 goalPos);
  std::vector<vec3> GenerateKeyPointPath(vec3 startPos, vec3 goalPos);
  std::vector<vec3> InterpolateKeyPointsToFinalPath(const std::vector<vec3>& keyPoints);
  static std::vector<vec3> RemoveWeirdStartKeyPoints(const std::vector<vec3>& keyPoints, vec3 goal);
  static std::vector<vec3> RemoveBacktracksFromPath(const std::vector<vec3>& points);
  std::vector<vec3> SimplifyKeyPointsLineOfSight(const std::vector<vec3>& keyPoints) const;
  static std::vector<vec3> RemoveLocalZigzags(const std::vector<vec3>& points);
  static std::vector<vec3> CleanupZigzagFirstKeyPoint(const std::vector<vec3>& keyPoints);
  static std::vector<vec3> SubdivideLongSegmentsOnRoad(const std::vector<vec3>& keyPoints);
  static void CenterKeyPointsOnRoad(std::vector<vec3>& keyPoints);
  static std::vector<vec3> ValidateAndFixKeyPointSegments(const std::vector<vec3>& keyPoints);
  static std::vector<vec3> ValidateKeyPointPositions(const std::vector<vec3>& keyPoints);

  // From dense points to the final line
  std::vector<vec3> SmoothFinalPath(std::vector<vec3> points, const std::vector<vec3>& keyPoints);
  static std::vector<vec3> ChaikinSmoothPath(std::vector<vec3> points, int passes);
  std::vector<vec3> PushPathAwayFromObstacles(std::vector<vec3> points) const;
  std::vector<vec3> RemoveTightZigzags(const std::vector<vec3>& points) const;
  static std::vector<vec3> SmoothSharpCorners(const std::vector<vec3>& points);
  static float GetGroundHeight(vec3 point);
  std::vector<vec3> SmoothElevationChanges(const std::vector<vec3>& points) const;
  std::vector<vec3> RemoveWeirdStartPoint(const std::vector<vec3>& points) const;
  std::vector<vec3> ValidateFinalPathAgainstObstacles(const std::vector<vec3>& points,
                                                      const std::vector<vec3>& keyPoints) const;
  static std::vector<vec3> RemoveSelfIntersections(const std::vector<vec3>& points);
  static bool SegmentsIntersect2D(vec3 a1, vec3 a2, vec3 b1, vec3 b2);

  void OnCreate() override;
  void OnUpdate() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(WayPointTracker, Component, nextWaypointPassRadius, followLineSplineContainer, _initialForwardSegmentLength,
          _loopDetectionPathLengthMultiplier, _roadCenteringStrength, _roadCenteringSampleDistance,
          _useDirectWaypointPath, _validateNavMeshPath, _navMeshValidationSamples, _splineTension, _samplesPerSegment,
          _avoidObstacles, _obstacleCheckDistance, _obstacleMinDistance, _obstacleLayerMask, _simplifyLine,
          _simplificationTolerance, _minOpacity, _maxOpacity, _sharpTurnAngle, _followLineAirThreshold,
          _followLineCornerMergeThreshold, _followLineHeightAdjustment, _followLineSmoothness)

 private:
  // Progress
  int _currentWaypoint = 0, _totalWaypointPassed = 0;  // the total counts over all laps
  vec3 currentWaypointStarted{0};                      // where the car was when it passed the previous waypoint
  vec3 nextWaypointDirection{0};                       // from there to the next waypoint
  void IncrementWaypoint();
  bool passedLast = false;  // the last waypoint of this lap has been passed
  Ref<Collider> lastTouchedWaypoint;
  Ref<GuideArrowControl> guideArrowControl;
  Ref<VKX_CarControllerV3> _carController;

  // The line on the road
  struct Goal;
  LineRenderer* Line() const;
  bool InLiveRace();
  void ShowArrow(bool shown);
  void HideLine(LineRenderer* line) const;
  void DrawLine(LineRenderer& line, const std::vector<vec3>& points);
  std::vector<vec3> RouteWithoutWaypoints(const Goal& goal);
  std::vector<vec3> RoutePoints(const Goal& goal) const;
  size_t FirstWaypointAhead() const;
  size_t WaypointsBefore(vec3 goal, size_t first) const;
  vec3 FittedWaypoint(size_t index, vec3 before) const;
  vec3 Lifted(vec3 point) const { return point + vec3(0, _followLineHeightAdjustment, 0); }
  std::vector<vec3> LaneRoute(vec3 startPos, vec3 heading, vec3 goalPos) const;
  std::vector<vec3> KeyPointsAhead(vec3 startPos, vec3 goalPos) const;
  std::vector<vec3> KeyPointsAlongStreets(std::vector<vec3> points, vec3 startPos, vec3 goalPos) const;
  bool AppendStreetRoute(vec3 from, vec3 to, std::vector<vec3>& points) const;
  vec3 Centred(vec3 position, vec3 direction) const;
  std::vector<vec3> DetourAroundHouses(const std::vector<vec3>& points) const;
  std::vector<vec3> SplineLeg(const std::vector<vec3>& route, size_t number) const;
  void AddKnots(BezierSpline& curve, const std::vector<vec3>& leg, std::optional<vec3> routeBefore,
                vec3 lastKnot) const;
  std::vector<vec3> WithoutClosePoints(const std::vector<vec3>& points, float minSpacing) const;
  std::vector<vec3> StraightWhereClear(const std::vector<vec3>& points) const;
  std::vector<vec3> EvenlyOnRoad(const std::vector<vec3>& points) const;

  std::vector<vec3> _currentLinePositions;                  // the last line that was drawn along waypoints
  std::set<std::pair<float, float>> _smoothingKeyPointSet;  // x and z of the key points, rounded to 0.1 metres
};
