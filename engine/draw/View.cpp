#include "engine/draw/View.h"

#include "engine/assets/Content.h"
#include "engine/scene/App.h"

namespace engine {
namespace {

struct QualityLevel {
  // The sun map that extends to shadowDistance also lights moving objects within `fineMapReach` (DrawList.cpp), so no
  // level may have a much shorter shadowDistance than that.
  float detailDistance, shadowDistance;
};
// Lowest level first. MobileQualityPolicy.h lists what else a new level needs. The longer of this shadowDistance and
// the one in CityQualityBudget.cpp applies: to shorten the shadows, change both.
constexpr QualityLevel levels[] = {{0.65f, 96}, {0.8f, 144}, {1, 192}};
constexpr int best = int(std::size(levels)) - 1;
int quality = best;
int64_t lastAwaited = -100;                 // frame of the last call of AwaitWorld()
std::map<std::string, float> renderLimits;  // by the name of the caller

}  // namespace

Environment View::environment;
Event<int> View::qualityChanged;
View::Counters View::last;
float View::detailDistance = levels[best].detailDistance;
float View::shadowDistance = levels[best].shadowDistance;

void View::SetEnvironment(std::string_view name) {
  const std::string path = fmt::format("environments/{}.json", name);
  Environment read;
  read.name = name;
  FromText(Content::ReadOrThrow(path), path, read);
  read.toSun = glm::normalize(read.toSun);
  environment = read;
}

std::string View::IndoorDefine() { return environment.room.empty() ? "" : " ROOM"; }

int View::Quality() { return quality; }

void View::LimitRenderScale(std::string_view caller, float limit) { renderLimits[std::string(caller)] = limit; }

float View::MaxRenderScale() {
  float lowest = 1;
  for (const auto& [caller, limit] : renderLimits) lowest = std::min(lowest, limit);
  return lowest;
}

void View::SetQuality(int level) {
  level = std::clamp(level, 0, best);
  if (level == quality) return;
  quality = level;
  detailDistance = levels[level].detailDistance;
  shadowDistance = levels[level].shadowDistance;
  qualityChanged.Raise(level);
}

bool View::IsWorldReady() { return App::headless || (last.renderers > 0 && !preparing); }
bool View::AwaitWorld() {
  lastAwaited = Time::frame;
  return IsWorldReady();
}
bool View::IsWorldAwaited() { return Time::frame <= lastAwaited + 1; }

}  // namespace engine
