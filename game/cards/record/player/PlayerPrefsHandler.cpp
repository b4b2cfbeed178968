#include "game/cards/record/player/PlayerPrefsHandler.h"

#include "game/cards/record/player/UserData.h"
#include "game/shared/save/QvPrefs.h"

namespace {

constexpr const char* everShown = "IsTutorialEverShown";

// Without a record the answer is 0 or an empty text.
template <class T>
T OfRecord(T (UserData::*get)() const) {
  return UserData::Instance ? (UserData::Instance.Get()->*get)() : T();
}

// UserDataMarks.cpp asks the same key while the record holds no value.
void Keep(const char* key, int value, void (UserData::*set)(int)) {
  QvPrefs::SetInt(key, value);
  if (UserData::Instance) (UserData::Instance.Get()->*set)(value);
}

}  // namespace

PlayerPrefsHandler* PlayerPrefsHandler::Instance() {
  static PlayerPrefsHandler instance;
  return &instance;
}

// --- Guides

// RecordsAside.cpp and content/settings/device_keys.json name these keys, too: a new name has to go there as well.

int PlayerPrefsHandler::TutorialOneComplete() const { return OfRecord(&UserData::Tut1Complete); }
void PlayerPrefsHandler::SetTutorialOneComplete(int value) { Keep("tut1complete", value, &UserData::SetTut1Complete); }
int PlayerPrefsHandler::TutorialTwoComplete() const { return OfRecord(&UserData::Tut2Complete); }
void PlayerPrefsHandler::SetTutorialTwoComplete(int value) { Keep("tut2complete", value, &UserData::SetTut2Complete); }
int PlayerPrefsHandler::TutorialThreeComplete() const { return OfRecord(&UserData::Tut3Complete); }
int PlayerPrefsHandler::CoopTutorialComplete() const { return OfRecord(&UserData::CoopTutComplete); }
int PlayerPrefsHandler::IsTutorialEverShown() const {
  const bool known = UserData::Instance && UserData::Instance->TutorialProgress().HasData(everShown);
  return known ? UserData::Instance->TutorialProgress().GetTutorialCompletion(everShown)
               : QvPrefs::GetInt(everShown, -1);
}
void PlayerPrefsHandler::SetIsTutorialEverShown(int value) {
  QvPrefs::SetInt(everShown, value);
  if (UserData::Instance) UserData::Instance->TutorialProgress().UpdateTutorialCompletion(everShown, value);
}
void PlayerPrefsHandler::SetSkipUpgradeTutorial(bool value) {
  Keep("skipTutUpgradeStep", value, &UserData::SetSkipUpgradeTutorial);
}
bool PlayerPrefsHandler::SkipQuestTutorial() const { return OfRecord(&UserData::SkipQuestTutorial) == 1; }
void PlayerPrefsHandler::SetSkipQuestTutorial(bool value) {
  Keep("skipTutQuestStep", value, &UserData::SetSkipQuestTutorial);
}

// --- Matches together

int PlayerPrefsHandler::MaxCoopMode() const { return OfRecord(&UserData::MaxCoopMode); }
void PlayerPrefsHandler::SetMaxCoopMode(int value) { Keep("MaxCoopMode", value, &UserData::SetMaxCoopMode); }
int PlayerPrefsHandler::CoopModeCount() const { return OfRecord(&UserData::CoopModeCount); }
void PlayerPrefsHandler::SetCoopModeCount(int value) { Keep("CoopModeCount", value, &UserData::SetCoopModeCount); }
void PlayerPrefsHandler::DeductCoopTurnCount() {
  if (CoopModeCount() > 0) SetCoopModeCount(CoopModeCount() - 1);
}
std::string PlayerPrefsHandler::LastCoopModeTicks() const { return OfRecord(&UserData::LastCoopModeTicks); }
void PlayerPrefsHandler::SetLastCoopModeTicks(const std::string& ticks) {
  QvPrefs::SetString("LastCoopModePlayedTicks", ticks);
  if (UserData::Instance) UserData::Instance->SetLastCoopModeTicks(ticks);
}
int PlayerPrefsHandler::GoalTarget() const { return OfRecord(&UserData::GoalTarget); }
void PlayerPrefsHandler::SetGoalTarget(int value) {
  QvPrefs::SetInt("goalTarget", value);
  if (!UserData::Instance) return;
  UserData::Instance->userDataInfo.goalTarget = value;
  UserData::Instance->SaveUserData(true);
  UserData::FireGoalProgressChangeEvent();
}

// --- Others

float PlayerPrefsHandler::VersionPlayed() const { return OfRecord(&UserData::VersionPlayed); }
void PlayerPrefsHandler::SetVersionPlayed(float version) {
  QvPrefs::SetFloat("versionPlayed", version);  // MenuTutorialController.cpp reads this key, too
  if (UserData::Instance) UserData::Instance->SetVersionPlayed(version);
}
bool PlayerPrefsHandler::SeenPassUnlockAnim() const { return QvPrefs::GetInt("passUnlocked") == 1; }
void PlayerPrefsHandler::SetSeenPassUnlockAnim(bool value) { QvPrefs::SetInt("passUnlocked", value); }
bool PlayerPrefsHandler::RedditGrantClaimed() const { return OfRecord(&UserData::RedditGrantClaimed) == 1; }
void PlayerPrefsHandler::SetRedditGrantClaimed(bool value) {
  Keep("RedditGrantClaimed", value, &UserData::SetRedditGrantClaimed);
}
bool PlayerPrefsHandler::DiscordGrantClaimed() const { return OfRecord(&UserData::DiscordGrantClaimed) == 1; }
void PlayerPrefsHandler::SetDiscordGrantClaimed(bool value) {
  Keep("DiscordGrantClaimed", value, &UserData::SetDiscordGrantClaimed);
}
bool PlayerPrefsHandler::WhatsappGrantClaimed() const { return OfRecord(&UserData::WhatsappGrantClaimed) == 1; }
void PlayerPrefsHandler::SetWhatsappGrantClaimed(bool value) {
  Keep("WhatsappGrantClaimed", value, &UserData::SetWhatsappGrantClaimed);
}
bool PlayerPrefsHandler::TiktokGrantClaimed() const { return OfRecord(&UserData::TiktokGrantClaimed) == 1; }
void PlayerPrefsHandler::SetTiktokGrantClaimed(bool value) {
  Keep("TiktokGrantClaimed", value, &UserData::SetTiktokGrantClaimed);
}
