#pragma once
#include "game/Game.h"

enum class MatchType : int;

enum class BoostMode { PVP, Coop };  // nothing offers Coop so far

// Remembers for which types of match the player has a boost, which they get for watching an ad. The next win in such a
// match pays more.
struct BoostedModes {
  static inline Event<BoostMode, bool> OnGameModeBoosted;

  static bool GetGameModeBoosted(BoostMode mode);
  static void SetGameModeBoosted(BoostMode mode, bool value);
  static bool GetMatchTypeIsBoosted(MatchType matchType);
};
