#include "game/shared/analytics/performance/PerfConfig.h"

#include "engine/base/Format.h"
#include "game/shared/device/display/IOSDeviceInfo.h"

namespace {

template <class T>
void AtLeast(T& value, T least) {
  if (!(value >= least)) value = least;  // also replaces NaN
}

}  // namespace

PerfTier PerfLimits::Grade(int value) const {
  if (value < low_max) return PerfTier::Low;
  return value >= mid_max ? PerfTier::High : PerfTier::Mid;
}

// The first match counts, so "Xclipse 5" has to come before "Xclipse".
std::vector<PerfChipRule> PerfTierRules::DefaultChips() {
  const std::pair<const char*, std::vector<const char*>> groups[] = {
      {"high",
       {"Mali-G710", "Mali-G715", "Mali-G720", "Mali-G725", "Mali-G610", "Mali-G615", "Mali-G620", "Mali-G625",
        "Immortalis"}},
      {"mid", {"Xclipse 5"}},
      {"high", {"Xclipse"}},
      {"low", {"Adreno (TM) 70"}},
      {"mid", {"Adreno (TM) 71", "Adreno (TM) 72"}},
      {"high", {"Adreno (TM) 7"}},
      {"mid", {"Adreno (TM) 81"}},
      {"high", {"Adreno (TM) 8"}},
      {"low", {"Adreno (TM) 61"}},
      {"mid", {"Adreno (TM) 6", "Mali-G57", "Mali-G68", "Mali-G76", "Mali-G77", "Mali-G78"}},
      {"low",
       {"Adreno (TM) 5", "Adreno (TM) 4", "Adreno (TM) 3", "Mali-G31", "Mali-G51", "Mali-G52", "Mali-G71", "Mali-G72",
        "Mali-T", "Mali-4", "PowerVR"}}};
  std::vector<PerfChipRule> rules;
  for (const auto& [tier, chips] : groups)
    for (const char* chip : chips) rules.push_back({chip, tier});
  return rules;
}

PerfTier PerfTierRules::Resolve(const DeviceProfile& device) const {
  if (device.platform == Platform::Android) return Weaker(ram.Grade(device.memoryMiB), GradeChip(device.graphicsName));
  return device.platform == Platform::IOS ? GradeApple(device.model) : PerfTier::Unknown;
}

PerfTier PerfTierRules::GradeChip(const std::string& gpuName) const {
  const std::string name = LowerCase(gpuName);
  for (const PerfChipRule& rule : chip) {
    if (name.find(LowerCase(rule.contains)) == std::string::npos) continue;
    for (const PerfTier tier : {PerfTier::Low, PerfTier::Mid, PerfTier::High})
      if (LowerCase(rule.tier) == LowerCase(std::string(NameOf(tier)))) return tier;
    LogError("[PerfCollector] perf_config: {} is graded \"{}\", which is no tier", rule.contains, rule.tier);
    break;
  }
  return PerfTier::Unknown;
}

PerfTier PerfTierRules::GradeApple(const std::string& model) const {  // "iPhone14,2"
  const IOSDeviceInfo device = IOSDeviceInfo::ParseInfo(model);
  if (device.model < 1) return PerfTier::Unknown;
  if (device.modelName == "iPhone") return iphone.Grade(device.model);
  return device.modelName == "iPad" ? ipad.Grade(device.model) : PerfTier::Unknown;
}

float PerfTierValues::Get(PerfTier tier) const {
  switch (tier) {
    case PerfTier::Low:
      return low;
    case PerfTier::Mid:
      return mid;
    case PerfTier::High:
      return high;
    case PerfTier::Unknown:
      break;
  }
  return 0;
}

float PerfRollout::AsPercent(float value) { return std::isnan(value) ? 0 : glm::clamp(value, 0.f, 100.f); }

float PerfRollout::ShareFor(PerfTier tier) const {
  if (!std::isfinite(total_pct)) return 0;
  if (total_pct >= 100) return 100;
  const float tierPct = tier_mix.Get(tier), splitSum = split.low + split.mid + split.high;
  if (!(tierPct > 0) || !(splitSum > 0)) return AsPercent(total_pct);
  // Measures a larger share of rarer tiers.
  return AsPercent(total_pct * (split.Get(tier) / splitSum) / (tierPct / 100));
}

PerfFrameKind PerfThresholds::Classify(float frameMs, int targetFps) const {
  constexpr float hitchFactor = 2;  // multiples of the planned frame time
  if (frameMs >= freeze_ms) return PerfFrameKind::Freeze;
  const float budgetMs = targetFps >= 1 ? hitchFactor * 1000 / float(targetFps) : 0;
  return frameMs >= std::max(hitch_ms, budgetMs) ? PerfFrameKind::Hitch : PerfFrameKind::Smooth;
}

std::optional<PerfConfig> PerfConfig::FromJson(const PerfConfig& defaults, const std::string& json) {
  PerfConfig config = defaults;
  try {
    ReadContext context;
    context.nulls = ReadContext::Nulls::Ignore;  // fields that are null keep their defaults
    if (!json.empty()) ReadValue(ParseJson(json), config, context);
    for (const std::string& message : context.errors) LogWarning("[PerfCollector] perf_config: {}", message);
  } catch (const std::exception& error) {
    LogError("perf_config is not valid JSON, performance telemetry disabled: {}", error.what());
    return {};
  }
  std::erase_if(config.tiers.chip, [](const PerfChipRule& rule) { return rule.contains.empty(); });
  return config.WithSafeLimits();
}

PerfConfig& PerfConfig::WithSafeLimits() {
  AtLeast(sample_interval_s, 30);
  AtLeast(resume_same_session_s, 10);
  spike.max_per_run = std::min(spike.max_per_run, 20);
  AtLeast(spike.cooldown_s, 10);
  AtLeast(thresholds.hitch_ms, 33.f);
  AtLeast(thresholds.freeze_ms, thresholds.hitch_ms);
  AtLeast(thresholds.startup_grace_s, 0.f);
  AtLeast(thresholds.mem_growth_mb, 1.f);
  AtLeast(thresholds.mem_pct_of_ram, 1.f);
  for (int* count : {&thresholds.hitch_burst_count, &thresholds.hitch_burst_s, &thresholds.mem_growth_windows,
                     &thresholds.gc_per_min, &thresholds.thermal_level})
    AtLeast(*count, 1);
  return *this;
}
