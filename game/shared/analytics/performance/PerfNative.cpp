#include "game/shared/analytics/performance/PerfNative.h"

#include <ctime>

namespace {

// CPU time of this program on all cores; −1 if unknown.
double ProcessorSeconds() {
  timespec used{};
  return ::clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &used) == 0 ? double(used.tv_sec) + double(used.tv_nsec) * 1e-9 : -1;
}

}  // namespace

void PerfNative::BeginRead(double now) {
  if (pending) return;
  pending = Task<Reading>::Run([now] {
    const SystemReadings readings = SystemReadings::Now();
    return Reading{{.OsFootprintMb = float(readings.usedMemoryMiB), .OsAvailableMb = float(readings.freeMemoryMiB)},
                   ProcessorSeconds(),
                   now};
  });
}

std::optional<PerfNativeSample> PerfNative::TryCompleteRead() {
  if (!pending || !pending.Done()) return {};
  const Task<Reading> done = std::exchange(pending, {});
  Reading read = done.Value();
  if (read.cpuSeconds >= 0 && lastCpuSeconds >= 0 && read.readAt > lastReadAt)
    read.sample.ProcessCpuPct = float((read.cpuSeconds - lastCpuSeconds) / (read.readAt - lastReadAt) * 100);
  lastCpuSeconds = read.cpuSeconds;
  lastReadAt = read.readAt;
  return read.sample;
}
