/*
 * Reward members of UserData, which pass their own name to NotBuilt and change no balance or
 * collection here. CanAddReward answers false for any reward, and no AddReward overload asks it
 * first.
 */
#include "game/cardgame/record/player/UserData.h"

bool UserData::CanAddReward(const RewardInfo&) {
  NotBuilt("UserData::CanAddReward");
  return false;
}
// The int reference keeps the value the caller gave it. This overload reports the same label as
// the others, so the label does not show which kind of reward was meant.
void UserData::AddReward(const std::string&, int, int, const std::string&, ChestOrigin, int&, const std::string&) {
  NotBuilt("UserData::AddReward");
}
void UserData::AddReward(const TrophyRewardInfo&) { NotBuilt("UserData::AddReward"); }
void UserData::AddReward(const BattlePassRewardInfo&, bool) { NotBuilt("UserData::AddReward"); }
void UserData::AddReward(const DailyCheckInRewardInfo&, int) { NotBuilt("UserData::AddReward"); }
void UserData::AddReward(const PointEventRewardInfo&) { NotBuilt("UserData::AddReward"); }
void UserData::AddReward(EventID, const EventRewardInfo&) { NotBuilt("UserData::AddReward"); }
void UserData::AddReward(const ReferralRewardInfo&) { NotBuilt("UserData::AddReward"); }
void UserData::CheckDraftTutorial() { NotBuilt("UserData::CheckDraftTutorial"); }
