#include "game/driving/gameplay/GarageLightingManager.h"

#include "engine/draw/View.h"
#include "game/driving/city/quality/CityQualityController.h"
#include "game/driving/gameplay/LevelManager.h"

REGISTER(GarageLightingManager)

void GarageLightingManager::OnCreate() {
  if (instance) return Destroy(object);
  instance = this;
  object->KeepAcrossScenes();
}

Environment GarageLightingManager::Current() { return View::environment; }
void GarageLightingManager::Restore(const std::optional<Environment>& cached) {
  if (cached) View::environment = *cached;
}

void GarageLightingManager::SetInGarage(bool inGarage) {
  isInGarage = inGarage;
  Qv::City::CityQualityController::SetWorldFogActive(!inGarage);
  Restore(inGarage ? cachedGarage : cachedLevel);
}

// The city has just set its own light. Its settings are cached first, since the garage's may replace them right away.
void GarageLightingManager::OnSceneLoaded(const std::string& sceneName) {
  if (sceneName != LevelManager::citySceneName) return;
  CacheLevelLighting();
  if (isInGarage) RestoreGarageLighting();
}
