#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"

// Switches many objects off without a hitch: some in each frame, in the order in which they were handed over.
class DeferredDeactivationManager : public Singleton<DeferredDeactivationManager> {
 public:
  static constexpr int MAX_DEACTIVATIONS_PER_FRAME = 5;
  static constexpr float SHARE_OF_FRAME = 2;   // milliseconds; what began within them is finished
  static constexpr float SAFETY_TIMEOUT = 10;  // seconds; what still waits then stays on

  void DeferredDeactivate(SceneObject* object);  // those that are off already are left out
  void DeferredDeactivate(const std::vector<SceneObject*>& objects);
  void ImmediateDeactivate(SceneObject* object);
  void FallbackImmediateDeactivation(const std::vector<SceneObject*>& objects);
  void Keep(const SceneObject* object);  // no longer to be switched off
  void ClearQueue();
  bool IsProcessing() const { return isProcessing; }
  int QueueCount() const { return int(deactivationQueue.size()); }

  void OnDestroy() override { ClearQueue(); }
  MEMBERS(DeferredDeactivationManager, Component, ClearQueue, IsProcessing, QueueCount)

 private:
  void StartProcessing();
  Routine ProcessDeactivationQueue();

  std::deque<Ref<SceneObject>> deactivationQueue;
  RoutineHandle deactivationCoroutine;
  bool isProcessing = false;
};
