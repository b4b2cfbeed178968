#pragma once
#include "game/Game.h"
#include "game/driving/city/quality/CityLook.h"

namespace Qv::City {

// Applies a quality budget to the engine's settings for shadow distance, render scale and glow, and can restore the
// previous ones. The shadow distance is never shorter than the engine's own for the quality level, except on a hot
// device.
class CityQualityPipeline {
 public:
  void Apply(const CityQualityBudget& effective);
  void RestoreAll();

 private:
  std::optional<float> engineShadowDistance;
  int engineShadowLevel = -1;  // the quality level for which the engine set `engineShadowDistance`
};

// Combines the quality level, the temperature of the device and the selected look into one budget for everything in the
// city. Exists from before the first scene until the game exits.
class CityQualityController : public Component {
 public:
  static constexpr CityAppearanceVariant DefaultAppearance = CityAppearanceVariant::Proposed;
  static inline Event<> EffectiveChanged;  // after each refresh

  static const CityQualityBudget& Effective();
  static CityAppearanceVariant Appearance();
  static void SetAppearance(CityAppearanceVariant variant);
  static CityThermalLevel ThermalLevel();
  static void SetThermalLevel(CityThermalLevel level);
  static int FrameRateCap();                   // 0: no cap
  static void SetWorldFogActive(bool active);  // false in the garage, where all materials have their full version

  static void ResetStatics();
  static void Bootstrap();

  void OnCreate() override;
  void OnDestroy() override;
  MEMBERS(CityQualityController, Component)

 private:
  static void Resolve();  // only calculates the budget
  static void Refresh();  // also applies it, and raises EffectiveChanged
  CityQualityPipeline _pipeline;
  CityLook _look;
};

}  // namespace Qv::City
