#pragma once
#include <vector>

namespace StandardModules::DynamicDifficulty::Generic {

// Player and deal both have a rating; the difference tells how likely the player is to win.
struct ELOUtils {
  static float PredictedWinRate(float playerElo, float deckElo);  // 0 to 1
  // The player's rating after a game; `scale` is 1 for an ordinary one.
  static float NewElo(float playerElo, float deckElo, float K, bool won, float scale);
  static float GetTargetedElo(float playerElo, float winrate);  // rating of a deal that he wins with this probability
  // The share of games won. A result is 1 or 0, or −1 for an empty place. With fewer games than the minimum it is the
  // configured default; a negative minimum stands for the configured one.
  static float CheckWinRate(const std::vector<int>& lastNGames, int minGamePlayed);
};

}  // namespace StandardModules::DynamicDifficulty::Generic
