#include "engine/base/Format.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/liveevents/difficulty/BaseDynamicDifficultyController.h"
#include "game/shared/liveevents/difficulty/DDAGameLoop.h"
#include "game/shared/liveevents/difficulty/ELOUtils.h"
#include "game/shared/liveevents/difficulty/OnboardingPhaseManager.h"
#include "game/shared/liveevents/gameloop/GameLoopManager.h"
#include "game/shared/save/QvPrefs.h"

// Selects the next deal.
namespace StandardModules::DynamicDifficulty::Generic {
namespace {

constexpr const char* recentDealsKey = "SavedShuffled20Games";
constexpr size_t recentDealsKept = 20;

// The deals whose rating fits the desired win rate, then the nearest others if those are too few to choose from.
std::vector<EloGame> Candidates(const std::vector<EloGame>& pool, const PhaseBand& phase) {
  const float elo = BaseDynamicDifficultyController::PlayerElo();
  float lower = ELOUtils::GetTargetedElo(elo, phase.predictedWinRateMax);  // frequent wins need easy deals
  float upper = ELOUtils::GetTargetedElo(elo, phase.predictedWinRateMin);
  const int step = EloConfig::ExpandRangeStep();
  std::vector<EloGame> found;
  std::set<std::string> decks;
  while (true) {
    for (const EloGame& game : pool)
      if (game.Elo >= lower && game.Elo <= upper && decks.insert(game.Deck).second) found.push_back(game);
    const bool unlimited = lower == -INFINITY;
    if (int(found.size()) > EloConfig::MinPoolSize() || found.size() >= pool.size() || unlimited) return found;

    float nearest = INFINITY;  // points from the range to the nearest deal outside it
    for (const EloGame& game : pool)
      if (const float distance = std::max(lower - game.Elo, game.Elo - upper); distance > 0)
        nearest = std::min(nearest, distance);
    // Widen by enough steps at once to find at least that deal.
    const float margin = step > 0 ? float(step) * std::ceil(nearest / float(step)) : INFINITY;
    lower -= margin;
    upper += margin;
  }
}

}  // namespace

std::string BaseDynamicDifficultyController::GetModeKey(const std::vector<EloGame>& deckPool) {
  for (const EloGame& game : deckPool)
    if (!Trimmed(game.GameType).empty()) return game.GameType;
  return GameLoopManager::unnamed;
}

const MainGameMode* BaseDynamicDifficultyController::GetNextMainGameMode(const std::vector<int>& last20Games,
                                                                         const std::string& modeKey) {
  if (EnableDDAGameLoop()) {
    const std::optional<std::string> category = GameLoopManager::TryGetNextCategory(difficultyLoop, modeKey);
    const auto phase = category ? Parse<GamePhase>(UpperCase(*category)) : std::nullopt;
    const MainGameMode* bucket = phase ? OnboardingPhaseManager::BucketOf(*phase) : nullptr;
    if (bucket) {
      Log("[DDA] Phase: MAIN {} | 10-game loop | WinRate target: {:.0f}-{:.0f}%", NameOf(*phase),
          bucket->predictedWinRateMin * 100, bucket->predictedWinRateMax * 100);
      return bucket;
    }
  } else {
    GameLoopManager::ClearDebugDisplay();
  }
  return OnboardingPhaseManager::GetNextMainGameDeck(LastDealCategory(), LastGameWon(),
                                                     ELOUtils::CheckWinRate(last20Games, /*configured minimum*/ -1));
}

std::optional<EloGame> BaseDynamicDifficultyController::GetEloGame(const std::vector<EloGame>& deckPool) {
  return GetEloGame(deckPool, GetModeKey(deckPool));
}

std::optional<EloGame> BaseDynamicDifficultyController::GetEloGame(const std::vector<EloGame>& deckPool,
                                                                   const std::string& modeKey) {
  const auto* phase = OnboardingPhaseManager::ProgressOnboardingPhase(LastGameWon(), IsLastGameDailyChallenge());
  return GetEloGameWithoutProgress(deckPool, phase, modeKey);
}

std::optional<EloGame> BaseDynamicDifficultyController::GetEloGameWithoutProgress(
    const std::vector<EloGame>& deckPool, const OnBoardingGameMode* currentOnboardingPhase,
    const std::string& modeKey) {
  const PhaseBand* phase = currentOnboardingPhase;
  if (!phase || OnboardingPhaseManager::OnboardingDone()) {
    phase = GetNextMainGameMode(Last20Games(), modeKey);
    if (!phase) return {};
  } else {
    Log("[DDA] current onboarding phase: {}__{}", OnboardingPhaseManager::OnboardingEvent(), LastGameWon() ? "W" : "L");
    const int games = QvPrefs::GetInt("tutorialGamePlayed") + 1;
    QvPrefs::SetInt("tutorialGamePlayed", games);
    Log("[DDA] onboarding games played: {}", games);
  }
  QvPrefs::SetInt(dealtPhaseKey, int(phase->category));
  SetLastGameWon(false);  // until the player wins it

  std::vector<EloGame> candidates = Candidates(deckPool, *phase);
  if (candidates.empty()) return {};
  StandardModule::ExtensionMethods::Shuffle(candidates);
  const auto isNew = [&](const EloGame& game) { return !Contains(last20ShuffledGames, game.Deck); };
  const auto fresh = std::find_if(candidates.begin(), candidates.end(), isNew);
  const EloGame& pick = fresh == candidates.end() ? candidates.back() : *fresh;
  Remember(pick);
  return pick;
}

void BaseDynamicDifficultyController::Remember(const EloGame& game) {
  last20ShuffledGames.push_back(game.Deck);
  if (last20ShuffledGames.size() > recentDealsKept) last20ShuffledGames.erase(last20ShuffledGames.begin());
  QvPrefs::SetString(recentDealsKey, JsonText(last20ShuffledGames));
  QvPrefs::SetFloat(dealtEloKey, game.Elo);
}

void BaseDynamicDifficultyController::InitLast20ShuffledGames() {
  const std::string saved = QvPrefs::GetString(recentDealsKey);
  if (saved.empty()) return;
  Guard("[DDA] recent deals", [&] { FromText(saved, "[DDA] recent deals", last20ShuffledGames); });
}

}  // namespace StandardModules::DynamicDifficulty::Generic
