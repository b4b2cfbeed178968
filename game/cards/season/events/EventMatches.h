#pragma once
#include "game/Game.h"

struct MatchSummary;

// Updates the events after a match, while the menu isn't loaded: each crowd won is a point in the current point event,
// except in custom matches, and in Mirror Street the player gets a new line-up. Attached to the object that is kept
// across scenes.
class EventMatches : public Component {
 public:
  void OnEnable() override;
  MEMBERS(EventMatches, Component)

 private:
  void OnMatchEnded(const MatchSummary& match);
};
