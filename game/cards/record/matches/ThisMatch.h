#pragma once
#include "game/cards/record/matches/MatchType.h"

// The state of the match that is being set up, played or settled. Many classes read it, and GameController writes it.
class MatchFacts {
 public:
  MatchType matchType = MatchType::New;
  int SpecialEventID = 0;             // an EventID; 0 or −1: none
  int guestsWon = 0, streetsFed = 0;  // counted by the scene of the match
  const MatchupList& Matchup() const { return _matchup; }
  // Returns the player's or the opponent's cards. Only correct once the match has an opponent. Until then, use
  // LineUps::GetUserRoster.
  MatchupList GetMatchupRoster(bool isPlayer) const {
    const auto half = ptrdiff_t(_matchup.size() / 2);
    const auto start = _matchup.begin() + (isPlayer ? 0 : half);
    return {start, start + half};
  }
  ChestFTUEState ChestFTUECurrentState() const { return chestFTUEstate; }

 protected:
  MatchupList _matchup;
  ChestFTUEState chestFTUEstate = ChestFTUEState::ShowFirstChest;
};

const MatchFacts& ThisMatch();  // default values while the card game is not running
