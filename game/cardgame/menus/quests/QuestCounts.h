#pragma once
#include "game/Game.h"

struct MatchSummary;

// Moves the quests on by what happens in the game. It stands on the object that all scenes of the card game keep. What
// has no event of its own tells the QuestManager itself: chests, upgrades, deals and the exchange.
class QuestCounts : public Component {
 public:
  void OnEnable() override;
  MEMBERS(QuestCounts, Component)

 private:
  void MatchEnded(const MatchSummary& match);
  void CoinsChanged(int more);
  void RoadClaimed();
};
