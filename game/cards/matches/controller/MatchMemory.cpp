// Adds a match to the match history.
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/matches/MatchHistoryFile.h"
#include "game/cards/record/player/UserData.h"

void GameController::AppendMatchHistory() {
  if (const OpponentProfile* opponent = OpponentProfile::Instance.Get()) {
    matchData.opponentName = opponent->nickname;
    matchData.opponentTrophies = opponent->trophies;
    matchData.opponentAvatar = opponent->avatar;
    matchData.isP2Vip = opponent->isVip;
  }
  if (const UserData* user = UserData::Instance.Get()) {
    matchData.playerName = user->Nickname();
    matchData.isP1Vip = user->IsBattlePassUnlocked();
    matchData.playerTrophies = user->TotalTrophies();
  }
  matchData.playerLife = ProjectControl::GetPlayerLife();
  matchData.opponentLife = ProjectControl::GetOpponentLife();
  matchData.waveCount = ProjectControl::GetCurrentWave() + 1;
  // The defence level is the experience level; the attack level is always 0.
  matchData.playerExp = ProjectControl::GetPlayerDefenceLevel();
  matchData.playerLoadout = ProjectControl::GetPlayerAttackLevel();
  matchData.playerCrit = ProjectControl::GetPlayerCritMultiplier();
  matchData.opponentExp = ProjectControl::GetOpponentDefenceLevel();
  matchData.opponentLoadout = ProjectControl::GetOpponentAttackLevel();
  matchData.opponentCrit = ProjectControl::GetOpponentCritMultiplier();

  const auto storeSide = [&](bool isPlayer, std::vector<int>& ids, std::vector<int>& levels, std::vector<int>& perks) {
    ids.clear();
    levels.clear();
    perks.clear();  // trucks have no perks, but the file format has this list
    for (const auto& [card, state] : GetMatchupRoster(isPlayer)) {
      ids.push_back(card->id);
      levels.push_back(card->LevelToDisplay(state.cardLevel));
    }
  };
  storeSide(true, matchData.playerTowerIDs, matchData.playerTowerLevels, matchData.playerTowerPerks);
  storeSide(false, matchData.opponentTowerIDs, matchData.opponentTowerLevels, matchData.opponentTowerPerks);

  matchData.ClearTowerPerformanceLists();
  for (const auto& card : ProjectControl::GetPlayerPerformance())
    matchData.AddPlayerTowerPerformance(card.cardId, card.damage, int(std::ceil(card.share * 100)));
  for (const auto& card : ProjectControl::GetOpponentPerformance())
    matchData.AddOpponentTowerPerformance(card.cardId, card.damage, int(std::ceil(card.share * 100)));
  MatchHistoryFile::Append(matchData);
}
