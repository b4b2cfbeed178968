/*
 * Battle pass and season members of UserData, each passing its own name to NotBuilt without
 * reading userDataInfo. Queries end in false or 0, and the unlock and request methods return
 * nothing.
 */
#include "game/cardgame/record/player/UserData.h"

void UserData::SetBattlePassPoints(int, bool, bool) { NotBuilt("UserData::SetBattlePassPoints"); }
int UserData::BattlePassTier() const {
  NotBuilt("UserData::BattlePassTier");
  return 0;
}
// Does not derive its result from BattlePassTier; both end in 0 on their own.
int UserData::BattlePassCurrentTierPoints() const {
  NotBuilt("UserData::BattlePassCurrentTierPoints");
  return 0;
}
bool UserData::HasHitBattlePassDailyLimit() const {
  NotBuilt("UserData::HasHitBattlePassDailyLimit");
  return false;
}
void UserData::UpdateBattlePassTimeStamp() { NotBuilt("UserData::UpdateBattlePassTimeStamp"); }
// Answers false for any tier and either value of the flag.
bool UserData::HasReceivedBattlePassReward(int, bool) const {
  NotBuilt("UserData::HasReceivedBattlePassReward");
  return false;
}
void UserData::RequestBattlePassReward(const BattlePassRewardInfo&, bool) {
  NotBuilt("UserData::RequestBattlePassReward");
}
void UserData::UnlockBattlePass(bool) { NotBuilt("UserData::UnlockBattlePass"); }
void UserData::UnlockPlusTiers() { NotBuilt("UserData::UnlockPlusTiers"); }
void UserData::UnlockNextTier() { NotBuilt("UserData::UnlockNextTier"); }
bool UserData::IsNewSeason() const {
  NotBuilt("UserData::IsNewSeason");
  return false;
}
bool UserData::CurrentSeasonProgressIsImprobable() const {
  NotBuilt("UserData::CurrentSeasonProgressIsImprobable");
  return false;
}
// Judges nothing by the date or category passed in; the answer is false for all of them.
bool UserData::IsImpossibleQuestWeek(DateTime, QuestCategory) {
  NotBuilt("UserData::IsImpossibleQuestWeek");
  return false;
}
// Returns a default-built NewSeasonInfo by value and does not ask IsNewSeason, so the caller has
// to make that check.
NewSeasonInfo UserData::NewSeason() {
  NotBuilt("UserData::NewSeason");
  return {};
}
int UserData::RewardBattlePassBonusBank() {
  NotBuilt("UserData::RewardBattlePassBonusBank");
  return 0;
}
int UserData::GetResetTrophies() const {
  NotBuilt("UserData::GetResetTrophies");
  return 0;
}
// Leaves the reference parameter untouched, so callers should initialise their variable before the
// call.
int UserData::GetResetTrophies(int&) const {
  NotBuilt("UserData::GetResetTrophies");
  return 0;
}
