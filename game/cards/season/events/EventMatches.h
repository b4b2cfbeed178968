#pragma once
#include "game/Game.h"

struct MatchSummary;

// Updates the player's events after a match. Each guest won gives a point in the current point event, except in custom
// matches. After a match of the event Mirror Street, the player gets a new line-up. Attached to the object that
// persists across all scenes of the card game, because the menu isn't loaded then.
class EventMatches : public Component {
 public:
  void OnEnable() override;
  MEMBERS(EventMatches, Component)

 private:
  void OnMatchEnded(const MatchSummary& match);
};
