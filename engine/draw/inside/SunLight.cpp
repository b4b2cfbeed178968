#include "engine/draw/inside/SunLight.h"

#include <epoxy/gl.h>

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/View.h"

namespace engine {
namespace {

constexpr float wholeCity = 2400;  // metres from side to side; farther out streets would get the light of its edge
constexpr float leap = 50;         // metres in a frame: nobody drives that

}  // namespace

void SunLight::Maps::Begin(vec2 middle, float size, bool fineOne) {
  const vec2 low = glm::floor((middle - size / 2) / 8.f) * 8.f;
  // A tile of the fine one has a pixel for every three metres of the whole map: some five pixels a metre.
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
  coarse.Begin({middle.x, middle.z}, wholeCity, false);
  coarseIsOld = false;
}

void SunLight::BeginFine(vec2 middle) {
  fine.Begin(middle, View::shadowDistance * 2, true);
  fineIsOld = false;
}

// What the graphics side has accepted it must also have drawn, or a later frame pays for it.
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
      all = fine.both[1 - fine.shown].PrepareLike(fine.Shown());  // now, not while somebody drives
  }
  return true;
}

// Beyond the corners of the fine map, which are 0.7 of its side away from the middle.
bool SunLight::FarOff(vec2 eye) const { return glm::distance(eye, fine.Shown().Centre()) > fine.Shown().Size() * 0.7f; }

bool SunLight::Lights(std::string_view environment, vec3 eye) const {
  return litFor == environment && !opening && !FarOff({eye.x, eye.z});
}

void SunLight::Count() {
  count = 0;
  casters = {};
  for (const MeshRenderer* r : MeshRenderer::All())
    if (r->Casts()) {
      ++count;
      casters.Add(r->WorldBounds());
    }
}

bool SunLight::Follow(vec3 position, double until) {
  if (MeshRenderer::All().empty()) return true;
  // Who drives off the fine map, as in slow frames, sees by the coarse one until the next is there.
  const bool undrawn = std::exchange(lastFrame, Time::frame) + 1 < Time::frame;
  const vec2 eye(position.x, position.z), moved = eye - lastEye;
  const vec2 travel = undrawn ? vec2(0) : moved / std::max(Time::unscaledDelta, 0.001f);
  lastEye = eye;
  elsewhere = FarOff(eye) && (elsewhere || undrawn || glm::length(moved) > leap);
  const size_t before = count;
  Count();

  const float size = fine.Shown().Size();
  const bool newPlace = count > before * 2;  // else only some things have come or gone
  const bool otherSize = opening && fine.drawing && fine.Coming().Size() != View::shadowDistance * 2;
  if (litFor != View::environment.name || newPlace) {
    litFor = View::environment.name;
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
  if (count != before) coarseIsOld = fineIsOld = true;
  if (fine.drawing) {
    fine.Continue();
    return true;
  }

  constexpr float secondsAhead = 2.5f;
  constexpr float mostAhead = 0.29f, mayLag = 0.125f;  // shares of the map's side
  static_assert(mostAhead + mayLag < 0.5f, "he would drive off the map");
  const vec2 ahead = eye + glm::clamp(travel * secondsAhead, vec2(-mostAhead * size), vec2(mostAhead * size));
  if (fineIsOld || size != View::shadowDistance * 2 || glm::distance(ahead, fine.Shown().Centre()) > size * mayLag)
    BeginFine(ahead);
  else if (coarse.drawing)
    coarse.Continue();
  else if (coarseIsOld)
    BeginCoarse();
  return true;
}

}  // namespace engine
