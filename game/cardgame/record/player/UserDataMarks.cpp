/*
 * Purchase, check-in, tutorial, grant and co-op marks of UserData, each passing its own name to
 * NotBuilt. The queries end in false, 0 or an empty string, and no setter here changes what the
 * matching query answers. Neither userDataInfo nor an argument is read.
 */
#include "game/cardgame/record/player/UserData.h"

// Takes a pointer where the neighbouring item methods take references. It is not dereferenced
// here, so null gives the same 0 as a real item.
int UserData::GetPurchaseCount(const IAPItem*) const {
  NotBuilt("UserData::GetPurchaseCount");
  return 0;
}
// Counts by text ID instead of by item; the two counts are separate methods and neither calls the
// other.
int UserData::GetUniqueIdPurchaseCount(const std::string&) const {
  NotBuilt("UserData::GetUniqueIdPurchaseCount");
  return 0;
}
void UserData::AddPurchasedItem(const IAPItem&) { NotBuilt("UserData::AddPurchasedItem"); }
bool UserData::IapItemHasBeenOffered(const IAPItem&) const {
  NotBuilt("UserData::IapItemHasBeenOffered");
  return false;
}
void UserData::AddOfferedIapItem(const IAPItem&, bool) { NotBuilt("UserData::AddOfferedIapItem"); }
bool UserData::HasReceivedCheckInReward(int) const {
  NotBuilt("UserData::HasReceivedCheckInReward");
  return false;
}
// The bool is the caller's only answer from this call, and it is false for any reward and day.
bool UserData::RequestDailyCheckInReward(const DailyCheckInRewardInfo&, int) {
  NotBuilt("UserData::RequestDailyCheckInReward");
  return false;
}
// The tutorial marks are int rather than bool, in the setters as well, so callers should not
// assume that only 0 and 1 occur.
int UserData::Tut1Complete() const {
  NotBuilt("UserData::Tut1Complete");
  return 0;
}
void UserData::SetTut1Complete(int) { NotBuilt("UserData::SetTut1Complete"); }
int UserData::Tut2Complete() const {
  NotBuilt("UserData::Tut2Complete");
  return 0;
}
void UserData::SetTut2Complete(int) { NotBuilt("UserData::SetTut2Complete"); }
int UserData::Tut3Complete() const {
  NotBuilt("UserData::Tut3Complete");
  return 0;
}
void UserData::SetTut3Complete(int) { NotBuilt("UserData::SetTut3Complete"); }
int UserData::CoopTutComplete() const {
  NotBuilt("UserData::CoopTutComplete");
  return 0;
}
void UserData::SetCoopTutComplete(int) { NotBuilt("UserData::SetCoopTutComplete"); }
int UserData::SkipQuestTutorial() const {
  NotBuilt("UserData::SkipQuestTutorial");
  return 0;
}
int UserData::SkipUpgradeTutorial() const {
  NotBuilt("UserData::SkipUpgradeTutorial");
  return 0;
}
// The four grant queries work alone: each has its own label and ends in 0.
int UserData::RedditGrantClaimed() const {
  NotBuilt("UserData::RedditGrantClaimed");
  return 0;
}
int UserData::DiscordGrantClaimed() const {
  NotBuilt("UserData::DiscordGrantClaimed");
  return 0;
}
int UserData::WhatsappGrantClaimed() const {
  NotBuilt("UserData::WhatsappGrantClaimed");
  return 0;
}
int UserData::TiktokGrantClaimed() const {
  NotBuilt("UserData::TiktokGrantClaimed");
  return 0;
}
int UserData::CoopModeCount() const {
  NotBuilt("UserData::CoopModeCount");
  return 0;
}
int UserData::MaxCoopMode() const {
  NotBuilt("UserData::MaxCoopMode");
  return 0;
}
// Returns text, not a number, and here the text is empty, so a caller that turns it into ticks
// must handle empty input first.
std::string UserData::LastCoopModeTicks() const {
  NotBuilt("UserData::LastCoopModeTicks");
  return {};
}
int UserData::GoalTarget() const {
  NotBuilt("UserData::GoalTarget");
  return 0;
}
// The int 0 converts to 0.0f on return.
float UserData::VersionPlayed() const {
  NotBuilt("UserData::VersionPlayed");
  return 0;
}
