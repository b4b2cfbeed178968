// How a match changes the player's trophies. The start takes what a loss would cost, and a win returns it.
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/controller/MatchGuidance.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/startup/QvGameManager.h"

int GameController::GetTrophiesForWinStreak(int winStreak, bool isWinStreakForTrophiesActive) {
  constexpr int perWin = 2, mostForStreak = 10;
  return isWinStreakForTrophiesActive ? std::clamp(perWin * (winStreak - 1), 0, mostForStreak) : 0;
}

int GameController::TrophiesForPresentStreak() {
  const QvGameManager* manager = QvGameManager::IfAvailable();
  return GetTrophiesForWinStreak(UserData::Instance ? UserData::Instance->WinStreak() : 0,
                                 !manager || manager->AdditionalTrophiesForWinStreak);
}

bool GameController::IsTrophyDeductionAllowed(MatchType setmatchType) {
  return MatchIsPvP(setmatchType) && !IsInCustomMatch();
}

void GameController::GameStartDeductTrophies(MatchType setmatchType) {
  gameStartTrophyDeduct = 0;
  UserData* user = UserData::Instance.Get();
  if (!user) return;
  // Stored before the start changes them: the result is compared with these trophies, and a win continues this streak.
  previousTrophies = user->TotalTrophies();
  pregameWinStreak = user->WinStreak();
  if (!IsTrophyDeductionAllowed(setmatchType)) return;

  user->SetWinStreak(0);
  user->IncrementTrophyCount(CalculateGameOverTrophyDiff(MatchResult::Lose), currentArena ? currentArena->id : -1);
  // This can be less than a loss costs, since trophies never drop below zero.
  gameStartTrophyDeduct = user->TotalTrophies() - previousTrophies;
}

GameController::Trophies GameController::TrophiesAtStake() const {
  if (!currentArena) return {};
  Trophies stake{currentArena->trophyWin, currentArena->trophyLose};
  const Arena* arenas = Arena::instance.Get();
  UserData* user = UserData::Instance.Get();
  if (!arenas || !user) return stake;

  const size_t id = size_t(currentArena->id);
  if (arenas->stopTrophiesAboveArenaMax && id < arenas->arenas.size() && id < user->ArenaTrophies().size()) {
    const ArenaInfo& arena = arenas->arenas[id];
    const int arenaTrophies = user->ArenaTrophies()[id];
    // A win also returns what the start has taken, and that has to fit in as well.
    const int maxWin = arena.trophyMax - (arena.trophyMin + arenaTrophies) + arena.trophyLose;
    stake.win = std::min(stake.win, std::max(0, maxWin));
    stake.lose = std::max(stake.lose, -arenaTrophies);
  }
  if (arenas->randomTrophyGrant && OpponentProfile::Instance && LineUps::Instance) {
    const int deviation = LineUps::Instance->enemyTrophyDeviation;
    const int ahead = user->TotalTrophies() + deviation - OpponentProfile::Instance->trophies;
    // 0 if the opponent is ahead by the whole deviation, 1 if the player is.
    const float fraction = std::clamp(float(ahead) / float(std::max(2 * deviation, 1)), 0.f, 1.f);
    const auto between = [&](int from, int to) { return int(float(from) + float(to - from) * fraction); };
    stake.win = between(arenas->trophyWinMax, arenas->trophyWinMin);
    stake.lose = between(arenas->trophyLoseMin, arenas->trophyLoseMax);
  }
  return stake;
}

int GameController::CalculateGameOverTrophyDiff(MatchResult matchResult) {
  if (IsCoopGame() || IsInCustomMatch()) return 0;
  const Trophies stake = TrophiesAtStake();
  trophyWin = stake.win;
  trophyLose = stake.lose;
  MatchGuidance& guides = ThisGuidance();
  if (matchResult == MatchResult::Win && guides.OverrideTrophyGain()) trophyWin = guides.GetTrophyGain();
  if (matchResult == MatchResult::Lose && guides.OverrideTrophyLoss()) trophyLose = guides.GetTrophyLoss();

  if (matchResult == MatchResult::Lose) return trophyLose;
  return matchResult == MatchResult::Win ? trophyWin + TrophiesForPresentStreak() : 0;
}

int GameController::PreviewTrophyDiff(MatchResult matchResult) const {
  if (IsCoopGame() || IsInCustomMatch()) return 0;
  const Trophies stake = TrophiesAtStake();
  if (matchResult == MatchResult::Lose) return stake.lose;
  return matchResult == MatchResult::Win ? stake.win : 0;
}
