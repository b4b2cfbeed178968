#pragma once
#include <deque>

#include "game/shared/core/Singleton.h"

// Deactivates many objects without a hitch: a few per frame, in the order in which they were queued.
class DeferredDeactivationManager : public Singleton<DeferredDeactivationManager> {
 public:
  static constexpr int MAX_DEACTIVATIONS_PER_FRAME = 5;
  static constexpr float SHARE_OF_FRAME = 2;   // milliseconds per frame; no object is deactivated after that
  static constexpr float SAFETY_TIMEOUT = 10;  // seconds; objects that are still queued then stay active

  void DeferredDeactivate(SceneObject* object);  // ignores inactive objects
  void DeferredDeactivate(const std::vector<SceneObject*>& objects);
  void ImmediateDeactivate(SceneObject* object);
  void FallbackImmediateDeactivation(const std::vector<SceneObject*>& objects);
  void Keep(const SceneObject* object);  // removes an object from the queue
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
