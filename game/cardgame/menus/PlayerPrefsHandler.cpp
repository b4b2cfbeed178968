#include "game/cardgame/menus/PlayerPrefsHandler.h"

#include "game/save/QvPrefs.h"

PlayerPrefsHandler* PlayerPrefsHandler::Instance() {
  static PlayerPrefsHandler instance;
  return &instance;
}

int PlayerPrefsHandler::TutorialOneComplete() const {
  NotBuilt("PlayerPrefsHandler::TutorialOneComplete");
  return {};
}
void PlayerPrefsHandler::SetTutorialOneComplete(int) { NotBuilt("PlayerPrefsHandler::SetTutorialOneComplete"); }
int PlayerPrefsHandler::TutorialTwoComplete() const {
  NotBuilt("PlayerPrefsHandler::TutorialTwoComplete");
  return {};
}
void PlayerPrefsHandler::SetTutorialTwoComplete(int) { NotBuilt("PlayerPrefsHandler::SetTutorialTwoComplete"); }
int PlayerPrefsHandler::TutorialThreeComplete() const {
  NotBuilt("PlayerPrefsHandler::TutorialThreeComplete");
  return {};
}
int PlayerPrefsHandler::CoopTutorialComplete() const {
  NotBuilt("PlayerPrefsHandler::CoopTutorialComplete");
  return {};
}
int PlayerPrefsHandler::IsTutorialEverShown() const { return QvPrefs::GetInt("IsTutorialEverShown", -1); }
void PlayerPrefsHandler::SetIsTutorialEverShown(int value) { QvPrefs::SetInt("IsTutorialEverShown", value); }
void PlayerPrefsHandler::SetSkipUpgradeTutorial(bool) { NotBuilt("PlayerPrefsHandler::SetSkipUpgradeTutorial"); }
bool PlayerPrefsHandler::SkipQuestTutorial() const {
  NotBuilt("PlayerPrefsHandler::SkipQuestTutorial");
  return {};
}
void PlayerPrefsHandler::SetSkipQuestTutorial(bool) { NotBuilt("PlayerPrefsHandler::SetSkipQuestTutorial"); }
int PlayerPrefsHandler::MaxCoopMode() const {
  NotBuilt("PlayerPrefsHandler::MaxCoopMode");
  return {};
}
void PlayerPrefsHandler::SetMaxCoopMode(int) { NotBuilt("PlayerPrefsHandler::SetMaxCoopMode"); }
int PlayerPrefsHandler::CoopModeCount() const {
  NotBuilt("PlayerPrefsHandler::CoopModeCount");
  return {};
}
void PlayerPrefsHandler::SetCoopModeCount(int) { NotBuilt("PlayerPrefsHandler::SetCoopModeCount"); }
std::string PlayerPrefsHandler::LastCoopModeTicks() const {
  NotBuilt("PlayerPrefsHandler::LastCoopModeTicks");
  return {};
}
void PlayerPrefsHandler::SetLastCoopModeTicks(const std::string&) {
  NotBuilt("PlayerPrefsHandler::SetLastCoopModeTicks");
}
int PlayerPrefsHandler::GoalTarget() const {
  NotBuilt("PlayerPrefsHandler::GoalTarget");
  return {};
}
void PlayerPrefsHandler::SetGoalTarget(int) { NotBuilt("PlayerPrefsHandler::SetGoalTarget"); }
float PlayerPrefsHandler::VersionPlayed() const {
  NotBuilt("PlayerPrefsHandler::VersionPlayed");
  return {};
}
void PlayerPrefsHandler::SetVersionPlayed(float) { NotBuilt("PlayerPrefsHandler::SetVersionPlayed"); }
bool PlayerPrefsHandler::SeenPassUnlockAnim() const { return QvPrefs::GetInt("passUnlocked") == 1; }
void PlayerPrefsHandler::SetSeenPassUnlockAnim(bool value) { QvPrefs::SetInt("passUnlocked", value); }
bool PlayerPrefsHandler::RedditGrantClaimed() const {
  NotBuilt("PlayerPrefsHandler::RedditGrantClaimed");
  return {};
}
void PlayerPrefsHandler::SetRedditGrantClaimed(bool) { NotBuilt("PlayerPrefsHandler::SetRedditGrantClaimed"); }
bool PlayerPrefsHandler::DiscordGrantClaimed() const {
  NotBuilt("PlayerPrefsHandler::DiscordGrantClaimed");
  return {};
}
void PlayerPrefsHandler::SetDiscordGrantClaimed(bool) { NotBuilt("PlayerPrefsHandler::SetDiscordGrantClaimed"); }
bool PlayerPrefsHandler::WhatsappGrantClaimed() const {
  NotBuilt("PlayerPrefsHandler::WhatsappGrantClaimed");
  return {};
}
void PlayerPrefsHandler::SetWhatsappGrantClaimed(bool) { NotBuilt("PlayerPrefsHandler::SetWhatsappGrantClaimed"); }
bool PlayerPrefsHandler::TiktokGrantClaimed() const {
  NotBuilt("PlayerPrefsHandler::TiktokGrantClaimed");
  return {};
}
void PlayerPrefsHandler::SetTiktokGrantClaimed(bool) { NotBuilt("PlayerPrefsHandler::SetTiktokGrantClaimed"); }
