#pragma once
#include "game/cards/record/matches/MatchType.h"

struct MatchSummary;

// Ends losing streaks. After two losses in a row the computer no longer exploits the player's habits and its trucks
// lose a level, plus one for each further loss, until the player wins again. Only ranked matches against the computer
// count.
struct LosingStreak {
  static bool IsOpponentEasy();
  static void WeakenOpponent(MatchupList& matchup);  // lowers the levels in the opponent's half
  static void Remember(const MatchSummary& match);
};
