#pragma once
#include "engine/platform/Device.h"
#include "game/Game.h"

// The order matters for Weaker(). The names are used in reports and in the remote value.
enum class PerfTier { Unknown, Low, Mid, High };
enum class PerfFrameKind { Smooth, Hitch, Freeze };

// Divides a value, such as the memory of a device, into tiers.
struct PerfLimits {
  int low_max = 0, mid_max = 0;  // values below `low_max` are Low; others below `mid_max` are Mid
  PerfTier Grade(int value) const;
};
FIELDS(PerfLimits, low_max, mid_max)

struct PerfChipRule {
  std::string contains;  // part of the GPU's name
  std::string tier;      // "low", "mid" or "high"
};
FIELDS(PerfChipRule, contains, tier)

// Rates how powerful a device is: by memory and GPU, or by model number.
struct PerfTierRules {
  PerfLimits ram{3072, 6144};  // MB
  PerfLimits iphone{14, 16}, ipad{11, 14};
  std::vector<PerfChipRule> chip = DefaultChips();  // the first match counts

  PerfTier Resolve(const DeviceProfile& device) const;
  PerfTier GradeApple(const std::string& model) const;
  PerfTier GradeChip(const std::string& gpuName) const;
  static PerfTier Weaker(PerfTier a, PerfTier b) { return std::min(a, b); }  // Unknown if either is
  static std::vector<PerfChipRule> DefaultChips();
};
FIELDS(PerfTierRules, ram, iphone, ipad, chip)

struct PerfTierValues {
  float low = 0, mid = 0, high = 0;
  float Get(PerfTier tier) const;
};
FIELDS(PerfTierValues, low, mid, high)

// How many players are measured, in percent.
struct PerfRollout {
  float total_pct = 100;
  PerfTierValues split{1, 1, 1};  // desired ratio of the tiers among the measured players
  PerfTierValues tier_mix;        // percent of all players in each tier; 0 = unknown

  float ShareFor(PerfTier tier) const;  // percent of that tier's players
  static float AsPercent(float value);  // clamps to 0…100
};
FIELDS(PerfRollout, total_pct, split, tier_mix)

struct PerfSpikeRules {
  bool enabled = true;
  int max_per_run = 5;
  int cooldown_s = 60;  // between two spikes of the same kind
  bool low_memory = true;
};
FIELDS(PerfSpikeRules, enabled, max_per_run, cooldown_s, low_memory)

// What counts as a problem.
struct PerfThresholds {
  float hitch_ms = 100, freeze_ms = 1000;
  int hitch_burst_count = 10, hitch_burst_s = 10;
  float mem_pct_of_ram = 50;
  int mem_growth_windows = 4;  // consecutive periods of sample_interval_s in which memory grows
  float mem_growth_mb = 20;    // in each of them
  // No effect: there is no garbage collector, and no thermal level is read.
  int gc_per_min = 30, thermal_level = 2;
  float startup_grace_s = 5;  // no slow frames are reported this soon after the start or a new scene

  PerfFrameKind Classify(float frameMs, int targetFps) const;
};
FIELDS(PerfThresholds, hitch_ms, freeze_ms, hitch_burst_count, hitch_burst_s, mem_pct_of_ram, mem_growth_windows,
       mem_growth_mb, gc_per_min, thermal_level, startup_grace_s)

// The remote value "perf_config". Its fields replace these defaults.
struct PerfConfig {
  static constexpr const char* KEY = "perf_config";
  int v = 1;  // version, only reported
  bool enabled = false;
  int sample_interval_s = 300;
  int resume_same_session_s = 120;  // a longer pause begins a new session
  PerfRollout rollout;
  PerfTierRules tiers;
  PerfSpikeRules spike;
  PerfThresholds thresholds;
  std::vector<std::string> context_ignore_events;  // never reported as the player's latest event

  static std::optional<PerfConfig> FromJson(const PerfConfig& defaults, const std::string& json);
  // Silently corrects harmful values, such as a `sample_interval_s` of a few seconds.
  PerfConfig& WithSafeLimits();
};
FIELDS(PerfConfig, v, enabled, sample_interval_s, resume_same_session_s, rollout, tiers, spike, thresholds,
       context_ignore_events)
