#include "game/driving/city/quality/DistantCameraHider.h"

#include "engine/draw/Camera.h"
#include "game/driving/city/quality/CityQualityController.h"
#include "game/driving/city/quality/ViewCamera.h"

using Qv::City::CityQualityController;
using Qv::City::CityQualityCulling;
using Qv::City::CityQualityGameplay;
using Qv::City::CityQualitySuppression;
using Qv::City::CityRendererOwnership;

namespace Qv::Utils {

REGISTER(DistantCameraHider)

// Where things are is told by their meshes, which are only read once somebody looks.
void DistantCameraHider::Begin() {
  for (const auto& renderer : managedObjects) {
    if (!renderer) continue;
    const Bounds& bounds = renderer->WorldBounds();
    const float radius = CityQualityCulling::BoundingRadius(bounds);
    const bool matters = CityQualityGameplay::Classify(renderer.Get()) != City::CityGameplayRole::None;
    things.push_back({renderer, bounds.Centre(), radius, CityQualityCulling::Classify(radius, matters)});
  }
  if (things.empty()) return;
  ReadOwners();
  ReadBands();
  CityRendererOwnership::Changed.Add(this, &DistantCameraHider::OwnersChanged);
  CityQualityController::EffectiveChanged.Add(this, &DistantCameraHider::ReadBands);
}

void DistantCameraHider::OnDisable() {
  CityRendererOwnership::Changed.Remove(this, &DistantCameraHider::OwnersChanged);
  CityQualityController::EffectiveChanged.Remove(this, &DistantCameraHider::ReadBands);
  for (Thing& thing : things) Suppress(thing, false);
  things.clear();
}

void DistantCameraHider::ReadOwners() {
  ownershipDirty = false;
  for (Thing& thing : things) {
    thing.eligible = thing.renderer && !CityRendererOwnership::IsOwned(thing.renderer.Get());
    if (!thing.eligible) Suppress(thing, false);
  }
}

// Stretched like those of CityLodCluster::ApplyEffective, or blocks and single things would end at different distances.
void DistantCameraHider::ReadBands() {
  CityQualityCulling::FillBands(CityQualityController::Effective(), bands);
  for (float& band : bands) band *= City::ourStreets;
  all = true;
}

void DistantCameraHider::Suppress(Thing& thing, bool on) {
  if (std::exchange(thing.suppressed, on) != on) CityQualitySuppression::Change(thing.renderer.Get(), on);
}

// A few in each frame: nothing changes its band faster than that, unless the camera has jumped.
void DistantCameraHider::OnLateUpdate() {
  constexpr size_t turn = 64;
  constexpr float jump = 50;  // metres within a frame
  if (App::headless) {
    all = true;  // for the first frame that is drawn
    return;
  }
  if (things.empty()) Begin();
  if (things.empty()) return;
  if (ownershipDirty) ReadOwners();
  if (const Camera* camera = City::ViewCamera()) {
    const vec3 eye = camera->transform->WorldPosition(), before = std::exchange(lastEye, eye);
    all |= glm::distance(eye, before) > jump;
  }
  if (std::exchange(all, false)) return Measure(0, things.size());
  Measure(next, std::min(next + turn, things.size()));
  next = next + turn < things.size() ? next + turn : 0;
}

void DistantCameraHider::Measure(size_t from, size_t to) {
  const Camera* camera = City::ViewCamera();
  if (!camera) return;
  const vec3 eye = camera->transform->WorldPosition();
  for (size_t i = from; i < to; ++i) {
    Thing& thing = things[i];
    const float distance = std::max(0.f, glm::distance(eye, thing.centre) - thing.radius);
    const int band = CityQualityCulling::BandForDistance(distance, bands);
    Suppress(thing, thing.renderer && CityQualityCulling::ShouldSuppress(!thing.eligible, thing.cullClass, band));
  }
}

}  // namespace Qv::Utils
