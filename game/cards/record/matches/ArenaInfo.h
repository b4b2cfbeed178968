#pragma once
#include "game/Game.h"

// The road in one round, where matches are driven. An arena's tile shows power-ups (x), traffic (z), off-road (both).
struct RoundInfo {
  int roundId = 0;
  float xMin = 0, xMax = 0, zMin = 0, zMax = 0;
};
FIELDS(RoundInfo, roundId, xMin, xMax, zMin, zMax)

// One league: when it opens, what a match there costs and pays. The default is a match that costs and pays nothing.
struct ArenaInfo {
  static constexpr int prizePerStake = 2;  // coins that a win pays for each staked one, which comes back, too

  int id = 0;  // its place in the catalogue
  std::string name;
  int trophyWin = 0;
  int trophyLose = 0;      // negative
  int betAmount = 0;       // coins, paid at the start
  int trophyMin = 0;       // trophies with which it opens
  int trophyMax = 0;       // how many trophies the arena itself can hold
  int targetWPercent = 0;  // how often a player should win here
  int minGkLevel = 0;      // 1: its tile warns of oncoming traffic
  std::string image;       // a picture in Sprites/Arenas
  std::string displayName;
  std::vector<RoundInfo> roundInfo;
  bool skipArenaScreen = false, multiplayer = false;
  std::string arenaColorMain, arenaColorAccent;
  int coinGrantWinMin = 0, coinGrantWinMax = 0;  // extra coins for a win; 0 in either: none
  bool tutorialReplay = false;                   // a practice match, which counts nowhere

  std::string Name() const;  // in the player's language
  std::string Line() const;  // the line below its name, translated too
};
FIELDS(ArenaInfo, id, name, trophyWin, trophyLose, betAmount, trophyMin, trophyMax, targetWPercent, minGkLevel, image,
       displayName, roundInfo, skipArenaScreen, multiplayer, arenaColorMain, arenaColorAccent, coinGrantWinMin,
       coinGrantWinMax, tutorialReplay)
