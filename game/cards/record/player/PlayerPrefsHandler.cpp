#include "game/cards/record/player/PlayerPrefsHandler.h"

#include "game/cards/record/player/UserData.h"
#include "game/shared/save/QvPrefs.h"

namespace {

constexpr const char* everShownKey = "IsTutorialEverShown";

template <class T>
T FromUserData(T (UserData::*get)() const) {
  return UserData::Instance ? (UserData::Instance.Get()->*get)() : T();
}

// UserDataMarks.cpp reads the same key as long as the save data has no value.
void StoreInBoth(const char* key, int value, void (UserData::*set)(int)) {
  QvPrefs::SetInt(key, value);
  if (UserData::Instance) (UserData::Instance.Get()->*set)(value);
}

}  // namespace

PlayerPrefsHandler* PlayerPrefsHandler::Instance() {
  static PlayerPrefsHandler instance;
  return &instance;
}

// --- Guides

// DeviceKeys.h also lists these keys, so add new ones there, too.

int PlayerPrefsHandler::TutorialOneComplete() const { return FromUserData(&UserData::Tut1Complete); }
void PlayerPrefsHandler::SetTutorialOneComplete(int value) {
  StoreInBoth("tut1complete", value, &UserData::SetTut1Complete);
}
int PlayerPrefsHandler::TutorialTwoComplete() const { return FromUserData(&UserData::Tut2Complete); }
void PlayerPrefsHandler::SetTutorialTwoComplete(int value) {
  StoreInBoth("tut2complete", value, &UserData::SetTut2Complete);
}
int PlayerPrefsHandler::TutorialThreeComplete() const { return FromUserData(&UserData::Tut3Complete); }
int PlayerPrefsHandler::CoopTutorialComplete() const { return FromUserData(&UserData::CoopTutComplete); }
int PlayerPrefsHandler::IsTutorialEverShown() const {
  const bool known = UserData::Instance && UserData::Instance->TutorialProgress().HasData(everShownKey);
  return known ? UserData::Instance->TutorialProgress().GetTutorialCompletion(everShownKey)
               : QvPrefs::GetInt(everShownKey, -1);
}
void PlayerPrefsHandler::SetIsTutorialEverShown(int value) {
  QvPrefs::SetInt(everShownKey, value);
  if (UserData::Instance) UserData::Instance->TutorialProgress().UpdateTutorialCompletion(everShownKey, value);
}
void PlayerPrefsHandler::SetSkipUpgradeTutorial(bool value) {
  StoreInBoth("skipTutUpgradeStep", value, &UserData::SetSkipUpgradeTutorial);
}
bool PlayerPrefsHandler::SkipQuestTutorial() const { return FromUserData(&UserData::SkipQuestTutorial) == 1; }
void PlayerPrefsHandler::SetSkipQuestTutorial(bool value) {
  StoreInBoth("skipTutQuestStep", value, &UserData::SetSkipQuestTutorial);
}

// --- Co-op matches

int PlayerPrefsHandler::MaxCoopMode() const { return FromUserData(&UserData::MaxCoopMode); }
void PlayerPrefsHandler::SetMaxCoopMode(int value) { StoreInBoth("MaxCoopMode", value, &UserData::SetMaxCoopMode); }
int PlayerPrefsHandler::CoopModeCount() const { return FromUserData(&UserData::CoopModeCount); }
void PlayerPrefsHandler::SetCoopModeCount(int value) {
  StoreInBoth("CoopModeCount", value, &UserData::SetCoopModeCount);
}
void PlayerPrefsHandler::DeductCoopTurnCount() {
  if (CoopModeCount() > 0) SetCoopModeCount(CoopModeCount() - 1);
}
std::string PlayerPrefsHandler::LastCoopModeTicks() const { return FromUserData(&UserData::LastCoopModeTicks); }
void PlayerPrefsHandler::SetLastCoopModeTicks(const std::string& ticks) {
  QvPrefs::SetString("LastCoopModePlayedTicks", ticks);
  if (UserData::Instance) UserData::Instance->SetLastCoopModeTicks(ticks);
}
int PlayerPrefsHandler::GoalTarget() const { return FromUserData(&UserData::GoalTarget); }
void PlayerPrefsHandler::SetGoalTarget(int value) {
  QvPrefs::SetInt("goalTarget", value);
  if (!UserData::Instance) return;
  UserData::Instance->userDataInfo.goalTarget = value;
  UserData::Instance->SaveUserData(true);
  UserData::FireGoalProgressChangeEvent();
}

// --- Others

float PlayerPrefsHandler::VersionPlayed() const { return FromUserData(&UserData::VersionPlayed); }
void PlayerPrefsHandler::SetVersionPlayed(float version) {
  QvPrefs::SetFloat("versionPlayed", version);  // MenuTutorialController.cpp reads this key, too
  if (UserData::Instance) UserData::Instance->SetVersionPlayed(version);
}
bool PlayerPrefsHandler::SeenPassUnlockAnim() const { return QvPrefs::GetInt("passUnlocked") == 1; }
void PlayerPrefsHandler::SetSeenPassUnlockAnim(bool value) { QvPrefs::SetInt("passUnlocked", value); }
bool PlayerPrefsHandler::RedditGrantClaimed() const { return FromUserData(&UserData::RedditGrantClaimed) == 1; }
void PlayerPrefsHandler::SetRedditGrantClaimed(bool value) {
  StoreInBoth("RedditGrantClaimed", value, &UserData::SetRedditGrantClaimed);
}
bool PlayerPrefsHandler::DiscordGrantClaimed() const { return FromUserData(&UserData::DiscordGrantClaimed) == 1; }
void PlayerPrefsHandler::SetDiscordGrantClaimed(bool value) {
  StoreInBoth("DiscordGrantClaimed", value, &UserData::SetDiscordGrantClaimed);
}
bool PlayerPrefsHandler::WhatsappGrantClaimed() const { return FromUserData(&UserData::WhatsappGrantClaimed) == 1; }
void PlayerPrefsHandler::SetWhatsappGrantClaimed(bool value) {
  StoreInBoth("WhatsappGrantClaimed", value, &UserData::SetWhatsappGrantClaimed);
}
bool PlayerPrefsHandler::TiktokGrantClaimed() const { return FromUserData(&UserData::TiktokGrantClaimed) == 1; }
void PlayerPrefsHandler::SetTiktokGrantClaimed(bool value) {
  StoreInBoth("TiktokGrantClaimed", value, &UserData::SetTiktokGrantClaimed);
}
