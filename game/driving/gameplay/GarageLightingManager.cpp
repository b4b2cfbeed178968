#include "game/driving/gameplay/GarageLightingManager.h"

#include "engine/draw/View.h"
#include "game/driving/city/quality/CityQualityController.h"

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
  if (!cachedLevel && deferred) CacheLevelLighting();  // the city has just come, in its own light
  deferred.Stop();
  isInGarage = inGarage;
  Qv::City::CityQualityController::SetWorldFogActive(!inGarage);
  Restore(inGarage ? cachedGarage : cachedLevel);
}

// The city's own light is read once it has taken effect.
void GarageLightingManager::OnSceneLoaded(const std::string& sceneName) {
  if (sceneName != "game_newroadnetwork") return;
  deferred.Stop();
  if (cachedLevel && !(isInGarage && cachedGarage)) return;
  deferred = Run([this]() -> Routine {
    co_await EndOfFrame();
    if (!cachedLevel) {
      co_await Seconds(0.1f);
      CacheLevelLighting();
      if (!isInGarage || !cachedGarage) co_return;
      co_await EndOfFrame();
    }
    RestoreGarageLighting();
  });
}
