#include "game/shared/device/performance/OptimizedUIManager.h"

#include "engine/draw/Sprites.h"
#include "engine/interface/CanvasParticles.h"

namespace Qv::Utils::Performance {

REGISTER(OptimizedUIManager)

namespace {

constexpr float shortFrame = 0.016f;  // seconds; such a short frame has time for two operations
constexpr int activationsPerFrame = 2;
constexpr size_t operationsAtOnce = 3;

// Returns whether the effect has such particles.
template <class Particles>
bool Restart(SceneObject& effect) {
  const std::vector<Particles*> systems = effect.AllInChildren<Particles>();
  for (Particles* particles : systems) {
    particles->SetEnabled(false);  // removes all living particles
    particles->SetEnabled(true);
  }
  return !systems.empty();
}

}  // namespace

OptimizedUIManager* OptimizedUIManager::Instance() {
  if (!instance) instance = Find<OptimizedUIManager>();
  if (!instance) (new SceneObject("OptimizedUIManager"))->Add<OptimizedUIManager>();  // OnCreate sets `instance`
  return instance.Get();
}

void OptimizedUIManager::OnCreate() {
  if (instance && instance != this) return Destroy(object);
  instance = this;
  object->KeepAcrossScenes();
}

void OptimizedUIManager::OptimizedSetActive(SceneObject* target, bool active, float delay) {
  if (!target) return;
  if (const auto waiting = pendingActivations.find(target->Id()); waiting != pendingActivations.end()) {
    waiting->second.Stop();
    pendingActivations.erase(waiting);
  }
  if (delay > 0)
    pendingActivations[target->Id()] = Run(SetActiveLater(target, target->Id(), active, delay));
  else
    QueueOperation([this, target = Ref<SceneObject>(target), active] { SafeSetActive(target.Get(), active); });
}

Routine OptimizedUIManager::SetActiveLater(Ref<SceneObject> target, uint64_t id, bool active, float delay) {
  co_await Seconds(delay);
  pendingActivations.erase(id);
  SafeSetActive(target.Get(), active);
}

void OptimizedUIManager::SafeSetActive(SceneObject* target, bool active) {
  if (target && target->ActiveSelf() != active) target->SetActive(active);
}

void OptimizedUIManager::QueueOperation(std::function<void()> operation) {
  uiOperationQueue.push_back(std::move(operation));
  if (!isProcessingQueue) Run(ProcessQueue());
}

void OptimizedUIManager::RunNextOperation() {
  const std::function<void()> next = std::move(uiOperationQueue.front());
  uiOperationQueue.pop_front();
  if (next) Guard("[OptimizedUI] queued operation", next);
}

Routine OptimizedUIManager::ProcessQueue() {
  const Finally done([this] { isProcessingQueue = false; });
  isProcessingQueue = true;
  while (!uiOperationQueue.empty()) {
    const bool timeForTwo = Time::unscaledDelta < shortFrame;
    RunNextOperation();
    if (timeForTwo && !uiOperationQueue.empty()) RunNextOperation();
    if (!uiOperationQueue.empty()) co_await NextFrame();
  }
}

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
  Run(SetAllActive(active, {objects.begin(), objects.end()}));
}

Routine OptimizedUIManager::SetAllActive(bool active, std::vector<Ref<SceneObject>> objects) {
  int changed = 0;
  for (const auto& target : objects) {
    if (!target || target->ActiveSelf() == active) continue;
    target->SetActive(active);
    ++changed;
    if (changed % activationsPerFrame == 0) co_await NextFrame();
  }
}

void OptimizedUIManager::ResetParticleEffect(SceneObject* effect) {
  if (!effect) return;
  const bool inWorld = Restart<ParticleSystem>(*effect), onCanvas = Restart<CanvasParticles>(*effect);
  if (inWorld || onCanvas) return;
  effect->SetActive(false);  // restarts other kinds of effects
  effect->SetActive(true);
}

}  // namespace Qv::Utils::Performance
