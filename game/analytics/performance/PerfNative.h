#pragma once
#include "engine/base/Task.h"
#include "game/analytics/performance/PerfSession.h"

// Asks the system on another thread, so that no frame waits for it.
class PerfNative {
 public:
  void BeginRead(double now);  // nothing while one is on its way
  std::optional<PerfNativeSample> TryCompleteRead();
  void DiscardRead() { discard = bool(pending); }  // it spans a pause

 private:
  struct Reading {
    PerfNativeSample sample;
    double cpuSeconds = -1, at = 0;
  };
  Task<Reading> pending;
  bool discard = false;
  double lastCpuSeconds = -1, lastReadAt = 0;
};
