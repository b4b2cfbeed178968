#include "engine/draw/inside/SunLight.h"

#include <epoxy/gl.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/View.h"

namespace engine {
namespace {

constexpr float citySize = 2400;  // metres per side; streets further out get the light at the edge
constexpr float jump = 50;        // metres per frame; more than any car drives

}  // namespace

void SunLight::Maps::Begin(vec2 middle, float size, bool fineOne) {
  const vec2 low = glm::floor((middle - size / 2) / 8.f) * 8.f;
  // The fine map has slightly more than five pixels per metre, and a multiple of tilesAcross in total.
  const int pixels = fineOne ? int(size / 3) * SunMap::tilesAcross : 2048;
  both[1 - shown].Begin(low, size, View::environment, pixels, fineOne);
  drawing = true;
}

void SunLight::Maps::Continue(size_t triangles, int tiles) {
  if (both[1 - shown].Continue(triangles, tiles)) {
    shown = 1 - shown;
    drawing = false;
  }
}

void SunLight::BeginCoarse() {
  const vec3 middle = casters.Empty() ? vec3(0) : casters.Centre();
  coarse.Begin({middle.x, middle.z}, citySize, false);
  coarseIsOld = false;
}

void SunLight::BeginFine(vec2 middle) {
  fine.Begin(middle, View::shadowDistance * 2, true);
  fineIsOld = false;
}

// Draws all maps for a new place, until that real time. glFinish() waits for the GPU, since otherwise a later frame
// would have to.
bool SunLight::Open(double until) {
  constexpr size_t triangles = 5'000;
  constexpr int tiles = 6;
  for (bool all = false; !all; glFinish()) {
    if (Time::RealNow() > until) return false;
    if (coarse.drawing)
      coarse.Continue(triangles, tiles);
    else if (fine.drawing)
      fine.Continue(triangles, tiles);
    else
      all = fine.both[1 - fine.shown].AllocateLike(fine.Shown());  // now instead of while driving
  }
  return true;
}

// The corners of the fine map are 0.7 of its size away from its centre.
bool SunLight::IsOutsideFineMap(vec2 eye) const {
  return glm::distance(eye, fine.Shown().Centre()) > fine.Shown().Size() * 0.7f;
}

bool SunLight::Lights(std::string_view environment, vec3 eye) const {
  return litEnvironment == environment && !opening && !IsOutsideFineMap({eye.x, eye.z});
}

void SunLight::Count() {
  casterCount = 0;
  casters = {};
  for (const MeshRenderer* r : MeshRenderer::All())
    if (r->Casts()) {
      ++casterCount;
      casters.Add(r->WorldBounds());
    }
}

bool SunLight::Follow(vec3 position, double until) {
  if (MeshRenderer::All().empty()) return true;
  // Only a jump counts as a new place. A player who drives off the fine map, as in slow frames, sees the coarse one
  // until the next is ready.
  const bool skippedFrames = std::exchange(lastFrame, Time::frame) + 1 < Time::frame;
  const vec2 eye(position.x, position.z), moved = eye - lastEye;
  const vec2 travel = skippedFrames ? vec2(0) : moved / std::max(Time::unscaledDelta, 0.001f);
  lastEye = eye;
  elsewhere = IsOutsideFineMap(eye) && (elsewhere || skippedFrames || glm::length(moved) > jump);
  const size_t previousCount = casterCount;
  Count();

  const float size = fine.Shown().Size();
  const bool newPlace = casterCount > previousCount * 2;  // otherwise only a few objects have come or gone
  const bool otherSize = opening && fine.drawing && fine.Next().Size() != View::shadowDistance * 2;
  if (litEnvironment != View::environment.name || newPlace) {
    litEnvironment = View::environment.name;
    BeginCoarse();
    BeginFine(eye);
    opening = true;
  } else if ((!opening && elsewhere) || otherSize) {
    BeginFine(eye);
    opening = true;
  }
  if (opening) {
    opening = !Open(until);
    return !opening;
  }
  if (casterCount != previousCount) coarseIsOld = fineIsOld = true;
  if (fine.drawing) {
    fine.Continue();
    return true;
  }

  constexpr float secondsAhead = 2.5f;
  constexpr float maxAhead = 0.29f, maxLag = 0.125f;  // fractions of the map's size
  static_assert(maxAhead + maxLag < 0.5f, "he would drive off the map");
  const vec2 ahead = eye + glm::clamp(travel * secondsAhead, vec2(-maxAhead * size), vec2(maxAhead * size));
  if (fineIsOld || size != View::shadowDistance * 2 || glm::distance(ahead, fine.Shown().Centre()) > size * maxLag)
    BeginFine(ahead);
  else if (coarse.drawing)
    coarse.Continue();
  else if (coarseIsOld)
    BeginCoarse();
  return true;
}

}  // namespace engine
