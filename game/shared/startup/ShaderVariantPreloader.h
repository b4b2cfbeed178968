#pragma once
#include "game/shared/core/Singleton.h"

// Prepares what the graphics side needs for a scene before it is seen, so that the first look does not stutter. The
// lists of materials are content (settings/shader_collections.json).
class ShaderVariantPreloader : public Singleton<ShaderVariantPreloader> {
 public:
  static constexpr std::string_view CitySceneNamePrefix = "game_newroadnetwork", garageSceneName = "garageV2_lightBake";
  static constexpr std::string_view pieceOfCity = "city/square_4_11_2";  // a mesh; any other one would do, too
  static constexpr double frameBudget = 0.008;                           // seconds of each frame

  static constexpr bool IsCityScene(std::string_view sceneName) { return sceneName.starts_with(CitySceneNamePrefix); }
  static Routine WarmUpForLevel(std::string sceneName);  // while the loading screen is up
  static void WarmUp(const std::string& collection);     // at once
  static void WarmUpAll();                               // for a program that does nothing else

  void OnCreate() override;
  MEMBERS(ShaderVariantPreloader, Component)

 private:
  Routine WarmupShaderVariantCollection();
};
