#include "game/shared/liveevents/difficulty/OnboardingPhaseManager.h"

#include "engine/base/Format.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"

namespace StandardModules::DynamicDifficulty::Generic {
namespace {

// Index in the list of first phases. It is also used as a GamePhase, so the list must have the order of that enum.
constexpr const char* phaseKey = "CurrentOnboardingPhase";
constexpr const char *gamesKey = "GamesPlayedInCurrentPhase", *winsKey = "GamesWinInCurrentPhase",
                     *allGamesKey = "OnboardingGamesPlayedTotal", *allWinsKey = "OnboardingGamesWonTotal",
                     *doneKey = "OnboardingDone";

void CountUp(const char* key) { QvPrefs::SetInt(key, QvPrefs::GetInt(key) + 1); }
void CountGame(bool won) {
  CountUp(allGamesKey);
  if (!won) return;
  CountUp(allWinsKey);
  CountUp(winsKey);
}

void SetGamesPlayed(int games) {
  QvPrefs::SetInt(gamesKey, games);
  Log("[DDA] onboarding GamesPlayedInCurrentPhase: {}", games);
}

// The phase's name, or its number if it has none.
std::string PhaseText(GamePhase phase) { return FormatValue(phase).Text(); }

const OnBoardingGameMode* EndOnboarding(const std::string& reason) {
  Log("[DDA] Phase: MAIN ({})", reason);
  QvPrefs::SetBool(doneKey, true);
  return nullptr;
}

const MainGameMode* Fallback(const std::vector<MainGameMode>& buckets) {
  const MainGameMode* best = nullptr;
  for (const MainGameMode& bucket : buckets)
    if (bucket.fallback && (!best || bucket.chancePercentage > best->chancePercentage)) best = &bucket;
  return best ? best : &buckets[0];
}

struct Choice {
  const MainGameMode* bucket = nullptr;
  std::string reason;  // for the log
};

Choice DrawBucket(const std::vector<MainGameMode>& buckets) {
  const float roll = Random::Value() * 101;  // no phase matches above 100
  float sum = 0;
  for (const MainGameMode& bucket : buckets) {
    sum += bucket.chancePercentage;
    if (roll > sum) continue;
    return {&bucket, fmt::format("roll {:.1f} <= {:.1f}", roll, sum)};
  }
  return {Fallback(buckets), "fallback (no match)"};
}

std::string Percent(float fraction) { return NumberText(fraction * 100, "F0"); }

}  // namespace

void OnboardingPhaseManager::LoadConfig() {
  configLoaded = true;
  EloConfig::LoadFromJson(QvGameManager::DDAGameConfig);
}

void OnboardingPhaseManager::EnsureConfig() {
  if (configLoaded) return;
  LogWarning("[DDA] gameConfig is null - calling LoadConfig()");
  LoadConfig();
}

bool OnboardingPhaseManager::OnboardingDone() { return QvPrefs::GetBool(doneKey); }

std::string OnboardingPhaseManager::OnboardingEvent() {
  return fmt::format("{}_{}", PhaseText(GamePhase(QvPrefs::GetInt(phaseKey))), QvPrefs::GetInt(gamesKey));
}

const OnBoardingGameMode* OnboardingPhaseManager::ProgressOnboardingPhase(bool lastGameWon,
                                                                          bool isLastGameDailyChallenge) {
  EnsureConfig();
  const std::vector<OnBoardingGameMode>& phases = EloConfig::Config().onboarding;
  if (phases.empty()) return EndOnboarding("no onboarding config");
  const auto phaseAt = [&](int index) { return index >= 0 && index < int(phases.size()) ? &phases[index] : nullptr; };
  int index = QvPrefs::GetInt(phaseKey);
  const OnBoardingGameMode* phase = phaseAt(index);

  const bool counts = !isLastGameDailyChallenge || OnboardingDone();
  if (counts) CountGame(lastGameWon);
  if (!phase) return EndOnboarding("onboarding complete - index out of range");
  if (!counts) {
    Log("[DDA] Phase: ONBOARDING {} (DC game, not counting toward progress)", NameOf(phase->category));
    return phase;
  }
  const bool consecutive = index == int(phase->category);  // phaseKey also holds the latest phase
  if (!phase->allowConsecutive && consecutive)
    return EndOnboarding(fmt::format("onboarding {} not allowed consecutively", PhaseText(GamePhase(index))));

  const int games = QvPrefs::GetInt(gamesKey), wins = QvPrefs::GetInt(winsKey);
  if (games >= phase->maxGames || wins >= phase->maxWins) {
    Log("[DDA] Advancing from {}: played {}/{}, won {}/{}", PhaseText(GamePhase(index)), games, phase->maxGames, wins,
        phase->maxWins);
    phase = phaseAt(++index);
    QvPrefs::SetInt(phaseKey, index);
    SetGamesPlayed(0);
    QvPrefs::SetInt(winsKey, 0);
    if (!phase) return EndOnboarding("onboarding complete - all phases done");
  }

  QvPrefs::SetInt(phaseKey, int(phase->category));
  if (!isLastGameDailyChallenge) SetGamesPlayed(QvPrefs::GetInt(gamesKey) + 1);
  if (!phase->allowAfterLoss && !lastGameWon)
    return EndOnboarding(fmt::format("onboarding {} not allowed after loss", NameOf(phase->category)));
  Log("[DDA] Phase: ONBOARDING {} | Game {}/{}, Wins {}/{} | WinRate target: {}-{}%", NameOf(phase->category),
      QvPrefs::GetInt(gamesKey), phase->maxGames, QvPrefs::GetInt(winsKey), phase->maxWins,
      Percent(phase->predictedWinRateMin), Percent(phase->predictedWinRateMax));
  return phase;
}

const MainGameMode* OnboardingPhaseManager::BucketOf(GamePhase phase) {
  EnsureConfig();
  for (const MainGameMode& bucket : EloConfig::Config().main)
    if (bucket.category == phase) return &bucket;
  return nullptr;
}

const MainGameMode* OnboardingPhaseManager::GetNextMainGameDeck(GamePhase lastGamePhase, bool lastGameWon,
                                                                float winRate) {
  EnsureConfig();
  const std::vector<MainGameMode>& buckets = EloConfig::Config().main;
  if (buckets.empty()) {
    LogError("[DDA] No main game config available!");
    return nullptr;
  }
  const auto forced = [&](GamePhase phase) {
    const MainGameMode* bucket = BucketOf(phase);
    return bucket ? bucket : &buckets[0];
  };

  // This choice is final: the rules below, for consecutive phases and phases after a loss, don't apply to it.
  const float highWinRate = EloConfig::ForceVeryHardWinRate(), lowWinRate = EloConfig::ForceVeryEasyWinRate();
  if (lastGamePhase != GamePhase::VERYHARD && winRate >= highWinRate && lastGameWon) {
    Log("[DDA] Phase: MAIN VERYHARD | forced (winRate {}% >= {}% and won)", Percent(winRate), Percent(highWinRate));
    return forced(GamePhase::VERYHARD);
  }

  Choice choice;
  if (winRate <= lowWinRate && !lastGameWon)
    choice = {forced(GamePhase::VERYEASY),
              fmt::format("forced (winRate {}% <= {}% and lost)", Percent(winRate), Percent(lowWinRate))};
  else
    choice = DrawBucket(buckets);
  if (!choice.bucket->allowConsecutive && choice.bucket->category == lastGamePhase)
    choice = {Fallback(buckets), fmt::format("fallback ({} not allowed consecutively)", NameOf(lastGamePhase))};
  if (!choice.bucket->allowAfterLoss && !lastGameWon)
    choice = {Fallback(buckets), fmt::format("fallback ({} not allowed after loss)", NameOf(choice.bucket->category))};
  Log("[DDA] Phase: MAIN {} | {} | WinRate target: {}-{}%", NameOf(choice.bucket->category), choice.reason,
      Percent(choice.bucket->predictedWinRateMin), Percent(choice.bucket->predictedWinRateMax));
  return choice.bucket;
}

}  // namespace StandardModules::DynamicDifficulty::Generic
