#pragma once
#include "game/Game.h"
#include "game/cards/record/matches/MatchType.h"

// One entry of the match history. The stored names call a card a tower, and a street a wave. Life and loadout are
// always 0 so far, and the lists of each card's performance are empty.
struct MatchData {
  bool assigned = false;  // the match has ended
  int type = 0;           // a MatchType
  int result = 0;         // a MatchResult
  std::string playerName, opponentName;
  int waveCount = 0;  // streets fed in a co-op match
  int playerTrophies = 0, opponentTrophies = 0;
  int trophyDiff = 0;
  int playerLife = 0, opponentLife = 0;
  int playerExp = 0, playerLoadout = 0;
  float playerCrit = 0;
  int opponentExp = 0, opponentLoadout = 0;
  float opponentCrit = 0;
  std::vector<int> playerTowerIDs, playerTowerLevels, playerTowerPerks;
  std::vector<int> playerPerformanceID;
  std::vector<float> playerTowerDamage;
  std::vector<int> playerTowerPercent;
  std::vector<int> opponentTowerIDs, opponentTowerLevels, opponentTowerPerks;
  std::vector<int> opponentPerformanceID;
  std::vector<float> opponentTowerDamage;
  std::vector<int> opponentTowerPercent;
  bool isP1Vip = false, isP2Vip = false;
  int opponentAvatar = 0;

  void ResetVars();
  void OnStartMatchmaking() { waveCount = 0; }
  void SetTrophyDiff(int value) { trophyDiff = value; }
  void SetMatchResult(int value) { result = value; }
  void SetMatchType(int value) { type = value; }
  void ClearTowerPerformanceLists();
  void AddPlayerTowerPerformance(int ID, float damage, int percent);
  void AddOpponentTowerPerformance(int ID, float damage, int percent);
};
FIELDS(MatchData, assigned, type, result, playerName, opponentName, waveCount, playerTrophies, opponentTrophies,
       trophyDiff, playerLife, opponentLife, playerExp, playerLoadout, playerCrit, opponentExp, opponentLoadout,
       opponentCrit, playerTowerIDs, playerTowerLevels, playerTowerPerks, playerPerformanceID, playerTowerDamage,
       playerTowerPercent, opponentTowerIDs, opponentTowerLevels, opponentTowerPerks, opponentPerformanceID,
       opponentTowerDamage, opponentTowerPercent, isP1Vip, isP2Vip, opponentAvatar)
