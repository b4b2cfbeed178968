#include "game/driving/city/quality/RiziRodLowTierPropCuller.h"

#include "game/driving/city/quality/CityQualityController.h"

namespace Qv::City {

REGISTER(RiziRodLowTierPropCuller)

void RiziRodLowTierPropCuller::ApplyBudget(const CityQualityBudget& budget) {
  Suppress(budget.tier == 0 || budget.reducedLook);
}

void RiziRodLowTierPropCuller::Suppress(bool hide) {
  if (std::exchange(_suppressed, hide) == hide) return;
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
  if (!std::exchange(_registered, true)) CityRendererOwnership::Register(this);
  CityQualityController::EffectiveChanged.Add(this, &RiziRodLowTierPropCuller::ApplyEffective);
  ApplyBudget(CityQualityController::Effective());
}

void RiziRodLowTierPropCuller::OnDisable() {
  CityQualityController::EffectiveChanged.Remove(this, &RiziRodLowTierPropCuller::ApplyEffective);
  ResetSuppression();
  if (std::exchange(_registered, false)) CityRendererOwnership::Unregister(this);
}

}  // namespace Qv::City
