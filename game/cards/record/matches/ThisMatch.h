#pragma once
#include "game/cards/record/matches/MatchType.h"

// Facts about the match that is being set up, played or settled. Many read them, and GameController writes them.
class MatchFacts {
 public:
  MatchType matchType = MatchType::New;  // changed by SetMatchType alone
  int SpecialEventID = 0;                // an EventID; 0 or −1: none
  int crowdsWon = 0, streetsFed = 0;     // the match's scene counts them
  const MatchupList& Matchup() const { return _matchup; }
  // One half of all cards of the match, so there must be an opponent. Before, ask LineUps::GetUserRoster.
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

const MatchFacts& ThisMatch();  // as long as nobody plays cards: the values above
