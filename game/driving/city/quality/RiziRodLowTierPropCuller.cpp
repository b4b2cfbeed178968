#include "game/driving/city/quality/RiziRodLowTierPropCuller.h"

#include "game/driving/city/quality/CityQualityController.h"

namespace Qv::City {

REGISTER(RiziRodLowTierPropCuller)

void RiziRodLowTierPropCuller::ApplyBudget(const CityQualityBudget& budget) {
  Suppress(budget.tier == 0 || budget.reducedLook);
}

void RiziRodLowTierPropCuller::Suppress(bool hide) {
  if (hide == _suppressed) return;
  _suppressed = hide;
  for (const auto& renderer : lowTierDroppedRenderers) CityQualitySuppression::Change(renderer.Get(), hide);
}

void RiziRodLowTierPropCuller::ApplyEffective() {
  if (Active()) ApplyBudget(CityQualityController::Effective());
}

void RiziRodLowTierPropCuller::SetRenderers(std::vector<Ref<MeshRenderer>> renderers) {
  OnDisable();
  lowTierDroppedRenderers = std::move(renderers);
  if (Active()) OnEnable();
}

void RiziRodLowTierPropCuller::OnEnable() {
  if (!_registered) CityRendererOwnership::Register(this);
  _registered = true;
  CityQualityController::EffectiveChanged.Add(this, &RiziRodLowTierPropCuller::ApplyEffective);
  ApplyBudget(CityQualityController::Effective());
}

void RiziRodLowTierPropCuller::OnDisable() {
  CityQualityController::EffectiveChanged.Remove(this, &RiziRodLowTierPropCuller::ApplyEffective);
  ResetSuppression();
  if (_registered) CityRendererOwnership::Unregister(this);
  _registered = false;
}

}  // namespace Qv::City
