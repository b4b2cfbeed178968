#include "game/shared/liveevents/difficulty/EloBracketController.h"

#include "engine/interface/Text.h"
#include "game/shared/liveevents/difficulty/BaseDynamicDifficultyController.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace StandardModules::DynamicDifficulty::Generic {

REGISTER(EloBracketController)
REGISTER(EloWarningPopup)

namespace {

using Divisions = std::vector<EloDivision>;

// Clamps ratings to the lowest and highest bracket. Null in a gap between two, and exactly at the upper end. There must
// be at least one bracket.
const EloDivision* BracketOf(const Divisions& divisions, int elo) {
  for (const EloDivision& division : divisions)
    if (elo >= division.eloMin && elo < division.eloMax) return &division;
  const EloDivision& lowest = *std::ranges::min_element(divisions, {}, &EloDivision::eloMin);
  const EloDivision& highest = *std::ranges::max_element(divisions, {}, &EloDivision::eloMax);
  if (elo < lowest.eloMin) return &lowest;
  return elo > highest.eloMax ? &highest : nullptr;
}

// A player whose first rating is in a gap belongs to the bracket below it.
const EloDivision* BracketBelow(const Divisions& divisions, int elo) {
  const EloDivision* nearest = &*std::ranges::min_element(divisions, {}, &EloDivision::eloMin);
  for (const EloDivision& division : divisions)
    if (division.eloMin <= elo && division.eloMin > nearest->eloMin) nearest = &division;
  LogWarning("[EloBracketController] no bracket holds a rating of {}: {} is the nearest", elo, nearest->name);
  return nearest;
}

}  // namespace

void EloBracketController::OnCreate() {
  StrictSingleton::OnCreate();
  if (!Enabled()) return;  // there is another instance
  BaseDynamicDifficultyController::OnPlayerEloUpdate.Add(this, &EloBracketController::OnEloUpdate);
  if (AssetManager::Available() && !AssetManager::AssetBundlesReady())
    AssetManager::instance()->onAssetBundlesLoaded.Add(this, &EloBracketController::Begin);
  else
    Begin();
}

void EloBracketController::Begin() {
  OnEloUpdate(BaseDynamicDifficultyController::PlayerElo());
  UpdateLastVisualState(currentBracket, int(currentElo));
}

void EloBracketController::OnEloUpdate(float newElo) {
  if (AssetManager::Available() && !AssetManager::AssetBundlesReady())
    return Log("[EloBracketController] OnEloUpdate called but AssetBundles not ready yet - deferring");
  if (currentElo < 0) currentElo = newElo;
  // Pointers to its brackets are kept, so this list must only be filled once per run.
  const Divisions& divisions = EloRankings::Instance().EloDivisions;
  if (divisions.empty()) return;

  const EloDivision* found = BracketOf(divisions, int(newElo));
  if (!currentBracket) currentBracket = found ? found : BracketBelow(divisions, int(newElo));
  UnprocessedEloChanges.push_back({currentBracket, currentElo, newElo});
  if (found && found != currentBracket) {
    currentBracket = found;
    // A player who moves up is also shown climbing from the bottom of the new bracket.
    if (newElo > currentElo) UnprocessedEloChanges.push_back({found, float(found->eloMin), newElo});
    OnBracketChange(*found);
  }
  const int before = int(currentElo);
  currentElo = newElo;
  OnBracketProgressChange(*currentBracket, before, int(newElo));
}

const EloDivision* EloBracketController::GetNextElo(const EloDivision* division) {
  if (!division) division = currentBracket;
  if (!division) return nullptr;
  for (const EloDivision& other : EloRankings::Instance().EloDivisions)
    if (other.eloMin == division->eloMax) return &other;
  return currentBracket;
}

const EloDivision* EloBracketController::GetPreviousElo(const EloDivision* division) {
  if (!division) division = currentBracket;
  if (!division) return nullptr;
  for (const EloDivision& other : EloRankings::Instance().EloDivisions)
    if (other.eloMax == division->eloMin) return &other;
  return currentBracket;
}

int EloBracketController::PredictEloLoss() {
  return int(currentElo) - int(BaseDynamicDifficultyController::GetModifiedElo(false, 1));
}

void EloWarningPopup::Open(Action<> onContinue) {
  this->onContinue = std::move(onContinue);
  SetText(eloWarningText, fmt::format("{} Rating Points", EloBracketController::PredictEloLoss()));
  object->SetActive(true);
}

void EloWarningPopup::OnContinueClick() {
  object->SetActive(false);
  onContinue();
}

}  // namespace StandardModules::DynamicDifficulty::Generic
