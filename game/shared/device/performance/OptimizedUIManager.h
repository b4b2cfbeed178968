#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"

namespace Qv::Utils::Performance {

// Activates and deactivates parts of the UI over several frames. Not used so far: screens do that directly.
class OptimizedUIManager : public Component {
 public:
  static OptimizedUIManager* Instance();

  // Queued if `delay` is 0. A new call for the same object cancels a delayed one.
  void OptimizedSetActive(SceneObject* object, bool active, float delay = 0);
  void SafeSetActive(SceneObject* object, bool active);  // immediately; ignores null

  void BatchUIOperations(std::vector<std::function<void()>> operations);  // up to 3 at once, longer lists one per frame
  void BatchSetActive(bool active, const std::vector<SceneObject*>& objects);  // a few per frame
  static void ResetParticleEffect(SceneObject* effect);                        // plays it from the start

  void OnCreate() override;
  MEMBERS(OptimizedUIManager, Component)

 private:
  Routine SetActiveLater(Ref<SceneObject> target, uint64_t id, bool active, float delay);
  void QueueOperation(std::function<void()> operation);
  void RunNextOperation();
  Routine ProcessQueue();
  Routine RunOperations(std::vector<std::function<void()>> operations);
  Routine SetAllActive(bool active, std::vector<Ref<SceneObject>> objects);

  static inline Ref<OptimizedUIManager> instance;
  std::map<uint64_t, RoutineHandle> pendingActivations;  // by object id
  std::deque<std::function<void()>> uiOperationQueue;
  bool isProcessingQueue = false;
};

}  // namespace Qv::Utils::Performance

using Qv::Utils::Performance::OptimizedUIManager;
