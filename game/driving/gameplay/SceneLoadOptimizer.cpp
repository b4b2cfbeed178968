#include "game/driving/gameplay/SceneLoadOptimizer.h"

#include "engine/base/Format.h"
#include "engine/physics/Collider.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/shared/device/performance/DeferredDeactivationManager.h"

REGISTER(SceneLoadOptimizer)

namespace {

constexpr const char* cityRoot = "InGameObjects";  // the name that tools/city/main.cpp gives it
constexpr float startTimeout = 5;  // seconds of game time; never reached, since a frame adds 0.1 at most
constexpr float totalTimeout = 3;  // seconds for all parts together
constexpr int partsPerFrame = 3;

// Free roaming activates its own objects. None of them is in the city at present, so no part has such a name.
bool BelongsToFreeRoam(const SceneObject& part) { return ContainsAny(LowerCase(part.name), {"freeroam"}); }

// Parts that are only obstacles: houses, ground, street furniture. Deactivating them would save nothing, since the
// garage is far away, but it would cost whole frames to remove thousands of colliders and to add them again.
bool IsStaticScenery(const SceneObject& part) {
  const auto isSolid = [](const SceneObject* thing) {
    return thing->Children().empty() && std::ranges::all_of(thing->Components(), [](const auto& component) {
             return As<Transform>(component.get()) || As<Collider>(component.get());
           });
  };
  return !part.Children().empty() && std::ranges::all_of(part.Children(), isSolid);
}

bool InGarage() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  return !game || game->gameState == GameState::IN_GARAGE;
}

// Finds the city even while it is inactive.
SceneObject* City() {
  for (const auto& scene : Scene::All())
    for (SceneObject* root : scene->Roots())
      if (root->name == cityRoot) return root;
  return FindByName(cityRoot);
}

}  // namespace

SceneLoadOptimizer* SceneLoadOptimizer::Instance() {
  if (!_instance) (new SceneObject("SceneLoadOptimizer"))->Add<SceneLoadOptimizer>();
  return _instance.Get();
}

void SceneLoadOptimizer::OnCreate() {
  if (_instance) return Destroy(object);
  _instance = this;
  object->KeepAcrossScenes();
  Tandrel::EventManager::Instance()->AddListener(this);
}

// When a level is reported as loaded, the whole city has to be active.
void SceneLoadOptimizer::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType != Tandrel::EventType::LevelLoaded) return;
  _activeCoroutine.Stop();
  for (const Ref<SceneObject>& part : std::exchange(deactivatedParts, {})) Reactivate(part.Get());
}

void SceneLoadOptimizer::OptimizeInGameObjectsForGarageLoad() {
  _activeCoroutine.Stop();
  _activeCoroutine = Run(DeferInGameObjectsDeactivation());
}

Routine SceneLoadOptimizer::DeferInGameObjectsDeactivation() {
  const double began = Time::now;
  co_await NextFrame();
  if (Time::now - began > double(startTimeout)) {
    LogWarning("InGameObjects deactivation timed out.");
    co_return;
  }
  if (!InGarage()) co_return;  // the player has already left
  const SceneObject* city = City();
  if (!city) {
    Log("InGameObjects not found - skipping deferred deactivation.");
    co_return;
  }
  std::vector<SceneObject*> activeParts = city->Children();
  std::erase_if(activeParts, [](const SceneObject* part) { return !part->Active() || IsStaticScenery(*part); });
  deactivatedParts.insert(deactivatedParts.end(), activeParts.begin(), activeParts.end());
  if (auto* queue = DeferredDeactivationManager::IfAvailable()) {
    queue->DeferredDeactivate(activeParts);
    co_return;
  }
  LogWarning("DeferredDeactivationManager not available. Using gradual deactivation fallback.");
  co_await GradualDeactivation(deactivatedParts);
}

Routine SceneLoadOptimizer::GradualDeactivation(std::vector<Ref<SceneObject>> objects) {
  const double began = Time::now;
  int deactivatedCount = 0;
  for (const Ref<SceneObject>& part : objects) {
    if (Time::now - began > double(totalTimeout)) {
      LogWarning("GradualDeactivation timed out.");
      co_return;
    }
    if (!part || !part->Active()) continue;
    part->SetActive(false);
    if (++deactivatedCount % partsPerFrame == 0) co_await NextFrame();
  }
}

void SceneLoadOptimizer::FallbackImmediateDeactivation() {
  const SceneObject* city = City();
  if (!city) return;
  Log("Performing immediate deactivation fallback for InGameObjects children.");
  const std::vector<SceneObject*> parts = city->Children();
  for (SceneObject* part : parts) {
    if (!part->Active()) continue;
    deactivatedParts.push_back(part);  // otherwise it would never be reactivated
    part->SetActive(false);
  }
}

void SceneLoadOptimizer::Reactivate(SceneObject* part) {
  if (auto* queue = DeferredDeactivationManager::IfAvailable()) queue->Keep(part);
  if (part && !part->Active()) part->SetActive(true);
}

bool SceneLoadOptimizer::IsCityInactive() {
  const SceneObject* city = City();
  return city && (!city->Active() || (_instance && !_instance->deactivatedParts.empty()));
}

// Activating everything at once would take as long as several frames. So the parts are deactivated first, which costs
// nothing while the whole city is inactive.
Routine SceneLoadOptimizer::ReactivateCity() {
  _activeCoroutine.Stop();
  SceneObject* city = City();
  if (!city) co_return;
  std::vector<Ref<SceneObject>> inactiveParts = std::exchange(deactivatedParts, {});
  if (!city->Active())
    for (SceneObject* part : city->Children())
      if (part->ActiveSelf()) {
        part->SetActive(false);
        inactiveParts.push_back(part);
      }
  city->SetActive(true);
  for (const Ref<SceneObject>& part : inactiveParts) {
    Reactivate(part.Get());
    co_await NextFrame();
  }
}

// Parts that were inactive before the garage opened stay inactive.
void SceneLoadOptimizer::ReactivateInGameObjectsForTutorial() {
  _activeCoroutine.Stop();
  SceneObject* city = City();
  if (!city) return;
  city->SetActive(true);
  const auto isNeeded = [](const Ref<SceneObject>& part) { return !part || !BelongsToFreeRoam(*part); };
  for (const Ref<SceneObject>& part : deactivatedParts)
    if (isNeeded(part)) Reactivate(part.Get());
  std::erase_if(deactivatedParts, isNeeded);
}
