#include "game/driving/city/quality/CityQualityBudget.h"

#include <iterator>

#include "game/driving/player/MobileQualityPolicy.h"

namespace Qv::City {

CityThermalLimit CityQualityThermal::ForLevel(CityThermalLevel level) {
  if (level == CityThermalLevel::Warning)
    return {.renderScaleFactor = 0.85f, .shadowDistanceScale = 0.7f, .reducedLook = true};
  if (level == CityThermalLevel::Throttling)
    return {.frameRateCap = 30, .renderScaleFactor = 0.7f, .shadowDistanceScale = 0.4f, .reducedLook = true};
  return {};
}

int CityQualityThermal::DisplayCompatibleCap(int cap, int displayRefreshRate) {
  if (cap < 1) return 0;
  if (displayRefreshRate < 1) return cap;
  int divisor = std::min(cap, displayRefreshRate);
  while (displayRefreshRate % divisor) --divisor;
  return divisor;
}

CityQualityBudget CityQualityBudget::ForTier(int tier, CityAppearanceVariant variant) {
  struct Tier {
    float range, shadowDistance, renderScale, lodBias, smallProps, environment;
  };
  // Shadows are drawn up to this shadowDistance times `streetScale`, or up to the distance in View.cpp if it is longer.
  constexpr Tier tiers[] = {{250, 25, 0.7f, 1, 60, 180}, {500, 45, 0.95f, 1.3f, 90, 320}, {750, 70, 1, 1.7f, 130, 480}};
  static_assert(std::size(tiers) == MobileQualityPolicy::highest + 1);
  tier = MobileQualityPolicy::ClampTier(tier);
  const Tier& t = tiers[tier];
  CityQualityBudget budget;
  budget.tier = tier;
  budget.variant = variant;
  budget.skylineRange = t.range;
  budget.shadowDistance = t.shadowDistance;
  budget.renderScale = t.renderScale;
  budget.lodBias = t.lodBias;
  if (variant == CityAppearanceVariant::Proposed) {
    budget.smallPropDistance = t.smallProps;
    budget.environmentDetailDistance = t.environment;
    budget.buildingRange = t.range;
    budget.fogStart = ProposedFogStartFraction * t.range;
    budget.fogEnd = t.range;
  } else {
    budget.smallPropDistance = budget.environmentDetailDistance = budget.buildingRange = ProductionHideDistance;
    budget.fogStart = ProductionFogStart;
    budget.fogEnd = ProductionFogEnd;
  }
  return budget;
}

CityQualityBudget CityQualityBudget::WithThermalLimit(const CityThermalLimit& limit) const {
  CityQualityBudget budget = *this;
  budget.shadowDistance *= limit.shadowDistanceScale;
  budget.renderScale *= limit.renderScaleFactor;
  budget.reducedLook |= limit.reducedLook;
  return budget;
}

}  // namespace Qv::City
