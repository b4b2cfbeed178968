#pragma once
#include "game/Game.h"

// One round of a match on a road. Only the arena's tile uses these values, to choose its icons: power-ups if xMin is
// above 0, more traffic the higher zMin is, and off-road if both xMax and zMax of the first round are above 0.
struct RoundInfo {
  int roundId = 0;
  float xMin = 0, xMax = 0, zMin = 0, zMax = 0;
};
FIELDS(RoundInfo, roundId, xMin, xMax, zMin, zMax)

// An arena: when it opens, and what a match there costs and pays. By default a match costs and pays nothing.
struct ArenaInfo {
  static constexpr int prizePerStake = 2;  // prize for each coin staked; the winner also gets the stake back

  int id = 0;  // index in the catalogue
  std::string name;
  int trophyWin = 0;
  int trophyLose = 0;      // negative
  int betAmount = 0;       // coins, paid at the start
  int trophyMin = 0;       // trophies needed to open it
  int trophyMax = 0;       // how many trophies the player can collect in this arena
  int targetWPercent = 0;  // target win rate in percent
  int minGkLevel = 0;      // 1: its tile warns of oncoming traffic
  std::string image;       // a picture in Sprites/Arenas
  std::string displayName;
  std::vector<RoundInfo> roundInfo;
  bool skipArenaScreen = false, multiplayer = false;
  std::string arenaColorMain, arenaColorAccent;
  int coinGrantWinMin = 0, coinGrantWinMax = 0;  // extra coins for a win; none if either is 0
  bool tutorialReplay = false;                   // a practice match, which doesn't count

  std::string Name() const;  // in the player's language
  std::string Line() const;  // the line below the name, also translated
};
FIELDS(ArenaInfo, id, name, trophyWin, trophyLose, betAmount, trophyMin, trophyMax, targetWPercent, minGkLevel, image,
       displayName, roundInfo, skipArenaScreen, multiplayer, arenaColorMain, arenaColorAccent, coinGrantWinMin,
       coinGrantWinMax, tutorialReplay)
