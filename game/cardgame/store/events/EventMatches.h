#pragma once
#include "game/Game.h"

struct MatchSummary;

// Does for the events what is due after a match, while no menu exists: each crowd won is a point of the present point
// event, and who plays in Mirror Street gets another line-up. It stands on the object that all scenes keep.
class EventMatches : public Component {
 public:
  void OnEnable() override;
  MEMBERS(EventMatches, Component)

 private:
  void OnMatchEnded(const MatchSummary& match);
};
