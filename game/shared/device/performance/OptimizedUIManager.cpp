#include "game/shared/device/performance/OptimizedUIManager.h"

#include "engine/draw/Sprites.h"
#include "engine/interface/CanvasParticles.h"

namespace Qv::Utils::Performance {

REGISTER(OptimizedUIManager)

namespace {

constexpr float shortFrame = 0.016f;  // seconds; after one there is time for a second switch
constexpr int switchesPerFrame = 2;
constexpr size_t operationsAtOnce = 3;  // of a longer list each has a frame of its own

template <class Particles>
bool Restart(SceneObject& effect) {
  const std::vector<Particles*> all = effect.AllInChildren<Particles>();
  for (Particles* particles : all) {
    particles->SetEnabled(false);  // forgets those that still fly
    particles->SetEnabled(true);
  }
  return !all.empty();
}

}  // namespace

OptimizedUIManager* OptimizedUIManager::Instance() {
  if (!instance) instance = Find<OptimizedUIManager>();
  if (!instance) (new SceneObject("OptimizedUIManager"))->Add<OptimizedUIManager>();
  return instance.Get();
}

void OptimizedUIManager::OnCreate() {
  if (instance && instance != this) return Destroy(object);
  instance = this;
  object->KeepAcrossScenes();
}

// One object
void OptimizedUIManager::OptimizedSetActive(SceneObject* target, bool active, float delay) {
  if (!target) return;
  if (const auto waiting = pendingActivations.find(target->Id()); waiting != pendingActivations.end()) {
    waiting->second.Stop();
    pendingActivations.erase(waiting);
  }
  if (delay > 0)
    pendingActivations[target->Id()] = Run(SwitchLater(target, target->Id(), active, delay));
  else
    QueueOperation([this, target = Ref<SceneObject>(target), active] { SafeSetActive(target.Get(), active); });
}

Routine OptimizedUIManager::SwitchLater(Ref<SceneObject> target, uint64_t id, bool active, float delay) {
  co_await Seconds(delay);
  pendingActivations.erase(id);
  SafeSetActive(target.Get(), active);
}

void OptimizedUIManager::SafeSetActive(SceneObject* target, bool active) {
  if (target && target->ActiveSelf() != active) target->SetActive(active);
}

// The queue
void OptimizedUIManager::QueueOperation(std::function<void()> operation) {
  uiOperationQueue.push_back(std::move(operation));
  if (!isProcessingQueue) Run(WorkOff());
}

void OptimizedUIManager::RunNextOperation() {
  const std::function<void()> next = std::move(uiOperationQueue.front());
  uiOperationQueue.pop_front();
  if (next) Guard("[OptimizedUI] queued operation", next);
}

Routine OptimizedUIManager::WorkOff() {
  const Finally done([this] { isProcessingQueue = false; });
  isProcessingQueue = true;
  while (!uiOperationQueue.empty()) {
    const bool timeForTwo = Time::unscaledDelta < shortFrame;
    RunNextOperation();
    if (timeForTwo && !uiOperationQueue.empty()) RunNextOperation();
    if (!uiOperationQueue.empty()) co_await NextFrame();
  }
}

// Many at a time
void OptimizedUIManager::BatchUIOperations(std::vector<std::function<void()>> operations) {
  Run(RunOperations(std::move(operations)));
}

Routine OptimizedUIManager::RunOperations(std::vector<std::function<void()>> operations) {
  const bool spread = operations.size() > operationsAtOnce;
  for (const auto& operation : operations) {
    if (!operation) continue;
    Guard("[OptimizedUI] batched operation", operation);
    if (spread) co_await NextFrame();
  }
}

void OptimizedUIManager::BatchSetActive(bool active, const std::vector<SceneObject*>& objects) {
  Run(SwitchAll(active, {objects.begin(), objects.end()}));
}

Routine OptimizedUIManager::SwitchAll(bool active, std::vector<Ref<SceneObject>> objects) {
  int switched = 0;  // in this frame
  for (const auto& target : objects) {
    if (!target || target->ActiveSelf() == active) continue;
    target->SetActive(active);
    if (++switched < switchesPerFrame) continue;
    switched = 0;
    co_await NextFrame();
  }
}

void OptimizedUIManager::ResetParticleEffect(SceneObject* effect) {
  if (!effect) return;
  const bool inWorld = Restart<ParticleSystem>(*effect), onCanvas = Restart<CanvasParticles>(*effect);
  if (inWorld || onCanvas) return;
  effect->SetActive(false);
  effect->SetActive(true);
}

}  // namespace Qv::Utils::Performance
