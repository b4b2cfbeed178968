#pragma once
#include "game/shared/core/Singleton.h"

// Prepares the materials and shaders of a scene before it is shown, so that it doesn't stutter at first. The lists of
// materials are in settings/shader_collections.json.
class ShaderVariantPreloader : public Singleton<ShaderVariantPreloader> {
 public:
  static constexpr std::string_view CitySceneNamePrefix = "game_newroadnetwork", garageSceneName = "garageV2_lightBake";
  static constexpr std::string_view pieceOfCity = "city/square_4_11_2";  // any other mesh would do
  static constexpr double frameBudget = 0.008;                           // seconds per frame

  static constexpr bool IsCityScene(std::string_view sceneName) { return sceneName.starts_with(CitySceneNamePrefix); }
  static Routine WarmUpForLevel(std::string sceneName);  // while the loading screen is up
  static void WarmUp(const std::string& collection);     // immediately
  static void WarmUpAll();                               // for the process that only compiles shaders

  void OnCreate() override;
  MEMBERS(ShaderVariantPreloader, Component)

 private:
  Routine WarmupShaderVariantCollection();
};
