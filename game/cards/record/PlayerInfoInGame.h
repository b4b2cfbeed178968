#pragma once

// The state of a card within a match.
struct PlayerInfoInGame {
  int cardLevel = 0;  // counted from 0, like PlayerInfoStatic::Level()
  int aiLogic = 0;    // not used by any match
};
