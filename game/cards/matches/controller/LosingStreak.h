#pragma once
#include "game/cards/record/matches/MatchType.h"

struct MatchSummary;

// Nobody should lose for an hour: after two lost matches in a row the computer plays like a beginner, and its trucks
// lose a level then and with each further loss, until the player has won again.
struct LosingStreak {
  static bool OpponentPlaysSimply();
  static void WeakenOpponent(MatchupList& matchup);  // changes the opponent's half of it
  static void Remember(const MatchSummary& match);
};
