#pragma once
#include "engine/base/Members.h"
#include "engine/draw/Texture.h"
#include "game/Game.h"

namespace StandardModules::DynamicDifficulty::Generic {

// A bracket: a named range of ratings. eloMax is exclusive.
struct EloDivision {
  std::string name;  // "BOULEVARD II"
  int number = 1;    // within its rank
  std::shared_ptr<Texture> icon;
  int eloMax = 0, eloMin = 0;
};

// A rank, which is divided into several brackets.
struct Ranking {
  std::string name;
  int eloMin = 0, eloMax = 0, divisions = 0;
  std::vector<std::string> rankIcons;  // one per division
};
FIELDS(Ranking, name, eloMin, eloMax, divisions, rankIcons)

// The ranks that ratings correspond to, from content/resources/EloRankings.json.
struct EloRankings {
  std::vector<Ranking> rankings;
  std::vector<EloDivision> EloDivisions;  // made from `rankings`

  static const EloRankings& Instance();
  void PopulateDivisions();
  static std::string ToRomanNumeral(int number);  // 1 to 5
};
FIELDS(EloRankings, rankings)

}  // namespace StandardModules::DynamicDifficulty::Generic

using StandardModules::DynamicDifficulty::Generic::EloRankings;
