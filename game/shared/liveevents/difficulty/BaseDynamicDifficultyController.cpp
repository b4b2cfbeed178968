#include "game/shared/liveevents/difficulty/BaseDynamicDifficultyController.h"

#include "engine/base/Format.h"
#include "game/shared/core/Experiments.h"
#include "game/shared/liveevents/difficulty/DDAGameLoop.h"
#include "game/shared/liveevents/difficulty/ELOUtils.h"
#include "game/shared/liveevents/difficulty/EloRankings.h"
#include "game/shared/liveevents/difficulty/OnboardingPhaseManager.h"
#include "game/shared/liveevents/gameloop/GameLoopManager.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

// The player's rating and results, the switches, and loading the deals.
namespace StandardModules::DynamicDifficulty::Generic {

REGISTER(BaseDynamicDifficultyController)

namespace {
constexpr size_t resultsKept = 20;
constexpr const char *eloKey = "PlayerElo", *playedKey = "EloGamesPlayed", *wonKey = "EloGamesWins",
                     *resultsKey = "Last20Games", *lastWonKey = "LastGameWon", *lastDailyKey = "isLastGameDCForEvent";
}  // namespace

// The first call stores the default, so later changes to that only affect new players.
float BaseDynamicDifficultyController::PlayerElo() {
  const float elo = QvPrefs::GetFloat(eloKey, EloConfig::DefaultPlayerElo());
  return std::isfinite(elo) ? elo : EloConfig::DefaultPlayerElo();
}
void BaseDynamicDifficultyController::SetPlayerElo(float elo) {
  if (!std::isfinite(elo)) return LogError("[DDA] {} is no rating; {} stays", elo, PlayerElo());
  QvPrefs::SetFloat(eloKey, elo);
  OnPlayerEloUpdate(elo);
}
float BaseDynamicDifficultyController::lastPlayedGameElo() { return QvPrefs::GetFloat(dealtEloKey); }
int BaseDynamicDifficultyController::EloGamesPlayed() { return QvPrefs::GetInt(playedKey); }
int BaseDynamicDifficultyController::EloGamesWins() { return QvPrefs::GetInt(wonKey); }
std::vector<int> BaseDynamicDifficultyController::Last20Games() {
  return QvPrefs::GetIntArr(resultsKey, int(resultsKept), -1);
}
bool BaseDynamicDifficultyController::LastGameWon() { return QvPrefs::GetBool(lastWonKey); }
void BaseDynamicDifficultyController::SetLastGameWon(bool won) {
  QvPrefs::SetBool(lastWonKey, won);
  Log("[StockExhaustion] last game state, won? {}", won);
}
bool BaseDynamicDifficultyController::IsLastGameDailyChallenge() { return QvPrefs::GetBool(lastDailyKey); }
void BaseDynamicDifficultyController::SetIsLastGameDailyChallenge(bool isDailyChallenge) {
  QvPrefs::SetBool(lastDailyKey, isDailyChallenge);
  Log("[StockExhaustion] last dc game is {}", isDailyChallenge);
}
GamePhase BaseDynamicDifficultyController::LastDealCategory() { return GamePhase(QvPrefs::GetInt(dealtPhaseKey)); }

float BaseDynamicDifficultyController::GetPlayerWinRate() {
  return ELOUtils::CheckWinRate(Last20Games(), /*configured minimum*/ -1);
}

float BaseDynamicDifficultyController::GetModifiedElo(bool won, float scale) {
  return ELOUtils::NewElo(PlayerElo(), lastPlayedGameElo(), float(EloConfig::KFactor()), won, scale);
}

void BaseDynamicDifficultyController::UpdatePlayerElo(bool won, float scale) {
  if (lastPlayedGameElo() <= 0) return Log("[DDA] last played game doesn't have elo data, skip updating user's elo");
  const float updated = GetModifiedElo(won, scale);
  Log("[DDA] current elo: {} player updated ELO {}", PlayerElo(), updated);
  SetPlayerElo(updated);
}

void BaseDynamicDifficultyController::UpdateGameResult(bool won, bool proceedGameLoop, const std::string& modeKey) {
  if (proceedGameLoop && EnableDDAGameLoop()) {
    if (Trimmed(modeKey).empty())
      GameLoopManager::CommitCurrentSelection();
    else
      GameLoopManager::CommitSelection(difficultyLoop, modeKey);
  }
  std::vector<int> results = Last20Games();
  results.push_back(won);
  if (results.size() > resultsKept) results.erase(results.begin());
  QvPrefs::SetIntArr(resultsKey, results);

  if (won) QvPrefs::SetInt(wonKey, EloGamesWins() + 1);
  QvPrefs::SetInt(playedKey, EloGamesPlayed() + 1);
  Log("[DDA] EloGamesPlayed {}", EloGamesPlayed());
}

bool BaseDynamicDifficultyController::EnableDDA() { return ExperimentValue("EnableDDA") == 1; }
bool BaseDynamicDifficultyController::ShowEloBar() { return ExperimentValue("ShowEloBar") == 1; }
bool BaseDynamicDifficultyController::EnableEloVisualsNoEloLossPopup() {
  return ExperimentValue("EnableEloVisualsNoEloLossPopup") == 1;
}
int BaseDynamicDifficultyController::GameLoopVariant() { return std::max(0, ExperimentValue("GameLoopVariant")); }
bool BaseDynamicDifficultyController::EnableDDAGameLoop() { return EnableDDA() && GameLoopVariant() > 0; }

bool BaseDynamicDifficultyController::EnableELOVisuals() {
  if (cachedEloVisuals) return *cachedEloVisuals;
  const char* missing = nullptr;  // if set, the answer may still change and isn't cached
  if (!QvGameManager::Available())
    missing = "QvGameManager not available";
  else if (!AssetManager::Available())
    missing = "AssetManager not available";
  else if (!AssetManager::AssetBundlesReady())
    missing = "AssetBundles not ready";
  if (missing) {
    Log("[DDA] EnableELOVisuals = false: {}", missing);
    return false;
  }
  const bool wanted = EnableDDA() && (ShowEloBar() || EnableEloVisualsNoEloLossPopup());
  cachedEloVisuals = wanted && !EloRankings::Instance().EloDivisions.empty();
  Log("[DDA] EnableELOVisuals final result: {}", *cachedEloVisuals);
  return *cachedEloVisuals;
}

void BaseDynamicDifficultyController::OnCreate() {
  object->KeepAcrossScenes();
  InitLast20ShuffledGames();
  Run([this]() -> Routine {
    co_await Until([] { return AssetManager::Available(); });
    AssetManager::instance()->onAssetBundlesLoaded.Add(this, &BaseDynamicDifficultyController::OnBundleLoaded);
    if (AssetManager::AssetBundlesReady()) OnBundleLoaded();
  });
}

void BaseDynamicDifficultyController::OnBundleLoaded() {
  if (eloLoadedFromBundle) return Log("[DDA] OnBundleLoaded: bundle data already loaded, skipping");
  OnboardingPhaseManager::LoadConfig();
  eloLoadedFromBundle = LoadFromBundle();
  if (!eloLoadedFromBundle) LoadDataFromResources();
}

bool BaseDynamicDifficultyController::LoadFromBundle() {
  const auto refuse = [](const char* reason) {
    Log("[DDA] OnBundleLoaded: {}, using Resources", reason);
    return false;
  };
  if (!QvGameManager::Available()) return refuse("QvGameManager not available");
  if (!AssetManager::Available()) return refuse("AssetManager not available");
  if (!AssetManager::AssetBundlesReady()) return refuse("AssetBundles not ready");
  const std::string name = AssetManager::GetBundleName(BundleType::Data);
  Bundle* bundle = AssetManager::instance()->GetAssetBundle(name);
  if (!bundle) bundle = AssetManager::instance()->GetAssetBundle(name + std::string(OnDemandBundleName::priorityCopy));
  if (!bundle) return refuse("Data bundle is null");
  if (!LoadDataFromRemote(*bundle)) return refuse("Remote load failed");
  Log("[DDA] OnBundleLoaded: Remote load succeeded, bundle data locked in");
  return true;
}

}  // namespace StandardModules::DynamicDifficulty::Generic
