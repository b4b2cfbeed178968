#include "game/shared/liveevents/difficulty/ELOUtils.h"

#include "game/shared/liveevents/difficulty/EloConfig.h"

namespace StandardModules::DynamicDifficulty::Generic {
namespace {

// Unlike EloConfig::Config(), this doesn't log a warning if nothing is loaded yet.
const EloConfigData& Tuning() {
  static const EloConfigData builtIn;
  return EloConfig::IsLoaded() ? EloConfig::Config() : builtIn;
}

}  // namespace

float ELOUtils::PredictedWinRate(float playerElo, float deckElo) {
  return 1 / (1 + std::pow(10.f, (deckElo - playerElo) / Tuning().eloSettings.scaleDivisor));
}

float ELOUtils::NewElo(float playerElo, float deckElo, float K, bool won, float scale) {
  return playerElo + (float(won) - PredictedWinRate(playerElo, deckElo)) * K * scale;
}

float ELOUtils::GetTargetedElo(float playerElo, float winrate) {
  const float clampedRate = std::clamp(winrate, 0.01f, 0.99f);
  return playerElo + Tuning().eloSettings.scaleDivisor * std::log10((1 - clampedRate) / clampedRate);
}

float ELOUtils::CheckWinRate(const std::vector<int>& lastNGames, int minGamePlayed) {
  int played = 0, won = 0;
  for (const int result : lastNGames)
    if (result >= 0) {
      ++played;
      won += result;
    }
  const int needed = minGamePlayed < 0 ? Tuning().eloSettings.minGamesForWinRate : minGamePlayed;
  if (played == 0 || played < needed) return Tuning().matchmaking.defaultWinRateIfNoData;
  return std::clamp(float(won) / float(played), 0.f, 1.f);
}

}  // namespace StandardModules::DynamicDifficulty::Generic
