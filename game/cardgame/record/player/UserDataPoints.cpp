/*
 * Event point, referral and profile members of UserData, which pass their own name to NotBuilt and
 * leave userDataInfo alone. Requests answer false, and the other queries end in 0, an empty string
 * or a default-built PublicProfile.
 */
#include "game/cardgame/record/player/UserData.h"

void UserData::GrantEventPoints(const std::string&, int) { NotBuilt("UserData::GrantEventPoints"); }
void UserData::SetEventPoints(const std::string&, int) { NotBuilt("UserData::SetEventPoints"); }
int UserData::GetEventPoints(const std::string&) const {
  NotBuilt("UserData::GetEventPoints");
  return 0;
}
// Not const, unlike GetEventPoints, so it cannot be called through a const UserData.
bool UserData::HasReceivedPointEventReward(const std::string&, int) {
  NotBuilt("UserData::HasReceivedPointEventReward");
  return false;
}
bool UserData::RequestPointEventReward(const std::string&, const PointEventRewardInfo&) {
  NotBuilt("UserData::RequestPointEventReward");
  return false;
}
void UserData::ResetDailyCheckinRewardProgress() { NotBuilt("UserData::ResetDailyCheckinRewardProgress"); }
bool UserData::RequestReferralReward(const ReferralRewardInfo&) {
  NotBuilt("UserData::RequestReferralReward");
  return false;
}
std::string UserData::PhotonUserID() {
  NotBuilt("UserData::PhotonUserID");
  return {};
}
// Returned by value, so changes a caller makes to the result stay with the caller.
PublicProfile UserData::Pp() {
  NotBuilt("UserData::Pp");
  return {};
}
void UserData::FireGoalProgressChangeEvent() { NotBuilt("UserData::FireGoalProgressChangeEvent"); }
