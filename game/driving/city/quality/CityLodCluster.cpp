#include "game/driving/city/quality/CityLodCluster.h"

#include "engine/draw/Camera.h"
#include "game/driving/city/quality/CityQualityController.h"
#include "game/driving/city/quality/ViewCamera.h"

namespace Qv::City {

REGISTER(CityLodCluster)
REGISTER(CityLodAuthoring)

namespace {

constexpr float cameraCheckInterval = 0.25f, rangeMoveThreshold = 0.5f;  // seconds, metres

void AddOnce(std::vector<Ref<MeshRenderer>>& list, const std::vector<Ref<MeshRenderer>>& more) {
  for (const auto& renderer : more)
    if (renderer && !Contains(list, renderer)) list.push_back(renderer);
}

float SquaredDistance(vec3 point, const Bounds& box) {
  const vec3 offset = point - box.Nearest(point);
  return glm::dot(offset, offset);
}

float HalfTangent(float fov) { return std::tan(glm::radians(fov) / 2); }

}  // namespace

float CityLodClusterMath::RelativeScreenHeight(float worldSize, float distance, float fov, float lodBias) {
  return worldSize / 2 / (std::max(distance, 0.0001f) * HalfTangent(fov)) * lodBias;
}
float CityLodClusterMath::DistanceForRelativeHeight(float worldSize, float relativeHeight, float fov, float lodBias) {
  return worldSize / 2 * lodBias / (HalfTangent(fov) * relativeHeight);
}

bool CityLodCluster::PreviewOverrideAllowed() {
#ifdef NDEBUG
  return false;
#else
  return true;
#endif
}

bool CityLodCluster::FarRepresentationEnabled() const {
  return IsAccepted() || (PreviewPendingFarRepresentation && PreviewOverrideAllowed());
}

const std::vector<Ref<MeshRenderer>>& CityLodCluster::ManagedRenderers() {
  if (managed.empty()) {
    for (const CityLodFarGroup& group : groups) {
      AddOnce(managed, group.detailRenderers);
      AddOnce(managed, group.proxyRenderers);
    }
    AddOnce(managed, rangeRenderers);
  }
  return managed;
}

const std::vector<Ref<MeshRenderer>>& CityLodAuthoring::ManagedRenderers() {
  if (managed.empty()) AddOnce(managed, nearRenderers);
  return managed;
}

void CityLodCluster::SetBudget(const CityQualityBudget& budget) {
  CityQualityCulling::FillBands(budget, bands);
  rangeActive = rangeDirty = true;
  renderScale = budget.renderScale;
  SetDetailDistance(budget.environmentDetailDistance);
}

// The same distances as from CityLodClusterMath::GroupSwitchDistance, where the field of view and the LOD bias cancel
// out. No group switches closer to the camera than the one before it in the list.
void CityLodCluster::SetDetailDistance(float distance) {
  detailDistance = distance;
  float previous = 0;
  for (CityLodFarGroup& group : groups) {
    const float bySize = group.switchHeight * std::max(distance, 0.0001f) / referenceHeight;
    group.switchDistance = std::max({bySize, group.minSwitchDistance * renderScale, previous});
    previous = group.switchDistance;
    group.returnDistance = CityLodClusterMath::GroupReturnDistance(group.switchDistance, hysteresis);
    group.switchSqr = group.switchDistance * group.switchDistance;
    group.returnSqr = group.returnDistance * group.returnDistance;
  }
}

bool CityLodCluster::IsRangeHidden(int rangeIndex) const {
  return rangeIndex >= 0 && rangeIndex < int(ranges.size()) && ranges[rangeIndex].hidden;
}

// Scales the distances to this city's streets, as DistantCameraHider::ReadBands does for single objects.
void CityLodCluster::ApplyEffective() {
  CityQualityBudget budget = CityQualityController::Effective();
  for (float* distance : {&budget.smallPropDistance, &budget.environmentDetailDistance, &budget.buildingRange})
    *distance *= streetScale;
  SetBudget(budget);
}

void CityLodCluster::OnEnable() {
  CityRendererOwnership::Register(this);
  CityQualityController::EffectiveChanged.Add(this, &CityLodCluster::ApplyEffective);
  worldBoundsReady = false;
  ApplyEffective();
  cameraCheckTimer = cameraCheckInterval;
  viewCamera = ViewCamera();
  if (viewCamera) Evaluate(viewCamera->transform->WorldPosition());
}

void CityLodCluster::OnDisable() {
  for (CityLodFarGroup& group : groups) {
    if (group.active) Switch(group, false);
    for (const auto& proxy : group.proxyRenderers)
      if (proxy) proxy->SetEnabled(false);
  }
  ShowRangeRenderers();
  viewCamera = nullptr;
  CityQualityController::EffectiveChanged.Remove(this, &CityLodCluster::ApplyEffective);
  CityRendererOwnership::Unregister(this);
}

void CityLodCluster::OnLateUpdate() {
  cameraCheckTimer -= Time::unscaledDelta;
  // If the camera is gone, for example after the player has left the garage, the new one is needed at once.
  const bool cameraLost = viewCamera && !viewCamera->Active();
  if (cameraCheckTimer <= 0 || cameraLost) {
    cameraCheckTimer = cameraCheckInterval;
    viewCamera = ViewCamera();
  }
  if (viewCamera) Evaluate(viewCamera->transform->WorldPosition());
}

void CityLodCluster::ReadWorldBounds() {
  for (CityLodFarGroup& group : groups) {
    group.worldBounds = {};
    for (int corner = 0; corner < 8; ++corner) {
      const vec3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
      group.worldBounds.Add(transform->ToWorld(group.localCentre + side * group.localExtents));
    }
  }
  ShowRangeRenderers();
  ranges.clear();
  rangeDirty = worldBoundsReady = true;
}

void CityLodCluster::Evaluate(vec3 eye) {
  if (!worldBoundsReady) ReadWorldBounds();
  const bool farAllowed = FarRepresentationEnabled() && !std::isnan(detailDistance);
  for (CityLodFarGroup& group : groups) {
    const float sqrDistance = SquaredDistance(eye, group.worldBounds);
    const bool far =
        farAllowed && CityLodClusterMath::NextFarActive(group.active, sqrDistance, group.switchSqr, group.returnSqr);
    if (far != group.active) Switch(group, far);
    const bool shown = group.active && (!rangeActive || CityLodClusterMath::ProxyInRange(sqrDistance, bands));
    for (const auto& proxy : group.proxyRenderers)
      if (proxy && proxy->Enabled() != shown) proxy->SetEnabled(shown);
  }
  if (!rangeActive || (!rangeDirty && glm::distance(eye, rangePosition) < rangeMoveThreshold)) return;
  rangeDirty = false;
  rangePosition = eye;
  CullRangeRenderers(eye);
}

void CityLodCluster::Switch(CityLodFarGroup& group, bool far) {
  group.active = far;
  for (const auto& renderer : group.detailRenderers) CityQualitySuppression::Change(renderer.Get(), far);
}

void CityLodCluster::CullRangeRenderers(vec3 eye) {
  if (ranges.empty())
    for (const auto& renderer : rangeRenderers) {
      Range& range = ranges.emplace_back();
      if (!renderer) continue;
      range.centre = renderer->WorldBounds().Centre();
      range.radius = CityQualityCulling::BoundingRadius(renderer->WorldBounds());
      const bool isCritical = CityQualityGameplay::Classify(renderer.Get()) != CityGameplayRole::None;
      range.cullClass = CityQualityCulling::Classify(range.radius, isCritical);
    }
  for (size_t i = 0; i < ranges.size(); ++i) {
    Range& range = ranges[i];
    if (!rangeRenderers[i]) continue;
    const float distance = CityLodClusterMath::SphereDistance(eye, range.centre, range.radius);
    const bool hide = !CityLodClusterMath::InVisibilityRange(range.cullClass, distance, bands);
    if (hide != range.hidden) CityQualitySuppression::Change(rangeRenderers[i].Get(), hide);
    range.hidden = hide;
  }
}

void CityLodCluster::ShowRangeRenderers() {
  for (size_t i = 0; i < ranges.size(); ++i) {
    if (ranges[i].hidden) CityQualitySuppression::Release(rangeRenderers[i].Get());
    ranges[i].hidden = false;
  }
}

}  // namespace Qv::City
