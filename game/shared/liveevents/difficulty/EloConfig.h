#pragma once
#include "engine/base/Members.h"
#include "game/Game.h"

namespace StandardModules::DynamicDifficulty::Generic {

// How difficult the player's next game is. New players start with the phases from WARMUP to CHALLENGING. Stored as
// numbers, so add new phases at the end.
enum class GamePhase { WARMUP, ENGAGEMENT, CHALLENGING, VERYHARD, BALANCED, EASY, VERYEASY };

// A phase, and the fraction of games that the player should win in it, 0 to 1.
struct PhaseBand {
  GamePhase category = GamePhase::BALANCED;  // also for an unknown name
  float predictedWinRateMin = 0, predictedWinRateMax = 0;
  bool allowConsecutive = false, allowAfterLoss = false;
};
FIELDS(PhaseBand, category, predictedWinRateMin, predictedWinRateMax, allowConsecutive, allowAfterLoss)

struct OnBoardingGameMode : PhaseBand {
  int maxGames = 0, maxWins = 0;  // the next phase begins after this many of either
};
FIELDS_OF(OnBoardingGameMode, PhaseBand, maxGames, maxWins)

struct MainGameMode : PhaseBand {
  float chancePercentage = 0;
  bool fallback = false;  // may replace a phase that isn't allowed
};
FIELDS_OF(MainGameMode, PhaseBand, chancePercentage, fallback)

struct EloSettingsData {
  float defaultPlayerElo = 3000;
  int kFactor = 30;          // most points that a game can gain or cost; in the game, the remote value K replaces it
  float scaleDivisor = 400;  // a lead of this many points makes the odds of winning ten to one
  // lastNGamesWindow is unused: resultsKept in BaseDynamicDifficultyController.cpp sets how many games count.
  int minGamesForWinRate = 10, lastNGamesWindow = 20;
};
FIELDS(EloSettingsData, defaultPlayerElo, kFactor, scaleDivisor, minGamesForWinRate, lastNGamesWindow)

struct MatchmakingSettingsData {
  int minPoolSize = 50;      // the range widens until it holds more deals than this
  int expandRangeStep = 50;  // points by which the range widens
  float forceVeryHardWinRate = 0.8f, forceVeryEasyWinRate = 0.3f, defaultWinRateIfNoData = 0.5f;
};
FIELDS(MatchmakingSettingsData, minPoolSize, expandRangeStep, forceVeryHardWinRate, forceVeryEasyWinRate,
       defaultWinRateIfNoData)

// The next four are only read by the game that provides the deals: lists of first deals, when a game counts as lost,
// ratings of deals that have none, and which modes are rated.
struct WarmupSettingsData {
  int gameCount = 6, winThreshold = 2;
  std::map<std::string, std::vector<std::string>> seeds;
};
FIELDS(WarmupSettingsData, gameCount, winThreshold)

struct LossConditionData {
  int minMovesToLose = 8;
  bool enableDailyChallengeLossProtection = true, enableNumberedDealEloNeutral = true;
};
FIELDS(LossConditionData, minMovesToLose, enableDailyChallengeLossProtection, enableNumberedDealEloNeutral)

struct TierFallbackData {
  int extraEasyElo = 2400, easyElo = 2700, mediumElo = 3000, hardElo = 3400;
};
FIELDS(TierFallbackData, extraEasyElo, easyElo, mediumElo, hardElo)

struct ModeEloSettingsData {
  std::map<std::string, bool> enabledModes;
};

struct EloConfigData {
  int version = 2;
  EloSettingsData eloSettings;
  WarmupSettingsData warmup;
  MatchmakingSettingsData matchmaking;
  LossConditionData lossCondition;
  TierFallbackData tierFallback;
  ModeEloSettingsData modeElo;  // not in FIELDS, because ReadModes() in EloConfig.cpp reads it
  std::vector<OnBoardingGameMode> onboarding;
  std::vector<MainGameMode> main;
};
FIELDS(EloConfigData, version, eloSettings, warmup, matchmaking, lossCondition, tierFallback, onboarding, main)

// Settings for difficulty by rating. The built-in values apply until a configuration is loaded. A K factor set by
// SetKFactor() also overrides configurations that are loaded later.
class EloConfig {
 public:
  static const EloConfigData& Config();
  static bool IsLoaded() { return loaded; }
  static int KFactor() { return Config().eloSettings.kFactor; }
  static float ScaleDivisor() { return Config().eloSettings.scaleDivisor; }
  static int MinGamesForWinRate() { return Config().eloSettings.minGamesForWinRate; }
  static float DefaultPlayerElo() { return Config().eloSettings.defaultPlayerElo; }
  static int ExpandRangeStep() { return Config().matchmaking.expandRangeStep; }
  static int MinPoolSize() { return Config().matchmaking.minPoolSize; }
  static float ForceVeryHardWinRate() { return Config().matchmaking.forceVeryHardWinRate; }
  static float ForceVeryEasyWinRate() { return Config().matchmaking.forceVeryEasyWinRate; }

  static void LoadFromJson(const std::string& json);
  static void SetKFactor(int kFactor);
  static EloConfigData CreateDefaultConfig();
  static EloConfigData ParseConfig(const std::string& json);  // throws unless it is a JSON object or null
  static inline Event<> OnConfigReloaded;

 private:
  static void Use(EloConfigData data);
  static inline EloConfigData config;
  static inline bool loaded = false;
  static inline std::optional<int> runtimeKFactor;
};

}  // namespace StandardModules::DynamicDifficulty::Generic

using StandardModules::DynamicDifficulty::Generic::EloConfig;
using StandardModules::DynamicDifficulty::Generic::GamePhase;
