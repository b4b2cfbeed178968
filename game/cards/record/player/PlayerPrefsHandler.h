#pragma once
#include <string>

// The flags of guides, matches together and communities. The player's record holds them; each write also leaves a copy
// in the device's preferences. Without a record they read as 0.
class PlayerPrefsHandler {
 public:
  static PlayerPrefsHandler* Instance();

  int TutorialOneComplete() const;
  void SetTutorialOneComplete(int value);
  int TutorialTwoComplete() const;
  void SetTutorialTwoComplete(int value);
  int TutorialThreeComplete() const;
  int CoopTutorialComplete() const;
  int IsTutorialEverShown() const;  // −1: never
  void SetIsTutorialEverShown(int value);
  void SetSkipUpgradeTutorial(bool value);
  bool SkipQuestTutorial() const;
  void SetSkipQuestTutorial(bool value);

  int MaxCoopMode() const;
  void SetMaxCoopMode(int value);
  int CoopModeCount() const;
  void SetCoopModeCount(int value);
  void DeductCoopTurnCount();
  std::string LastCoopModeTicks() const;
  void SetLastCoopModeTicks(const std::string& ticks);
  int GoalTarget() const;  // the points that he has for the crowd chest, not what it takes
  void SetGoalTarget(int value);

  float VersionPlayed() const;
  void SetVersionPlayed(float version);
  bool SeenPassUnlockAnim() const;  // only in the preferences
  void SetSeenPassUnlockAnim(bool value);

  // The reward for joining was claimed
  bool RedditGrantClaimed() const;
  void SetRedditGrantClaimed(bool value);
  bool DiscordGrantClaimed() const;
  void SetDiscordGrantClaimed(bool value);
  bool WhatsappGrantClaimed() const;
  void SetWhatsappGrantClaimed(bool value);
  bool TiktokGrantClaimed() const;
  void SetTiktokGrantClaimed(bool value);
};
