#pragma once
#include "game/Game.h"

struct MatchSummary;
enum class ChestOrigin : int;

// Counts what happens in the game towards the quests. Lives on the object that persists across all scenes of the card
// game. Deals and the exchange have no events, so they call QuestManager themselves.
class QuestCounts : public Component {
 public:
  void OnEnable() override;
  MEMBERS(QuestCounts, Component)

 private:
  void MatchEnded(const MatchSummary& match);
  void BoostedAfterwards(int coins, int trophies);
  void CoinsChanged(int more);
  void RoadClaimed();
  void CardUpgraded();
  void ChestsOpened(ChestOrigin origin, int count);
};
