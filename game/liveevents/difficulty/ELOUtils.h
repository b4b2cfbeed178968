#pragma once
#include <vector>

namespace StandardModules::DynamicDifficulty::Generic {

// Player and deal both have a rating; the difference tells how likely the player is to win.
struct ELOUtils {
  static float PredictedWinRate(float playerElo, float deckElo);  // 0 to 1
  // The player's rating after a game; `scale` is 1 for an ordinary one.
  static float NewElo(float playerElo, float deckElo, float K, bool won, float scale);
  static float GetTargetedElo(float playerElo, float winrate);  // of the deal that he wins so often
  // Of results 1 and 0; −1 is an empty place. A negative minimum is the configured one. With fewer games: the default.
  static float CheckWinRate(const std::vector<int>& lastNGames, int minGamePlayed);
};

}  // namespace StandardModules::DynamicDifficulty::Generic
