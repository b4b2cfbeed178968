#pragma once
#include <algorithm>

// How much of the city is drawn, depending on the quality level and the temperature of the device. Distances in metres.
namespace Qv::City {

// Proposed is the default: the quality level sets the distances at which objects are hidden. With Production, all
// objects are hidden at the same distance, at every level.
enum class CityAppearanceVariant { Production, Proposed };
enum class CityThermalLevel { None, Warning, Throttling };

// What is reduced while the device is hot.
struct CityThermalLimit {
  int frameRateCap = 0;  // frames per second; 0: no cap
  float renderScaleFactor = 1, shadowDistanceScale = 1;
  bool reducedLook = false;
};

struct CityQualityThermal {
  static CityThermalLimit ForLevel(CityThermalLevel level);
  // Returns the highest divisor of the refresh rate up to `cap`.
  static int DisplayCompatibleCap(int cap, int displayRefreshRate);
};

struct CityQualityBudget {
  static constexpr float ProductionHideDistance = 500, ProductionFogStart = 250, ProductionFogEnd = 950,
                         ProposedFogStartFraction = 0.6f;
  int tier = 0;
  CityAppearanceVariant variant = CityAppearanceVariant::Production;
  // Small objects are hidden beyond the first distance, medium ones beyond the second, and all beyond the third.
  float smallPropDistance = 0, environmentDetailDistance = 0, buildingRange = 0;
  float skylineRange = 0, fogStart = 0, fogEnd = 0, shadowDistance = 0;
  float renderScale = 0, lodBias = 0;
  bool reducedLook = false;

  float CameraFarClip() const { return skylineRange; }
  float EnvironmentDetailDistance() const { return environmentDetailDistance; }
  float FogStart() const { return fogStart; }
  float FogEnd() const { return fogEnd; }

  static CityQualityBudget ForTier(int tier, CityAppearanceVariant variant);
  CityQualityBudget WithThermalLimit(const CityThermalLimit& limit) const;
};

// The distances above were chosen for a city with smaller streets, so they are multiplied by this before use.
constexpr float streetScale = 192 / 70.f;

// Which parts of the city's look a budget allows.
struct CityLookPolicy {
  static bool Active(const CityQualityBudget& budget) { return budget.variant == CityAppearanceVariant::Proposed; }
  static bool Surfaces(const CityQualityBudget& budget) {
    return Active(budget) && !budget.reducedLook && budget.tier >= 1;
  }
  static bool Bloom(const CityQualityBudget& budget) { return Surfaces(budget) && budget.tier == 2; }
  static bool Hdr(const CityQualityBudget& budget) { return Bloom(budget); }
};

}  // namespace Qv::City
