#include "game/shared/liveevents/difficulty/EloConfig.h"

#include "engine/base/Format.h"

namespace StandardModules::DynamicDifficulty::Generic {
namespace {

// Null counts as missing. Values that can't be read are logged and keep their defaults.
template <class T>
void ReadTuning(const Json& json, T& value) {
  ReadContext reader;
  reader.nulls = ReadContext::Nulls::Ignore;
  ReadValue(json, value, reader);
  for (const std::string& message : reader.errors) LogError("[EloConfig] {}", message);
}

const Json* ObjectNode(const Json& parent, const char* key) {
  const auto found = parent.is_object() ? parent.find(key) : parent.end();
  return found != parent.end() && found->is_object() ? &*found : nullptr;
}

// "easy" for "seedsEasy" and the prefix "seeds"; empty if nothing follows it.
std::string KeyAfter(const std::string& name, std::string_view prefix) {
  if (name.size() <= prefix.size() || !name.starts_with(prefix)) return "";
  std::string key = name.substr(prefix.size());
  key[0] = LowerCase(key.substr(0, 1))[0];
  return key;
}

using Seeds = std::map<std::string, std::vector<std::string>>;

void AddSeeds(Seeds& seeds, const std::string& key, const Json& list) {
  if (!list.is_array() || list.empty()) return;
  std::vector<std::string> texts;
  ReadTuning(list, texts);
  seeds.emplace(key, std::move(texts));
}

// Seeds can be listed in three places. For each key, the first one counts.
void ReadSeeds(const Json& root, Seeds& seeds) {
  if (const Json* warmup = ObjectNode(root, "warmup")) {
    if (const Json* named = ObjectNode(*warmup, "seeds"))
      for (const auto& [name, list] : named->items()) AddSeeds(seeds, name, list);
    for (const auto& [name, list] : warmup->items())
      if (const std::string key = KeyAfter(name, "seeds"); !key.empty()) AddSeeds(seeds, key, list);
  }
  if (const Json* named = ObjectNode(root, "warmupSeeds"))
    for (const auto& [name, list] : named->items()) AddSeeds(seeds, name, list);
}

void ReadModes(const Json& root, std::map<std::string, bool>& enabledModes) {
  const Json* modes = ObjectNode(root, "modeElo");
  if (!modes) modes = ObjectNode(root, "stockModeElo");
  if (!modes) return;
  for (const auto& [name, on] : modes->items()) {
    const std::string key = KeyAfter(name, "enableElo");
    ReadTuning(on, enabledModes[key.empty() ? name : key]);
  }
}

}  // namespace

EloConfigData EloConfig::CreateDefaultConfig() {
  EloConfigData data;
  // {phase, lowest and highest fraction of games to win, allowConsecutive, allowAfterLoss}, maxGames, maxWins. The list
  // must have the order of GamePhase, see OnboardingPhaseManager.cpp.
  data.onboarding = {{{GamePhase::WARMUP, 0.7f, 1.0f, true, true}, 6, 2},
                     {{GamePhase::ENGAGEMENT, 0.45f, 0.55f, true, true}, 3, 2},
                     {{GamePhase::CHALLENGING, 0.35f, 0.44f, true, true}, 2, 1}};
  // The same in braces, then chancePercentage and fallback.
  data.main = {{{GamePhase::VERYHARD, 0.2f, 0.34f, false, false}, 5, false},
               {{GamePhase::CHALLENGING, 0.35f, 0.44f, true, true}, 20, false},
               {{GamePhase::BALANCED, 0.45f, 0.54f, true, true}, 35, true},
               {{GamePhase::EASY, 0.55f, 0.64f, true, true}, 27.5f, false},
               {{GamePhase::VERYEASY, 0.65f, 0.79f, false, true}, 12.5f, false}};
  return data;
}

const EloConfigData& EloConfig::Config() {
  if (!loaded) {
    LogWarning("[EloConfig] Config not loaded, using defaults");
    config = CreateDefaultConfig();
  }
  return config;
}

EloConfigData EloConfig::ParseConfig(const std::string& json) {
  const Json root = ParseJson(json, "difficulty");
  EloConfigData data;
  ReadTuning(root, data);
  for (size_t index = 0; index < data.onboarding.size(); ++index)
    if (const GamePhase phase = data.onboarding[index].category; phase != GamePhase(index))
      LogError("[EloConfig] onboarding must have the order of GamePhase, but {} is at place {}", NameOf(phase), index);
  ReadSeeds(root, data.warmup.seeds);
  if (const auto moves = root.find("minMovesToLose"); moves != root.end())
    ReadTuning(*moves, data.lossCondition.minMovesToLose);
  ReadModes(root, data.modeElo.enabledModes);
  float& divisor = data.eloSettings.scaleDivisor;
  if (!(divisor > 0)) {
    const float defaultDivisor = EloSettingsData().scaleDivisor;
    LogError("[EloConfig] a scaleDivisor of {} rates nobody; {} counts", divisor, defaultDivisor);
    divisor = defaultDivisor;
  }
  return data;
}

void EloConfig::Use(EloConfigData data) {
  config = std::move(data);
  if (runtimeKFactor) config.eloSettings.kFactor = *runtimeKFactor;
  loaded = true;
}

void EloConfig::LoadFromJson(const std::string& json) {
  if (Trimmed(json).empty()) {
    Log("[EloConfig] Empty JSON, using defaults");
    return Use(CreateDefaultConfig());
  }
  try {
    Use(ParseConfig(json));
  } catch (const std::exception& error) {
    LogError("[EloConfig] Failed to parse config: {}", error.what());
    return Use(CreateDefaultConfig());
  }
  Log("[EloConfig] Loaded config version {}", config.version);
  OnConfigReloaded();
}

void EloConfig::SetKFactor(int kFactor) {
  if (kFactor < 1) return LogWarning("[EloConfig] Ignoring invalid K factor: {}", kFactor);
  runtimeKFactor = kFactor;
  Use(loaded ? config : CreateDefaultConfig());
  Log("[EloConfig] KFactor set to {}", kFactor);
  OnConfigReloaded();
}

}  // namespace StandardModules::DynamicDifficulty::Generic
