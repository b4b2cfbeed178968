#pragma once
#include "engine/draw/Environment.h"
#include "game/Game.h"

// The garage and the city may be loaded at the same time, but there is only one environment light. Keeps the settings
// of both, and restores those that are needed.
class GarageLightingManager : public Component {
 public:
  static GarageLightingManager* Instance() { return instance.Get(); }

  void CacheGarageLighting() { cachedGarage = Current(); }
  void CacheLevelLighting() { cachedLevel = Current(); }
  void RestoreGarageLighting() const { Restore(cachedGarage); }
  void RestoreLevelLighting() const { Restore(cachedLevel); }
  void SetInGarage(bool inGarage);
  void OnSceneLoaded(const std::string& sceneName);

  void OnCreate() override;
  MEMBERS(GarageLightingManager, Component)

 private:
  static Environment Current();
  static void Restore(const std::optional<Environment>& cached);
  static inline Ref<GarageLightingManager> instance;
  std::optional<Environment> cachedGarage, cachedLevel;
  bool isInGarage = false;
};
