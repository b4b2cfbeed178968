#pragma once
#include <vector>

namespace StandardModules::DynamicDifficulty::Generic {

// Both the player and a deal have a rating. The difference decides how likely the player is to win.
struct ELOUtils {
  static float PredictedWinRate(float playerElo, float deckElo);  // 0 to 1
  // The player's rating after a game; `scale` is 1 for an ordinary one.
  static float NewElo(float playerElo, float deckElo, float K, bool won, float scale);
  // The rating of a deal that the player wins with this probability.
  static float GetTargetedElo(float playerElo, float winrate);
  // The fraction of games won. Results are 1 (won), 0 (lost) or −1 (not played). Returns the configured default if
  // there are fewer games than the minimum; a negative minimum means the configured one.
  static float CheckWinRate(const std::vector<int>& lastNGames, int minGamePlayed);
};

}  // namespace StandardModules::DynamicDifficulty::Generic
