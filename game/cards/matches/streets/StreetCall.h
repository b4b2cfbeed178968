#pragma once
#include "game/cards/matches/streets/StreetMatch.h"

// What is shouted and heard as a street is decided, and with it perhaps the match.
struct StreetCall {
  static constexpr int closeRace = 1, landslide = 18;  // how far the trucks are apart: at most, at least

  std::string hint;    // below the streets; may be empty, like all words here
  std::string reason;  // why equal trucks end the match, before anybody is told who has won it
  std::string words;
  int winner = 0;     // in whose colour the words stand: 1 the player's, −1 the other's
  float seconds = 0;  // for which the reason, or else the words, stand alone
  std::vector<std::string> sounds;

  static StreetCall Of(const StreetMatch& match, const StreetMatch::Street& played, int me);
};
