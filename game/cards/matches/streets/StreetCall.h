#pragma once
#include "game/cards/matches/streets/StreetMatch.h"

// The words and sounds that announce the result of a street, and of the match if it is decided.
struct StreetCall {
  static constexpr int closeRace = 1;   // difference in pull, at most
  static constexpr int landslide = 18;  // difference in pull, at least

  std::string hint;    // below the streets; may be empty, like all words here
  std::string reason;  // why the match ends although the trucks were equal; shown before the winner is announced
  std::string words;   // who has won or how, such as "Landslide!"
  int winner = 0;      // whose colour the words have: 1 = the player's, −1 = the other side's
  float seconds = 0;   // how long `reason`, or else `words`, is shown on its own
  std::vector<std::string> sounds;

  static StreetCall Of(const StreetMatch& match, const StreetMatch::Street& played, int me);
};
