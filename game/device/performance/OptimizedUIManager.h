#pragma once
#include "game/core/Singleton.h"

namespace Qv::Utils::Performance {

// Switches parts of the interface on and off without piling them into one frame.
class OptimizedUIManager : public Component {
 public:
  static OptimizedUIManager* Instance();
  void OptimizedSetActive(SceneObject* object, bool active, float delay = 0);
  void SafeSetActive(SceneObject* object, bool active);
  MEMBERS(OptimizedUIManager, Component)

 private:
  void QueueSwitch(SceneObject* object, bool active);
  Routine WorkOff();
  static inline Ref<OptimizedUIManager> instance;
  std::map<uint64_t, RoutineHandle> pendingActivations;  // by object
  std::deque<std::pair<Ref<SceneObject>, bool>> uiOperationQueue;
  bool isProcessingQueue = false;
};

}  // namespace Qv::Utils::Performance

using Qv::Utils::Performance::OptimizedUIManager;
