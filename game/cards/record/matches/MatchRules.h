#pragma once
#include "game/cards/record/matches/MatchType.h"

// How match types differ.
struct MatchRules {
  enum class Entry { Free, Coins, PlayTogether };
  enum class Cards {
    Made,      // generated for the opponent, to match the player's
    FromRoom,  // those of the other player
    OfEvent,   // the player's are set by the event, the opponent's generated at its levels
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
