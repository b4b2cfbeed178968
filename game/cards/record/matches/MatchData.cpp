#include "game/cards/record/matches/MatchData.h"

// Doesn't reset the lists, isP1Vip and isP2Vip: they are overwritten at the end of each match.
void MatchData::ResetVars() {
  assigned = false;
  type = result = 0;
  playerName.clear();
  opponentName.clear();
  opponentAvatar = 0;
  waveCount = playerTrophies = opponentTrophies = trophyDiff = 0;
  playerLife = opponentLife = 0;
  playerExp = playerLoadout = opponentExp = opponentLoadout = 0;
  playerCrit = opponentCrit = 0;
}

void MatchData::ClearTowerPerformanceLists() {
  playerPerformanceID.clear();
  playerTowerDamage.clear();
  playerTowerPercent.clear();
  opponentPerformanceID.clear();
  opponentTowerDamage.clear();
  opponentTowerPercent.clear();
}

void MatchData::AddPlayerTowerPerformance(int ID, float damage, int percent) {
  playerPerformanceID.push_back(ID);
  playerTowerDamage.push_back(damage);
  playerTowerPercent.push_back(percent);
}

void MatchData::AddOpponentTowerPerformance(int ID, float damage, int percent) {
  opponentPerformanceID.push_back(ID);
  opponentTowerDamage.push_back(damage);
  opponentTowerPercent.push_back(percent);
}
