#include "game/shared/analytics/performance/PerfSession.h"

#include "engine/base/Crypto.h"

void PerfStat::Add(float value) {
  if (!(value >= 0)) return;
  Last = value;
  Max = std::max(Max, value);
  sum += double(value);
  ++count;
}

// --- Frame times

int PerfWindow::BucketOf(float ms) {
  if (ms < coarseFrom) return std::max(int(ms / fineStep), 0);
  return ms < overflowFrom ? int((ms - coarseFrom) / coarseStep) + fineBuckets : overflowBucket;
}

float PerfWindow::MiddleOf(int bucket) {
  return bucket < fineBuckets ? (float(bucket) + 0.5f) * fineStep
                              : (float(bucket - fineBuckets) + 0.5f) * coarseStep + coarseFrom;
}

void PerfWindow::AddFrame(float ms, PerfFrameKind kind) {
  const int bucket = BucketOf(ms);
  ++_buckets[bucket];
  ++Frames;
  Hitches += kind == PerfFrameKind::Hitch;
  Freezes += kind == PerfFrameKind::Freeze;
  MaxFrameMs = std::max(MaxFrameMs, ms);
  _totalMs += double(ms);
  if (bucket == overflowBucket) _overflowMs += double(ms);
}

void PerfWindow::AddNative(const PerfNativeSample& sample) {
  const auto& [thermalLevel, lowPowerMode, processCpuPct, osFootprintMb, osAvailableMb, trimLevel] = sample;
  ThermalLevel.Add(thermalLevel);
  LowPowerMode.Add(lowPowerMode);
  ProcessCpuPct.Add(processCpuPct);
  OsFootprintMb.Add(osFootprintMb);
  OsAvailableMb.Add(osAvailableMb);
  TrimLevel.Add(trimLevel);
}

float PerfWindow::FrameMsPercentile(float percent) const {
  if (Frames == 0) return -1;
  const float target = float(Frames) * percent / 100;
  int counted = 0;
  for (int i = 0; i < overflowBucket; ++i) {
    counted += _buckets[i];
    if (target <= float(counted)) return std::min(MiddleOf(i), MaxFrameMs);
  }
  return float(_overflowMs / _buckets[overflowBucket]);  // the average of the longest frames
}

float PerfWindow::AverageFps() const { return _totalMs > 0 ? float(Frames * 1000 / _totalMs) : -1; }

// --- Sudden problems

void PerfSpikeDetector::OnFrame(PerfFrameKind kind, float ms, double now) {
  if (now < frameSpikesFrom) return;
  if (kind == PerfFrameKind::Freeze) Raise(PerfSpikeKind::Freeze, ms, thresholds.freeze_ms, now);
  if (kind != PerfFrameKind::Hitch) return;
  if (now - burstStartedAt > thresholds.hitch_burst_s) {
    burstStartedAt = now;
    burstHitches = 0;
  }
  if (++burstHitches < thresholds.hitch_burst_count) return;
  Raise(PerfSpikeKind::Hitch, float(burstHitches), float(thresholds.hitch_burst_count), now);
  burstHitches = 0;
}

// Reports a limit when it is crossed. A device that starts above it first has to drop below it.
void PerfSpikeDetector::OnSecond(const PerfSecondSample& sample, double now) {
  if (sample.ProcessMb > 0 && sample.RamMb > 0) {
    const float sharePct = sample.ProcessMb / float(sample.RamMb) * 100;
    const bool high = sharePct >= thresholds.mem_pct_of_ram;
    if (high && wasMemoryHigh == false) Raise(PerfSpikeKind::MemHigh, sharePct, thresholds.mem_pct_of_ram, now);
    wasMemoryHigh = high;
  }
  if (sample.ThermalLevel >= 0) {
    const bool hot = sample.ThermalLevel >= float(thresholds.thermal_level);
    if (hot && wasHot == false)
      Raise(PerfSpikeKind::Thermal, sample.ThermalLevel, float(thresholds.thermal_level), now);
    wasHot = hot;
  }
  if (sample.UsedMb >= 0) CheckMemoryGrowth(sample, now);
  CheckGarbageCollections(sample.GcCount, now);
}

void PerfSpikeDetector::CheckMemoryGrowth(const PerfSecondSample& sample, double now) {
  periodSeconds += sample.PlaySeconds;
  if (periodSeconds < float(growthPeriod)) return;
  periodSeconds = 0;
  const bool rising = periodStartMb && sample.UsedMb - *periodStartMb >= thresholds.mem_growth_mb;
  periodStartMb = sample.UsedMb;
  if (!rising) {
    growthStartMb = sample.UsedMb;
    risingPeriods = 0;
    return;
  }
  if (++risingPeriods < thresholds.mem_growth_windows) return;
  Raise(PerfSpikeKind::MemGrowth, sample.UsedMb - growthStartMb,
        thresholds.mem_growth_mb * float(thresholds.mem_growth_windows), now);
  growthStartMb = sample.UsedMb;
  risingPeriods = 0;
}

void PerfSpikeDetector::CheckGarbageCollections(int count, double now) {
  constexpr double period = 60;  // seconds
  if (collectionsCountedAt) {
    const double elapsed = now - *collectionsCountedAt;
    if (elapsed < period) return;
    const float rate = float((count - collectionsBefore) * period / elapsed);
    if (rate >= float(thresholds.gc_per_min)) Raise(PerfSpikeKind::GcBurst, rate, float(thresholds.gc_per_min), now);
  }
  collectionsCountedAt = now;
  collectionsBefore = count;
}

void PerfSpikeDetector::OnLowMemory(double now) {
  if (rules.low_memory) Raise(PerfSpikeKind::LowMemory, 1, 1, now);
}

void PerfSpikeDetector::Raise(PerfSpikeKind kind, float value, float threshold, double now) {
  const auto before = raisedAt.find(kind);
  if (!rules.enabled || (before != raisedAt.end() && now - before->second < rules.cooldown_s)) return;
  raisedAt[kind] = now;
  if (Sent >= rules.max_per_run) return void(++Suppressed);
  ++Sent;
  onSpike({kind, value, threshold});
}

// --- A session

namespace {
std::string SessionId() {
  std::string id = NewGuid();
  std::erase(id, '-');
  return id;
}
}  // namespace

PerfSession::PerfSession(PerfTier tier, float sharePct, std::shared_ptr<PerfSpikeDetector> spikes, double now)
    : Id(SessionId()),
      Tier(tier),
      SharePct(sharePct),
      StartedAt(now),
      ResumedAt(now),
      SceneLoadedAt(now),
      Spikes(std::move(spikes)) {
  Window.StartedAt = now;
}

void PerfSession::StartNewWindow(double now) {
  _peakUsedMb = PeakUsedMb();
  Window = {};
  Window.StartedAt = now;
}

float PerfSession::BatteryPct() {
  const float level = Device::Profile().batteryLevel;
  return level < 0 ? -1 : level * 100;
}

float PerfSession::BatteryDropPerHour(double now) const {
  constexpr float minHours = 0.05f;  // a shorter time gives no meaningful rate
  const float hours = float(now - StartedAt) / 3600, batteryPctNow = BatteryPct();
  if (_batteryPctAtStart < 0 || batteryPctNow < 0 || hours < minHours) return -1;
  return (_batteryPctAtStart - batteryPctNow) / hours;
}
