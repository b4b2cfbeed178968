#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"

namespace Qv::Utils::Performance {

// Not used so far: screens switch their parts directly.
// Switches parts of the interface on and off without piling them into one frame.
class OptimizedUIManager : public Component {
 public:
  static OptimizedUIManager* Instance();

  // At once, as long as nothing else waits. With a delay, in seconds, the last request for an object counts.
  void OptimizedSetActive(SceneObject* object, bool active, float delay = 0);
  void SafeSetActive(SceneObject* object, bool active);

  void BatchUIOperations(std::vector<std::function<void()>> operations);       // a few at once, many one a frame
  void BatchSetActive(bool active, const std::vector<SceneObject*>& objects);  // some a frame
  static void ResetParticleEffect(SceneObject* effect);                        // plays it from its beginning

  void OnCreate() override;
  MEMBERS(OptimizedUIManager, Component)

 private:
  Routine SwitchLater(Ref<SceneObject> target, uint64_t id, bool active, float delay);
  void QueueOperation(std::function<void()> operation);
  void RunNextOperation();
  Routine WorkOff();
  Routine RunOperations(std::vector<std::function<void()>> operations);
  Routine SwitchAll(bool active, std::vector<Ref<SceneObject>> objects);

  static inline Ref<OptimizedUIManager> instance;
  std::map<uint64_t, RoutineHandle> pendingActivations;  // by object
  std::deque<std::function<void()>> uiOperationQueue;
  bool isProcessingQueue = false;
};

}  // namespace Qv::Utils::Performance

using Qv::Utils::Performance::OptimizedUIManager;
