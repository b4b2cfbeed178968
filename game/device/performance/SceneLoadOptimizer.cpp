#include "game/device/performance/SceneLoadOptimizer.h"

#include "game/device/performance/DeferredDeactivationManager.h"

REGISTER(SceneLoadOptimizer)

namespace {

constexpr const char* cityRoot = "InGameObjects";
constexpr float patienceBefore = 5, patienceForAll = 3;  // seconds
constexpr int gradualPerFrame = 3;

// Free roam wakes its own things.
bool BelongsToFreeRoam(const SceneObject& part) {
  std::string name = part.name;
  std::transform(name.begin(), name.end(), name.begin(), [](char c) { return char(std::tolower(c)); });
  return name.find("freeroam") != std::string::npos;
}

// Also while it sleeps as a whole.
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
  const SceneObject* city = City();
  asleep = city != nullptr;
  if (!city) {
    Log("InGameObjects not found - skipping deferred deactivation.");
    co_return;
  }
  if (auto* queue = DeferredDeactivationManager::IfAvailable()) {
    queue->DeferredDeactivate(city->Children());
    co_return;
  }
  LogWarning("DeferredDeactivationManager not available. Using gradual deactivation fallback.");
  co_await GradualDeactivation({city->Children().begin(), city->Children().end()});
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
  for (SceneObject* part : parts)
    if (part->Active()) part->SetActive(false);
}

void SceneLoadOptimizer::Wake(SceneObject* part) {
  if (BelongsToFreeRoam(*part)) return;
  if (auto* queue = DeferredDeactivationManager::IfAvailable()) queue->Keep(part);
  if (!part->Active()) part->SetActive(true);
}

Routine SceneLoadOptimizer::WakeCity() {
  _activeCoroutine.Stop();
  asleep = false;
  const SceneObject* city = City();
  if (!city) co_return;
  const std::vector<Ref<SceneObject>> parts(city->Children().begin(), city->Children().end());
  for (const Ref<SceneObject>& part : parts) {
    if (!part) continue;
    const bool slept = !part->Active();
    Wake(part.Get());
    if (slept) co_await NextFrame();
  }
}

void SceneLoadOptimizer::ReactivateInGameObjectsForTutorial() {
  _activeCoroutine.Stop();
  asleep = false;
  SceneObject* city = City();
  if (!city) return;
  if (!city->Active()) city->SetActive(true);
  const std::vector<SceneObject*> parts = city->Children();
  for (SceneObject* part : parts) Wake(part);
}
