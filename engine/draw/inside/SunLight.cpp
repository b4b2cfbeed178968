#include "engine/draw/inside/SunLight.h"

#include "engine/draw/MeshRenderer.h"
#include "engine/draw/View.h"

namespace engine {
namespace {

constexpr float wholeCity = 2400;  // metres

}  // namespace

void SunLight::Maps::Begin(vec2 middle, float size, bool fineOne) {
  const vec2 low = glm::floor((middle - size / 2) / 8.f) * 8.f;
  both[1 - shown].Begin(low, size, View::environment, fineOne ? int(size / 3) * 16 : 2048, fineOne);
  drawing = true;
}

void SunLight::Maps::Continue() {
  if (both[1 - shown].Continue(6000, 3)) {
    shown = 1 - shown;
    drawing = false;
  }
}

void SunLight::Maps::Finish() {
  both[1 - shown].Finish();
  Continue();
}

void SunLight::BeginCoarse() {
  const vec3 middle = casters.Empty() ? vec3(0) : casters.Centre();
  coarse.Begin({glm::clamp(middle.x, -500.f, 500.f), glm::clamp(middle.z, 200.f, 700.f)}, wholeCity, false);
  coarseIsOld = false;
}

void SunLight::BeginFine(vec2 middle) {
  fine.Begin(middle, View::shadowDistance * 2, true);
  fineIsOld = false;
}

void SunLight::DrawAll(vec2 eye) {
  BeginCoarse();
  coarse.Finish();
  BeginFine(eye);
  fine.Finish();
  fine.Begin(eye, View::shadowDistance * 2, true);  // the spare one takes its memory now, not while somebody drives
  fine.drawing = false;
}

void SunLight::Follow(vec3 position) {
  const vec2 eye(position.x, position.z), travel = (eye - lastEye) / std::max(Time::unscaledDelta, 0.001f);
  lastEye = eye;
  const size_t before = count;
  count = 0;
  casters = {};
  for (const MeshRenderer* r : MeshRenderer::All())
    if (r->Casts()) {
      ++count;
      casters.Add(r->WorldBounds());
    }

  const bool newPlace = count > before * 2;  // else only some things have come or gone
  if (!For(View::environment.name) || newPlace) {
    litFor = View::environment.name;
    return DrawAll(eye);
  }
  if (count != before) coarseIsOld = fineIsOld = true;
  if (fine.drawing) return fine.Continue();

  const float size = fine.Shown().Size();
  const vec2 ahead = eye + glm::clamp(travel * 2.5f, vec2(-0.29f * size), vec2(0.29f * size));
  if (glm::distance(eye, fine.Shown().Centre()) > size * 0.7f) {  // put somewhere else
    BeginFine(eye);
    fine.Finish();
  } else if (fineIsOld || size != View::shadowDistance * 2 || glm::distance(ahead, fine.Shown().Centre()) > size / 8)
    BeginFine(ahead);
  else if (coarse.drawing)
    coarse.Continue();
  else if (coarseIsOld)
    BeginCoarse();
}

}  // namespace engine
