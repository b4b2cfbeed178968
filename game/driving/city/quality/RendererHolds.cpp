#include "game/driving/city/quality/RendererHolds.h"

namespace Qv::City {
namespace {

struct Hold {
  int count = 0;
  bool wasForcedOffBefore = false;
};
std::unordered_map<Ref<MeshRenderer>, Hold> rendererHolds;
std::unordered_map<Ref<MeshRenderer>, int> ownerCounts;

const AtStartup resetHolds(StartupPhase::Earliest, [] {
  CityQualitySuppression::Reset();
  CityRendererOwnership::Reset();
});

}  // namespace

void CityQualitySuppression::Reset() { rendererHolds.clear(); }

void CityQualitySuppression::Acquire(MeshRenderer* renderer) {
  if (!renderer) return;
  Hold& hold = rendererHolds[renderer];
  ++hold.count;
  if (hold.count > 1) return;
  hold.wasForcedOffBefore = renderer->hidden;
  renderer->hidden = true;
}

void CityQualitySuppression::Release(MeshRenderer* renderer) {
  const auto held = renderer ? rendererHolds.find(renderer) : rendererHolds.end();
  if (held == rendererHolds.end()) return;
  const int remaining = --held->second.count;
  if (remaining > 0) return;
  if (!held->second.wasForcedOffBefore) renderer->hidden = false;
  rendererHolds.erase(held);
}

bool ICityRendererOwner::OwnsRenderer(const MeshRenderer* renderer) {
  return renderer && std::ranges::any_of(ManagedRenderers(), [&](const auto& managed) { return managed == renderer; });
}

void CityRendererOwnership::Reset() {
  ownerCounts.clear();
  Changed.Clear();
}

void CityRendererOwnership::Register(ICityRendererOwner* owner) {
  if (!owner) return;
  for (const auto& renderer : owner->ManagedRenderers())
    if (renderer) ++ownerCounts[renderer];
  Changed.Raise();
}

void CityRendererOwnership::Unregister(ICityRendererOwner* owner) {
  if (!owner) return;
  for (const auto& renderer : owner->ManagedRenderers()) {
    const auto owned = ownerCounts.find(renderer);
    if (!renderer || owned == ownerCounts.end()) continue;
    const int remaining = --owned->second;
    if (remaining < 1) ownerCounts.erase(owned);
  }
  Changed.Raise();
}

bool CityRendererOwnership::IsOwned(const MeshRenderer* renderer) {
  return renderer && ownerCounts.contains(const_cast<MeshRenderer*>(renderer));
}

}  // namespace Qv::City
