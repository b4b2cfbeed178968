#pragma once
#include "game/cards/record/matches/MatchType.h"

// What a match of a certain type costs, where the cards of both sides come from, and what it counts for.
struct MatchRules {
  enum class Entry { Free, Coins, PlayTogether };  // PlayTogether: takes one of the day's co-op matches
  enum class Cards {
    Made,      // generated for the opponent, to match the player's
    FromRoom,  // sent by the other player in the online room
    OfEvent,   // the event sets the player's cards; the opponent's are generated at the event's levels
    Kept       // the same as in the last match
  };
  Entry entry = Entry::Coins;
  Cards cards = Cards::Made;
  bool ranked = false;  // for trophies and the win streak
  bool coop = false;    // co-op: both players feed the streets
  bool online = false;
  bool guided = false;  // one of the first matches, with a guide

  static MatchRules Of(MatchType type);
};
