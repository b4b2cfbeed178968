#include "game/driving/gameplay/SceneLoadOptimizer.h"

#include "engine/base/Format.h"
#include "engine/physics/Collider.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/shared/device/performance/DeferredDeactivationManager.h"

REGISTER(SceneLoadOptimizer)

namespace {

constexpr const char* cityRoot = "InGameObjects";  // as tools/city/main.cpp names it
constexpr float patienceBefore = 5;                // seconds for the next frame to come
constexpr float patienceForAll = 3;                // seconds for all parts together
constexpr int gradualPerFrame = 3;                 // parts

// Free roam wakes its own things. They lie elsewhere today: no part of the city is called so.
bool BelongsToFreeRoam(const SceneObject& part) { return HasAny(LowerCase(part.name), {"freeroam"}); }

// Parts that only stand in the way: houses, ground, furniture. Asleep they would save nothing, the garage is far away,
// and to take thousands of colliders out of the physics world and back costs whole frames.
bool OnlyStandsThere(const SceneObject& part) {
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

// Also found while it is switched off as a whole.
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

// When a level is reported as loaded, the whole city has to be awake.
void SceneLoadOptimizer::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType != Tandrel::EventType::LevelLoaded) return;
  _activeCoroutine.Stop();
  for (const Ref<SceneObject>& part : std::exchange(parked, {})) Wake(part.Get());
}

void SceneLoadOptimizer::OptimizeInGameObjectsForGarageLoad() {
  _activeCoroutine.Stop();
  _activeCoroutine = Run(DeferInGameObjectsDeactivation());
}

Routine SceneLoadOptimizer::DeferInGameObjectsDeactivation() {
  const double began = Time::now;
  co_await NextFrame();
  if (Time::now - began > double(patienceBefore)) {
    LogWarning("InGameObjects deactivation timed out.");
    co_return;
  }
  if (!InGarage()) co_return;  // the player has already left
  const SceneObject* city = City();
  if (!city) {
    Log("InGameObjects not found - skipping deferred deactivation.");
    co_return;
  }
  std::vector<SceneObject*> awake = city->Children();
  std::erase_if(awake, [](const SceneObject* part) { return !part->Active() || OnlyStandsThere(*part); });
  parked.insert(parked.end(), awake.begin(), awake.end());
  if (auto* queue = DeferredDeactivationManager::IfAvailable()) {
    queue->DeferredDeactivate(awake);
    co_return;
  }
  LogWarning("DeferredDeactivationManager not available. Using gradual deactivation fallback.");
  co_await GradualDeactivation(parked);
}

Routine SceneLoadOptimizer::GradualDeactivation(std::vector<Ref<SceneObject>> objects) {
  const double began = Time::now;
  int switched = 0;
  for (const Ref<SceneObject>& part : objects) {
    if (Time::now - began > double(patienceForAll)) {
      LogWarning("GradualDeactivation timed out.");
      co_return;
    }
    if (!part || !part->Active()) continue;
    part->SetActive(false);
    if (++switched % gradualPerFrame == 0) co_await NextFrame();
  }
}

void SceneLoadOptimizer::FallbackImmediateDeactivation() {
  const SceneObject* city = City();
  if (!city) return;
  Log("Performing immediate deactivation fallback for InGameObjects children.");
  const std::vector<SceneObject*> parts = city->Children();
  for (SceneObject* part : parts) {
    if (!part->Active()) continue;
    parked.push_back(part);  // or it would never wake
    part->SetActive(false);
  }
}

void SceneLoadOptimizer::Wake(SceneObject* part) {
  if (auto* queue = DeferredDeactivationManager::IfAvailable()) queue->Keep(part);
  if (part && !part->Active()) part->SetActive(true);
}

bool SceneLoadOptimizer::CitySleeps() {
  const SceneObject* city = City();
  return city && (!city->Active() || (_instance && !_instance->parked.empty()));
}

// Waking everything at once would take as long as several frames. So the parts are switched off first, which costs
// nothing while the whole city is off.
Routine SceneLoadOptimizer::WakeCity() {
  _activeCoroutine.Stop();
  SceneObject* city = City();
  if (!city) co_return;
  std::vector<Ref<SceneObject>> asleep = std::exchange(parked, {});
  if (!city->Active())
    for (SceneObject* part : city->Children())
      if (part->ActiveSelf()) {
        part->SetActive(false);
        asleep.push_back(part);
      }
  city->SetActive(true);
  for (const Ref<SceneObject>& part : asleep) {
    Wake(part.Get());
    co_await NextFrame();
  }
}

// What was off before the garage opened stays off.
void SceneLoadOptimizer::ReactivateInGameObjectsForTutorial() {
  _activeCoroutine.Stop();
  SceneObject* city = City();
  if (!city) return;
  city->SetActive(true);
  std::erase_if(parked, [](const Ref<SceneObject>& part) {
    if (part && BelongsToFreeRoam(*part)) return false;
    Wake(part.Get());
    return true;
  });
}
