#pragma once
#include "engine/base/Task.h"
#include "game/shared/analytics/performance/PerfSession.h"

// Reads the values of PerfNativeSample on another thread, so that no frame has to wait for the system.
class PerfNative {
 public:
  void BeginRead(double now);  // does nothing while another read is under way
  std::optional<PerfNativeSample> TryCompleteRead();
  // For a pause: drops a read that is under way, and measures the CPU load anew from the next one on.
  void DiscardRead() {
    pending = {};
    lastCpuSeconds = -1;
  }

 private:
  struct Reading {
    PerfNativeSample sample;
    double cpuSeconds = -1, readAt = 0;
  };
  Task<Reading> pending;
  double lastCpuSeconds = -1, lastReadAt = 0;
};
