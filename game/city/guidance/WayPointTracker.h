#pragma once
#include "engine/base/Spline.h"
#include "engine/draw/LineRenderer.h"
#include "game/Game.h"

class GuideArrowControl;
class VKX_AIWaypointsContainer;
class VKX_CarControllerV3;

// Sits on the player's car: how far he is on the course, whether he drives the wrong way, and the line on the road that
// leads him. Lengths are metres.
//   WayPointTracker.cpp progress   GuideLine.cpp
class WayPointTracker : public Component {
 public:
  Ref<VKX_AIWaypointsContainer> waypointsContainer;
  int nextWaypointPassRadius = 40;   // a waypoint counts as reached within this
  bool useDistanceWaypoints = true;  // else by touching its trigger
  bool canFollowWaypoints = false;
  Event<> onWayPointChanged;

  void Init(GuideArrowControl* gArrow, VKX_AIWaypointsContainer* waypointsContainer);
  void Reset();
  int currentWaypoint() const { return _currentWaypoint; }
  void SetCurrentWaypoint(int index);
  int totalWaypointPassed() const { return _totalWaypointPassed; }  // grows on over laps
  bool HasCoveredAllWayPoints() const;
  int MaxWayPoints() const;
  vec3 GetPreviousWaypoint() const;
  vec3 GetCurrentWaypoint() const;

  // The line on the road
  void CreatePathLineOnGround(SceneObject* finalPosition);
  void SetGuidelineEnabled(bool enabled);
  void DestroyPathLineOnGround();
  bool IsDragRace() const;

  void OnCreate() override;
  void OnUpdate() override;
  void OnTriggerEnter(Collider& other) override;
  void OnDestroy() override;
  MEMBERS(WayPointTracker, Component, nextWaypointPassRadius)

 private:
  int _currentWaypoint = 0, _totalWaypointPassed = 0;
  vec3 currentWaypointStarted{0}, nextWaypointDirection{0};
  void IncrementWaypoint();
  Spline GuidedWay(const SceneObject* goal) const;
  bool passedLast = false;  // of this lap
  Ref<Collider> lastTouched;
  Ref<LineRenderer> guideLine;
  Ref<GuideArrowControl> guideArrowControl;
  Ref<VKX_CarControllerV3> _carController;
};
