// The guide line on the road: when it is shown, where it goes, how it is drawn.
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/lanes/SplineContainer.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/Experiments.h"

using namespace ground;

namespace {

constexpr float bumper = 3;            // metres from the middle of the car to the start of the line
constexpr float brakingDistance = 70;  // metres before a bend at which the line becomes more visible

}  // namespace

struct WayPointTracker::Goal {
  SceneObject* object;
  GoalLine* goalLine;  // that belongs to it, if any

  explicit Goal(SceneObject* object) : object(object), goalLine(object->GetInChildren<GoalLine>()) {
    if (!goalLine) goalLine = object->GetInParents<GoalLine>();
  }
  vec3 Position() const { return (goalLine ? goalLine->transform : object->transform)->WorldPosition(); }
};

// shared/startup/Experiments.cpp uses this name, too: without a connection at the first start, it switches the line on.
bool WayPointTracker::IsLineEnabled() { return ExperimentValue("UseGuideline") == 1; }

LineRenderer* WayPointTracker::Line() const { return object->GetInChildren<LineRenderer>(); }

bool WayPointTracker::InLiveRace() {
  if (!_carController) _carController = Get<VKX_CarControllerV3>();
  return _carController && (_carController->liveRaceStatus == LiveRaceStatus::Matched ||
                            _carController->liveRaceStatus == LiveRaceStatus::InRace);
}

void WayPointTracker::ShowArrow(bool shown) {
  if (guideArrowControl) guideArrowControl->SetActive(shown);
}

void WayPointTracker::HideLine(LineRenderer* line) const {
  if (line) line->SetEnabled(false);
}

void WayPointTracker::CreatePathLineOnGround(SceneObject* finalPosition) {
  LineRenderer* line = Line();
  if (Get<VKX_AICarController>()) return HideLine(line);
  if (!MaxWayPoints() && !finalPosition) {
    HideLine(line);
    return Log("[WayPointTracker] Skipping guideline - no waypoints and no final position available");
  }
  if (!guideArrowControl) guideArrowControl = Find<GuideArrowControl>();
  if (!IsLineEnabled() || InLiveRace()) {
    HideLine(line);
    return ShowArrow(true);
  }
  if (!line) return;
  if (!MaxWayPoints()) return DrawLine(*line, RouteWithoutWaypoints(Goal(finalPosition)));

  const Goal goal(finalPosition ? finalPosition : waypointsContainer->waypoints.back().Get());
  const std::vector<vec3> route = RoutePoints(goal);
  if (IsDragRace())
    _currentLinePositions = GenerateStraightLinePath(transform->WorldPosition(), goal.Position());
  else if (_useDirectWaypointPath)
    _currentLinePositions = GenerateSmoothPathClassic(route);
  else
    _currentLinePositions = GenerateSplinePath(route, goal.goalLine);
  DrawLine(*line, _currentLinePositions);
}

void WayPointTracker::DrawLine(LineRenderer& line, const std::vector<vec3>& points) {
  const vec3 car = transform->WorldPosition();
  const auto ahead = std::find_if(points.begin(), points.end(), [&](vec3 p) { return FlatLength(p - car) > bumper; });
  std::vector<vec3> drawn(ahead, points.end());
  // Start the line exactly at the bumper, because points may be far apart.
  if (ahead != points.begin() && !drawn.empty()) {
    const vec3 first = *ahead, leg = first - *std::prev(ahead);
    drawn.insert(drawn.begin(), first - leg * ((FlatLength(first - car) - bumper) / FlatLength(leg)));
  }
  ApplyTurnBasedOpacity(&line, drawn);  // before SetPoints(), which draws it
  line.SetPoints(drawn);
  line.SetEnabled(true);
  ShowArrow(false);
}

// From the car straight ahead, then through the waypoints in front of it to the goal.
std::vector<vec3> WayPointTracker::RoutePoints(const Goal& goal) const {
  const vec3 car = transform->WorldPosition();
  std::vector<vec3> route{car};
  const float ahead = _initialForwardSegmentLength;
  if (ahead > 0)
    if (const auto mesh = OnMesh(car + transform->Forward() * ahead, 2 * ahead)) route.push_back(*mesh);

  const size_t first = FirstWaypointAhead();
  for (size_t k = first, end = WaypointsBefore(goal.Position(), first); k < end; ++k) {
    const auto& waypoint = waypointsContainer->waypoints[k];
    if (!waypoint || !waypoint->Active()) continue;
    route.push_back(_useDirectWaypointPath ? waypoint->transform->WorldPosition() : FittedWaypoint(k, route.back()));
  }

  const Collider* volume = goal.goalLine ? nullptr : goal.object->GetInChildren<Collider>();
  route.push_back(volume ? volume->GetBounds().Nearest(route.back()) : goal.Position());
  return route;
}

// At the start, waypoints behind the car or close beside it are left out.
size_t WayPointTracker::FirstWaypointAhead() const {
  const size_t last = size_t(MaxWayPoints()) - 1;
  if (_currentWaypoint > 0) return std::min(size_t(_currentWaypoint), last);
  const vec3 forward = FlatUnit(transform->Forward());
  size_t first = 0;
  for (; first < last; ++first) {
    const auto& waypoint = waypointsContainer->waypoints[first];
    if (!waypoint) continue;
    const vec3 there = Flat(waypoint->transform->WorldPosition() - transform->WorldPosition());
    const float ahead = glm::dot(Unit(there), forward);  // 1: straight ahead; 0: beside the car
    const bool besideCar = ahead < 0.85f && glm::length(there) < 2 * _initialForwardSegmentLength;
    if (ahead >= 0 && !besideCar) break;
  }
  return first;
}

// The index after the last waypoint on the way to the goal. Leaves out waypoints beyond it, as seen from the one
// before. Searches backwards, because the course may pass the goal earlier.
size_t WayPointTracker::WaypointsBefore(vec3 goal, size_t first) const {
  constexpr float beyond = 5;  // metres by which a waypoint may be beyond the goal
  const auto position = [&](size_t k) {
    const auto& waypoint = waypointsContainer->waypoints[k];
    return waypoint ? waypoint->transform->WorldPosition() : goal;
  };
  size_t end = size_t(MaxWayPoints());
  for (; end > first; --end) {
    const size_t last = end - 1;
    const vec3 before = last > first ? position(last - 1) : transform->WorldPosition(), way = Flat(goal - before);
    if (FlatDot(Unit(way), position(last) - before) <= glm::length(way) + beyond) break;
  }
  return end;
}

// A position inside the waypoint's volume, on the way to the next one.
vec3 WayPointTracker::FittedWaypoint(size_t index, vec3 before) const {
  const auto& waypoints = waypointsContainer->waypoints;
  vec3 position = waypoints[index]->transform->WorldPosition();
  const Collider* volume = waypoints[index]->GetInChildren<Collider>();
  if (volume) {
    const bool isLast = index + 1 == waypoints.size() || !waypoints[index + 1];
    const vec3 towards = isLast ? before : (before + waypoints[index + 1]->transform->WorldPosition()) * 0.5f;
    position = volume->GetBounds().Nearest(towards);
  }
  const auto mesh = OnMesh(position, Navigation::anyDistance);
  if (!mesh) return position;
  return volume ? volume->GetBounds().Nearest(*mesh) : *mesh;
}

bool WayPointTracker::IsDragRace() const {
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (!game) return false;
  const SharedMission& mission = game->currentMissionData;
  if (mission && RacingTrack::IsDragLevel(int(mission->Condition(ConditionType::TrackId)))) return true;
  return game->racingMode && game->racingMode->currentTrack && game->racingMode->currentTrack->IsDragTrack();
}

std::vector<vec3> WayPointTracker::GenerateStraightLinePath(vec3 start, vec3 goal) const {
  const vec3 forward = FlatUnit(transform->Forward());
  const float length = FlatDot(forward, goal - start);
  const vec3 end = start + forward * length;
  const int steps = WholeSteps(length / 2, 20);  // steps of 2 metres, but at least 20 steps
  std::vector<vec3> line;
  for (int k = 0; k <= steps; ++k) {
    vec3 position = Lerp(start, end, float(k) / float(steps));
    if (const auto mesh = OnMesh(position, 10))
      position.y = mesh->y;
    else if (const Hit below = Physics::Ray(position + 50.f * upwards, downwards, 200))
      position.y = below.point.y;
    line.push_back(Lifted(position));
  }
  return line;
}

std::vector<vec3> WayPointTracker::LineAhead() const {
  constexpr float maxLineDistance = 20, tolerance = 2;  // metres
  const LineRenderer* line = Line();
  if (!line || !line->Enabled()) return {};
  const std::vector<vec3>& points = line->Points();
  const vec3 car = transform->WorldPosition();
  float nearest = maxLineDistance;
  auto next = points.end();
  for (size_t k = 1; k < points.size(); ++k) {
    const float lineDistance = DistancePointToLine(car, points[k - 1], points[k]);
    if (lineDistance >= nearest) continue;
    nearest = lineDistance;
    next = points.begin() + std::ptrdiff_t(k);
  }
  if (next == points.end()) return {};
  std::vector<vec3> ahead{car};
  ahead.insert(ahead.end(), next, points.end());
  return SimplifyPath(ahead, tolerance);
}

std::vector<vec3> WayPointTracker::RouteWithoutWaypoints(const Goal& goal) {
  Log("[WayPointTracker] No waypoints - using NavMesh path to goal at {}",
      PositionText(goal.object->transform->WorldPosition()));
  Log("[WayPointTracker] No waypoints - generating direct path to goal");
  vec3 target = goal.Position();
  if (Hit road; RaycastToRoad(target + 50.f * upwards, downwards, road, 100)) {
    Log("[WayPointTracker] Snapped goal to road level: {} (was {})", road.point.y, target.y);
    target.y = road.point.y;
  } else if (const auto snapped = SnapToRoad(target)) {
    target = *snapped;
    Log("[WayPointTracker] Snapped goal via SnapToRoad: {}", target.y);
  }
  std::vector<vec3> points = GenerateDirectPathToGoal(transform->WorldPosition(), target);
  Log("[WayPointTracker] DirectPath has {} points. Goal target was Y={}", points.size(), target.y);
  if (!points.empty())
    Log("[WayPointTracker] Last path point: {} (Y={})", PositionText(points.back()), points.back().y);
  if (points.size() > 1) {
    const vec3 before = points[points.size() - 2];
    Log("[WayPointTracker] Second-to-last: {} (Y={})", PositionText(before), before.y);
  }
  return points;
}

// The line is faint on straights, and becomes more visible early enough before a bend to brake for it.
void WayPointTracker::ApplyTurnBasedOpacity(LineRenderer* lineRenderer, const std::vector<vec3>& positions) const {
  constexpr int averaged = 5;  // number of points to each side over which a bend is averaged
  const int count = int(positions.size());
  if (!lineRenderer || count < 3) return;
  std::vector<float> turns(positions.size()), bends(positions.size());
  for (size_t k = 1; k + 1 < positions.size(); ++k)
    turns[k] = FlatAngle(Unit(positions[k] - positions[k - 1]), Unit(positions[k + 1] - positions[k]));
  for (int k = 0; k < count; ++k) {
    const auto from = turns.begin() + std::max(0, k - averaged), to = turns.begin() + std::min(count, k + averaged + 1);
    bends[k] = Clamp01(std::accumulate(from, to, 0.f) / float(to - from) / _sharpTurnAngle);
  }

  std::vector<ColourKey> keys(positions.size());
  float ahead = 0;  // how much the bends ahead raise the opacity, from 0 to 1
  for (size_t k = positions.size(); k-- > 0;) {
    if (k + 1 < positions.size()) ahead -= glm::distance(positions[k], positions[k + 1]) / brakingDistance;
    ahead = std::max(ahead, bends[k]);
    keys[k] = {float(k) / float(count - 1),
               lineRenderer->colour.WithAlpha(Lerp(_minOpacity, _maxOpacity, Clamp01(ahead)))};
  }
  lineRenderer->gradient = std::move(keys);
}

void WayPointTracker::SetGuidelineEnabled(bool enabled) {
  const bool shown = enabled && !InLiveRace();
  if (LineRenderer* line = Line()) line->SetEnabled(shown);
  ShowArrow(!shown);
}

void WayPointTracker::DestroyPathLineOnGround() {
  if (followLineSplineContainer && !followLineSplineContainer->splines.empty())
    followLineSplineContainer->splines.erase(followLineSplineContainer->splines.begin());
  LineRenderer* line = Line();
  HideLine(line);
  if (line) line->SetPoints({});
}
