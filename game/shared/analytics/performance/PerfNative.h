#pragma once
#include "engine/base/Task.h"
#include "game/shared/analytics/performance/PerfSession.h"

// Reads the values of PerfNativeSample on another thread, so that no frame has to wait for the system.
class PerfNative {
 public:
  void BeginRead(double now);  // does nothing while another read is under way
  std::optional<PerfNativeSample> TryCompleteRead();
  void DiscardRead() { discard = bool(pending); }  // for a read that spans a pause

 private:
  struct Reading {
    PerfNativeSample sample;
    double cpuSeconds = -1, readAt = 0;
  };
  Task<Reading> pending;
  bool discard = false;
  double lastCpuSeconds = -1, lastReadAt = 0;
};
