/*
 * Trophy and arena members of UserData, which pass their own name to NotBuilt and leave the stored
 * counts alone. The queries end in 0 or false.
 */
#include "game/cardgame/record/player/UserData.h"

// Takes the record as a parameter instead of using a UserData's own, though its fields are not
// read here.
int UserData::TotalTrophies(const UserDataInfo&) {
  NotBuilt("UserData::TotalTrophies");
  return 0;
}
void UserData::IncrementTrophyCount(int, int) { NotBuilt("UserData::IncrementTrophyCount"); }
void UserData::UpdateArenaTrophyCount(int, int) { NotBuilt("UserData::UpdateArenaTrophyCount"); }
void UserData::SetTotalTrophyAmount(int) { NotBuilt("UserData::SetTotalTrophyAmount"); }
void UserData::CheckCurrentArena(bool) { NotBuilt("UserData::CheckCurrentArena"); }
void UserData::SetTrophyRecord(int, int) { NotBuilt("UserData::SetTrophyRecord"); }
bool UserData::HasReceivedReward(int) const {
  NotBuilt("UserData::HasReceivedReward");
  return false;
}
void UserData::RequestReward(int, const TrophyRewardInfo&) { NotBuilt("UserData::RequestReward"); }
void UserData::ResetReceivedRewards(int, int) { NotBuilt("UserData::ResetReceivedRewards"); }
// Answers false without going through HasReceivedReward.
bool UserData::CanClaimTrophyReward() const {
  NotBuilt("UserData::CanClaimTrophyReward");
  return false;
}
