#pragma once
#include "game/Game.h"

struct MatchSummary;

// Updates the events after a match, while no menu exists: each crowd won is a point of the present point event, and a
// player of Mirror Street gets another line-up. It is on the object that is kept across scenes.
class EventMatches : public Component {
 public:
  void OnEnable() override;
  MEMBERS(EventMatches, Component)

 private:
  void OnMatchEnded(const MatchSummary& match);
};
