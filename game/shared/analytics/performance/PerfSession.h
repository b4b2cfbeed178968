#pragma once
#include <array>

#include "game/shared/analytics/performance/PerfConfig.h"

// Values that come from the operating system; −1 if unknown.
struct PerfNativeSample {
  float ThermalLevel = -1, LowPowerMode = -1;
  float ProcessCpuPct = -1;  // percent of one core
  float OsFootprintMb = -1, OsAvailableMb = -1, TrimLevel = -1;
};

// Statistics of one reading, such as the memory used. All are −1 until there is a value. Negative values are ignored.
class PerfStat {
 public:
  float Max = -1, Last = -1;
  void Add(float value);
  float Average() const { return count > 0 ? float(sum / count) : -1; }

 private:
  double sum = 0;
  int count = 0;
};

// Frame times, as a histogram, and other readings over a few minutes of play. The report also has room for values that
// this engine can't measure, such as GpuMs. They stay −1.
class PerfWindow {
 public:
  int Frames = 0, Hitches = 0, Freezes = 0, LowMemoryEvents = 0, GcCollections = 0;
  float MaxFrameMs = 0;
  double StartedAt = 0;
  PerfStat CpuMainMs, CpuRenderMs, GpuMs, UsedMb, ReservedMb, GcUsedMb, GfxMb, SystemUsedMb, GcAllocKb, DrawCalls,
      Batches, SetPass, Triangles, ThermalLevel, LowPowerMode, ProcessCpuPct, OsFootprintMb, OsAvailableMb, TrimLevel,
      TargetFps;

  void AddFrame(float ms, PerfFrameKind kind);
  void AddNative(const PerfNativeSample& sample);
  float FrameMsPercentile(float percent) const;  // −1 if there were no frames
  float AverageFps() const;

  static int BucketOf(float ms);
  static float MiddleOf(int bucket);  // ms

 private:
  // The histogram has fine buckets, then coarse ones. The last bucket takes everything longer.
  static constexpr float fineStep = 2, coarseFrom = 200, coarseStep = 100, overflowFrom = 2000;  // ms
  static constexpr int fineBuckets = int(coarseFrom / fineStep);
  static constexpr int overflowBucket = fineBuckets + int((overflowFrom - coarseFrom) / coarseStep);
  std::array<int, overflowBucket + 1> _buckets{};
  double _totalMs = 0, _overflowMs = 0;
};

// The names are used in reports.
enum class PerfSpikeKind { Freeze, Hitch, MemHigh, MemGrowth, LowMemory, GcBurst, Thermal };

struct PerfSpike {
  PerfSpikeKind Kind;
  float Value, Threshold;
};

// Checked once a second. `PlaySeconds` is the time since the last check.
struct PerfSecondSample {
  float ProcessMb, UsedMb;
  int RamMb, GcCount;
  float ThermalLevel, PlaySeconds;
};

// Detects sudden problems and reports them, but not too often. Times are real seconds.
class PerfSpikeDetector {
 public:
  PerfSpikeDetector(const PerfConfig& config, std::function<void(const PerfSpike&)> onSpike)
      : thresholds(config.thresholds), rules(config.spike), growthPeriod(config.sample_interval_s), onSpike(onSpike) {}
  int Sent = 0, Suppressed = 0;

  void HoldFrameSpikes(double until) { frameSpikesFrom = until; }  // slow frames are normal after a scene has loaded
  void OnFrame(PerfFrameKind kind, float ms, double now);
  void OnSecond(const PerfSecondSample& sample, double now);
  void OnLowMemory(double now);

 private:
  void CheckMemoryGrowth(const PerfSecondSample& sample, double now);
  void CheckGarbageCollections(int count, double now);
  void Raise(PerfSpikeKind kind, float value, float threshold, double now);

  const PerfThresholds thresholds;
  const PerfSpikeRules rules;
  const int growthPeriod;  // seconds
  const std::function<void(const PerfSpike&)> onSpike;
  std::map<PerfSpikeKind, double> raisedAt;
  double frameSpikesFrom = 0, burstStartedAt = -INFINITY;
  int burstHitches = 0;
  std::optional<bool> wasMemoryHigh, wasHot;  // empty = not known yet
  float periodSeconds = 0, growthStartMb = 0;
  int risingPeriods = 0;
  std::optional<float> periodStartMb;
  std::optional<double> collectionsCountedAt;
  int collectionsBefore = 0;
};

// A stretch of play, with its measurements. After a pause longer than `resume_same_session_s`, a new one begins.
class PerfSession {
 public:
  PerfSession(PerfTier tier, float sharePct, std::shared_ptr<PerfSpikeDetector> spikes, double now);
  const std::string Id;
  const PerfTier Tier;
  const float SharePct;  // how many players of this tier are measured
  const double StartedAt;
  double ResumedAt, SceneLoadedAt;
  std::string LastEvent;
  std::shared_ptr<PerfSpikeDetector> Spikes;  // shared by all sessions of this run
  PerfWindow Window;

  void StartNewWindow(double now);
  float PeakUsedMb() const { return std::max(_peakUsedMb, Window.UsedMb.Max); }
  float BatteryDropPerHour(double now) const;  // percent; −1 if unknown
  static float BatteryPct();

 private:
  const float _batteryPctAtStart = BatteryPct();
  float _peakUsedMb = -1;
};
