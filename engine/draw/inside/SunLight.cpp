#include "engine/draw/inside/SunLight.h"

#include <epoxy/gl.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/View.h"

namespace engine {
namespace {

constexpr float citySize = 2400;  // metres per side; streets further out are lit like the edge of the map
constexpr float cameraJump = 50;  // metres per frame; more than any car drives

}  // namespace

void SunLight::Maps::Begin(vec2 middle, float size, bool fineOne) {
  const vec2 low = glm::floor((middle - size / 2) / 8.f) * 8.f;
  // The fine map has slightly more than five pixels per metre, and a multiple of tilesAcross in total.
  const int pixels = fineOne ? int(size / 3) * SunMap::tilesAcross : 2048;
  maps[1 - shown].Begin(low, size, View::environment, pixels, fineOne);
  drawingNext = true;
  outdated = false;
}

void SunLight::Maps::Continue(size_t triangles, int tiles) {
  drawingNext = !maps[1 - shown].Continue(triangles, tiles);
  if (!drawingNext) shown = 1 - shown;
}

void SunLight::BeginCoarse() {
  const vec3 middle = casterBounds.Empty() ? vec3(0) : casterBounds.Centre();
  coarse.Begin({middle.x, middle.z}, citySize, false);
}

void SunLight::BeginFine(vec2 middle) { fine.Begin(middle, View::shadowDistance * 2, true); }

bool SunLight::Open(double until) {
  constexpr size_t triangles = 5'000;
  constexpr int tiles = 6;
  bool complete = false;
  while (!complete) {
    if (Time::RealNow() > until) return false;
    if (coarse.drawingNext)
      coarse.Continue(triangles, tiles);
    else if (fine.drawingNext)
      fine.Continue(triangles, tiles);
    else
      complete = fine.maps[1 - fine.shown].AllocateLike(fine.Shown());  // now instead of while driving
    glFinish();  // otherwise a later frame would have to wait for the GPU
  }
  return true;
}

// The corners of the fine map are 0.7 of its size away from its centre.
bool SunLight::IsOutsideFineMap(vec2 eye) const {
  return glm::distance(eye, fine.Shown().Centre()) > fine.Shown().Size() * 0.7f;
}

bool SunLight::Lights(std::string_view environment, vec3 eye) const {
  return litEnvironment == environment && !drawingNewPlace && !IsOutsideFineMap({eye.x, eye.z});
}

void SunLight::CountCasters() {
  casterCount = 0;
  casterBounds = {};
  for (const MeshRenderer* r : MeshRenderer::All())
    if (r->Casts()) {
      ++casterCount;
      casterBounds.Add(r->WorldBounds());
    }
}

bool SunLight::Follow(vec3 position, double until) {
  if (MeshRenderer::All().empty()) return true;
  const bool skippedFrames = Time::frame > lastFrame + 1;
  const vec2 eye(position.x, position.z), moved = eye - lastEye;
  lastFrame = Time::frame;
  lastEye = eye;
  // After a jump, the fine map is drawn at once. A player who drives off it, as in slow frames, sees the coarse map
  // until the next fine one is ready.
  jumpedAway = IsOutsideFineMap(eye) && (jumpedAway || skippedFrames || glm::length(moved) > cameraJump);
  const size_t previousCount = casterCount;
  CountCasters();
  if (casterCount != previousCount) coarse.outdated = fine.outdated = true;

  // Everything is redrawn for another environment or a new place, but not when just a few objects have come or gone.
  const bool redrawAll = litEnvironment != View::environment.name || casterCount > previousCount * 2;
  if (redrawAll) {
    litEnvironment = View::environment.name;
    BeginCoarse();
  }
  // While a new place is being drawn, the fine map only starts again if its size changes.
  const bool newSize = fine.drawingNext && fine.Next().Size() != View::shadowDistance * 2;
  if (redrawAll || (drawingNewPlace ? newSize : jumpedAway)) {
    BeginFine(eye);
    drawingNewPlace = true;
  }
  if (drawingNewPlace) {
    drawingNewPlace = !Open(until);
    return !drawingNewPlace;
  }
  Redraw(eye, skippedFrames ? vec2(0) : moved / std::max(Time::unscaledDelta, 0.001f));
  return true;
}

// Redraws outdated maps, a little every frame. The centre of the fine one is ahead of the camera.
void SunLight::Redraw(vec2 eye, vec2 velocity) {
  if (fine.drawingNext) return fine.Continue();
  constexpr float secondsAhead = 2.5f;
  constexpr float maxAhead = 0.29f, maxLag = 0.125f;  // fractions of the map's size
  static_assert(maxAhead + maxLag < 0.5f, "the player would drive off the map");
  const float size = fine.Shown().Size();
  const vec2 ahead = eye + glm::clamp(velocity * secondsAhead, vec2(-maxAhead * size), vec2(maxAhead * size));
  if (fine.outdated || size != View::shadowDistance * 2 || glm::distance(ahead, fine.Shown().Centre()) > size * maxLag)
    BeginFine(ahead);
  else if (coarse.drawingNext)
    coarse.Continue();
  else if (coarse.outdated)
    BeginCoarse();
}

}  // namespace engine
