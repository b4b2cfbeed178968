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

// Reading the bounds loads the meshes, so this is only called once something is drawn.
void DistantCameraHider::Begin() {
  for (const auto& renderer : managedObjects) {
    if (!renderer) continue;
    const Bounds& bounds = renderer->WorldBounds();
    const float radius = CityQualityCulling::BoundingRadius(bounds);
    const bool isCritical = CityQualityGameplay::Classify(renderer.Get()) != City::CityGameplayRole::None;
    items.push_back({renderer, bounds.Centre(), radius, CityQualityCulling::Classify(radius, isCritical)});
  }
  if (items.empty()) return;
  ReadOwners();
  ReadBands();
  CityRendererOwnership::Changed.Add(this, &DistantCameraHider::OwnersChanged);
  CityQualityController::EffectiveChanged.Add(this, &DistantCameraHider::ReadBands);
}

void DistantCameraHider::OnDisable() {
  CityRendererOwnership::Changed.Remove(this, &DistantCameraHider::OwnersChanged);
  CityQualityController::EffectiveChanged.Remove(this, &DistantCameraHider::ReadBands);
  for (Item& item : items) Suppress(item, false);
  items.clear();
}

void DistantCameraHider::ReadOwners() {
  ownershipDirty = false;
  for (Item& item : items) {
    item.eligible = item.renderer && !CityRendererOwnership::IsOwned(item.renderer.Get());
    if (!item.eligible) Suppress(item, false);
  }
}

// Scales the distances as CityLodCluster::ApplyEffective does. Otherwise blocks and single objects would disappear at
// different distances.
void DistantCameraHider::ReadBands() {
  CityQualityCulling::FillBands(CityQualityController::Effective(), bands);
  for (float& band : bands) band *= City::streetScale;
  checkAll = true;
}

void DistantCameraHider::Suppress(Item& item, bool on) {
  if (on != item.suppressed) CityQualitySuppression::Change(item.renderer.Get(), on);
  item.suppressed = on;
}

// Checks a few items per frame. That is often enough unless the camera jumps.
void DistantCameraHider::OnLateUpdate() {
  constexpr size_t perFrame = 64;
  constexpr float jump = 50;  // metres within a frame
  if (App::headless) {
    checkAll = true;  // for the first frame that is drawn
    return;
  }
  if (items.empty()) Begin();
  if (items.empty()) return;
  if (ownershipDirty) ReadOwners();
  if (const Camera* camera = City::ViewCamera()) {
    const vec3 eye = camera->transform->WorldPosition();
    if (glm::distance(eye, lastEye) > jump) checkAll = true;
    lastEye = eye;
  }
  if (checkAll) {
    checkAll = false;
    return CheckItems(0, items.size());
  }
  const size_t end = std::min(next + perFrame, items.size());
  CheckItems(next, end);
  next = end < items.size() ? end : 0;
}

void DistantCameraHider::CheckItems(size_t from, size_t to) {
  const Camera* camera = City::ViewCamera();
  if (!camera) return;
  const vec3 eye = camera->transform->WorldPosition();
  for (size_t i = from; i < to; ++i) {
    Item& item = items[i];
    const float distance = std::max(0.f, glm::distance(eye, item.centre) - item.radius);
    const int band = CityQualityCulling::BandForDistance(distance, bands);
    Suppress(item, item.renderer && CityQualityCulling::ShouldSuppress(!item.eligible, item.cullClass, band));
  }
}

}  // namespace Qv::Utils
