/*
 * Defines the saving, loading and comparing of the player's data, and the access to its special
 * events. Most bodies pass their names to NotBuilt; UserSpecialEventsDataDict works on
 * userDataInfo itself. Of the lifecycle hooks only OnCreate makes a call, the others are empty.
 */
#include "game/cardgame/record/player/UserData.h"

REGISTER(UserData)

void UserData::SaveUserData(bool) { NotBuilt("UserData::SaveUserData"); }
void UserData::LoadUserData(bool, bool) { NotBuilt("UserData::LoadUserData"); }
void UserData::SetUserDataFromJson(const std::string&) { NotBuilt("UserData::SetUserDataFromJson"); }
std::string UserData::GetUserDataJson() {
  NotBuilt("UserData::GetUserDataJson");
  return {};
}
void UserData::SaveUserDataFromJson(const std::string&, bool) { NotBuilt("UserData::SaveUserDataFromJson"); }
void UserData::SaveUserDataFromJsonStorageController(const std::string&, bool) {
  NotBuilt("UserData::SaveUserDataFromJsonStorageController");
}
// Always false, even for equal data, and the string passed by reference is left as the caller had
// it.
bool UserData::EqualsUserData(const UserDataInfo&, std::string&) const {
  NotBuilt("UserData::EqualsUserData");
  return false;
}
void UserData::InvokeListeners() { NotBuilt("UserData::InvokeListeners"); }
// The map is optional and is made on first use: if it is absent, emplace() puts in an empty one
// and gives a reference to it, otherwise the existing one is taken. Both branches name the stored
// map, so nothing is copied before Marked gets it. Even a caller that only wants to read therefore
// leaves a map behind, so test userSpecialEventsData itself to learn whether there was one.
OrderedMap<EventID, UserSpecialEventsData>& UserData::UserSpecialEventsDataDict() {
  return Marked(userDataInfo.userSpecialEventsData ? *userDataInfo.userSpecialEventsData
                                                   : userDataInfo.userSpecialEventsData.emplace(),
                {});
}
void UserData::SendSlackNotificationIfBattlePassDisappeared() {
  NotBuilt("UserData::SendSlackNotificationIfBattlePassDisappeared");
}
void UserData::UpdateBattlePassOnFirebaseMonitoringDb() {
  NotBuilt("UserData::UpdateBattlePassOnFirebaseMonitoringDb");
}
void UserData::ResetOverrides() { NotBuilt("UserData::ResetOverrides"); }

void UserData::OnCreate() { NotBuilt("UserData::OnCreate"); }
// This hook and the four after it do nothing, so starting, disabling, destroying, pausing and
// quitting leave userDataInfo as it is.
void UserData::OnStart() {}
void UserData::OnDisable() {}
void UserData::OnDestroy() {}
void UserData::OnPause(bool) {}
void UserData::OnQuit() {}
