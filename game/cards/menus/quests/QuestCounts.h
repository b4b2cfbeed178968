#pragma once
#include "game/Game.h"

struct MatchSummary;
enum class ChestOrigin : int;

// Counts what happens in the game towards the quests. Belongs on the object that all scenes of the card game keep.
// Features without an event call QuestManager themselves: deals and the exchange.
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
