#pragma once
#include "game/Game.h"
#include "game/driving/city/quality/CityLook.h"

namespace Qv::City {

// Writes a budget to the engine, and puts back what was there. Levels 0 and 1 keep at least the shadows that the engine
// gives them.
class CityQualityPipeline {
 public:
  void Apply(const CityQualityBudget& effective);
  void RestoreAll();

 private:
  std::optional<float> authoredShadows;
  int authoredFor = -1;  // the quality level that they belong to
};

// Turns the quality level, the heat of the device and the chosen look into one budget that everything in the city
// reads. It lives from before the first scene to the end.
class CityQualityController : public Component {
 public:
  static constexpr CityAppearanceVariant DefaultAppearance = CityAppearanceVariant::Proposed;
  static inline Event<> EffectiveChanged;  // after each refresh

  static const CityQualityBudget& Effective();
  static CityAppearanceVariant Appearance();
  static void SetAppearance(CityAppearanceVariant variant);
  static CityThermalLevel ThermalLevel();
  static void SetThermalLevel(CityThermalLevel level);
  static int FrameRateCap();  // 0: none
  // Off while a light other than the city's own is in use.
  static void SetWorldFogActive(bool active);

  static void ResetStatics();
  static void Bootstrap();

  void OnCreate() override;
  void OnDestroy() override;
  MEMBERS(CityQualityController, Component)

 private:
  static void Resolve();
  static void Refresh();
  CityQualityPipeline _pipeline;
  CityLook _look;
};

}  // namespace Qv::City
