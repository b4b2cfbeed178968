// The line on the road that leads along the course.
#include "engine/base/Spline.h"
#include "engine/interface/Theme.h"
#include "game/city/guidance/GuideArrowControl.h"
#include "game/city/guidance/StreetWay.h"
#include "game/city/guidance/WayPointTracker.h"
#include "game/gameplay/GameplayManager.h"
#include "game/missions/RacingMode.h"
#include "game/missions/track/RacingTrack.h"
#include "game/startup/Experiments.h"
#include "game/vehicles/ai/VKX_AIZones.h"

namespace {

constexpr float pointEvery = 4, aboveGround = 0.06f;  // metres

bool LineWanted() { return ExperimentValue("UseGuideline") == 1; }

}  // namespace

bool WayPointTracker::IsDragRace() const {
  const GameplayManager* game = GameplayManager::IfAvailable();
  return game && game->racingMode && game->racingMode->currentTrack && game->racingMode->currentTrack->IsDragTrack();
}

// Along the course, or along the streets where there is none.
Spline WayPointTracker::GuidedWay(const SceneObject* goal) const {
  const vec3 start = transform->WorldPosition();
  if (!MaxWayPoints()) return goal ? FindStreetWay(start, goal->transform->WorldPosition()) : Spline();
  std::vector<vec3> course{start};
  for (const auto& waypoint : waypointsContainer->waypoints) course.push_back(waypoint->transform->WorldPosition());
  if (goal) course.push_back(goal->transform->WorldPosition());
  return Spline(course, false);
}

void WayPointTracker::CreatePathLineOnGround(SceneObject* finalPosition) {
  DestroyPathLineOnGround();
  if (!LineWanted()) return;
  const Spline way = GuidedWay(finalPosition);
  if (way.Length() == 0) return;
  std::vector<vec3> points;
  for (float metres = 0; metres <= way.Length(); metres += pointEvery)
    points.push_back(way.At(metres) + vec3(0, aboveGround, 0));
  LineRenderer* line = (new SceneObject("GuideLine"))->Add<LineRenderer>();
  line->colour = Theme::ColourNamed("level");
  line->SetPoints(std::move(points));
  guideLine = line;
}

void WayPointTracker::SetGuidelineEnabled(bool enabled) {
  if (guideLine) guideLine->SetEnabled(enabled);
  if (guideArrowControl) guideArrowControl->SetActive(!enabled);
}

void WayPointTracker::DestroyPathLineOnGround() {
  if (guideLine) Destroy(guideLine->object);
  guideLine = nullptr;
}

void WayPointTracker::OnDestroy() { DestroyPathLineOnGround(); }
