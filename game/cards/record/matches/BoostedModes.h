#pragma once
#include "game/Game.h"

enum class MatchType : int;

enum class BoostMode { PVP, Coop };  // nothing offers Coop so far

// Which types of match pay more for the next win.
struct BoostedModes {
  static inline Event<BoostMode, bool> OnGameModeBoosted;

  static bool GetGameModeBoosted(BoostMode mode);
  static void SetGameModeBoosted(BoostMode mode, bool value);
  static bool GetMatchTypeIsBoosted(MatchType matchType);
};
