#pragma once

// What a card is worth within a match.
struct PlayerInfoInGame {
  int cardLevel = 0;  // as PlayerInfoStatic counts levels: from 0
  int aiLogic = 0;    // not used by any match
};
