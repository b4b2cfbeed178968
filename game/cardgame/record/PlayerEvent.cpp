/*
 * Defines the members of PlayerEvent that concern granted rewards, one for each kind of reward
 * description. The description comes by const reference, so it is neither copied nor changed, and
 * the bodies do no more than pass their qualified names to NotBuilt.
 */
#include "game/cardgame/record/PlayerEvent.h"

void PlayerEvent::GrantTrophyReward(int, int, const TrophyRewardInfo&, int) {
  NotBuilt("PlayerEvent::GrantTrophyReward");
}
void PlayerEvent::GrantPassReward(int, int, const BattlePassRewardInfo&, int) {
  NotBuilt("PlayerEvent::GrantPassReward");
}
void PlayerEvent::GrantCheckInReward(int, int, int, const DailyCheckInRewardInfo&, int) {
  NotBuilt("PlayerEvent::GrantCheckInReward");
}
void PlayerEvent::GrantPointEventReward(int, int, const PointEventRewardInfo&, int) {
  NotBuilt("PlayerEvent::GrantPointEventReward");
}
void PlayerEvent::GrantEventReward(EventID, int, int, const EventRewardInfo&, int) {
  NotBuilt("PlayerEvent::GrantEventReward");
}
