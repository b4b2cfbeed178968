#pragma once
#include "game/driving/city/quality/CityCulling.h"

namespace Qv::City {

// Hides a selection of props at the lowest quality level, and while the device is hot.
class RiziRodLowTierPropCuller : public Component, public ICityRendererOwner {
 public:
  std::vector<Ref<MeshRenderer>> lowTierDroppedRenderers;
  void SetRenderers(std::vector<Ref<MeshRenderer>> renderers);
  void ApplyBudget(const CityQualityBudget& budget);
  void ResetSuppression() { Suppress(false); }
  const std::vector<Ref<MeshRenderer>>& ManagedRenderers() override { return lowTierDroppedRenderers; }

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(RiziRodLowTierPropCuller, Component, lowTierDroppedRenderers)

 private:
  void ApplyEffective();
  void Suppress(bool hide);
  bool _suppressed = false, _registered = false;
};

}  // namespace Qv::City
