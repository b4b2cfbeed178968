#pragma once
#include "game/cards/record/matches/MatchType.h"

// What sets one kind of match apart from the others. All of it is said here.
struct MatchRules {
  enum class Entry { Free, Coins, PlayTogether };
  enum class Cards {
    Made,      // for the opponent, to fit the player
    FromRoom,  // of the other player
    OfEvent,   // the player's by the event, the opponent's made at its levels
    Kept       // as they are
  };
  Entry entry = Entry::Coins;
  Cards cards = Cards::Made;
  bool ranked = false;    // trophies and the streak are at stake
  bool together = false;  // both players feed the streets
  bool online = false;
  bool guided = false;  // a first match

  static MatchRules Of(MatchType type);
};
