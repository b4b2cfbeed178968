#pragma once
#include <string>

// Reads and writes the flags for guides, co-op matches and communities. They are part of the save data; each write also
// stores a copy in the preferences (QvPrefs). Without save data, most of these values are 0.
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

  int MaxCoopMode() const;  // co-op matches per day
  void SetMaxCoopMode(int value);
  int CoopModeCount() const;  // how many of them are left today
  void SetCoopModeCount(int value);
  void DeductCoopTurnCount();
  std::string LastCoopModeTicks() const;
  void SetLastCoopModeTicks(const std::string& ticks);
  int GoalTarget() const;  // the player's points for the crowd chest, not the number that it takes
  void SetGoalTarget(int value);

  float VersionPlayed() const;  // of the last update notes that were read
  void SetVersionPlayed(float version);
  bool SeenPassUnlockAnim() const;  // only in the preferences
  void SetSeenPassUnlockAnim(bool value);

  // Whether the player has claimed the reward for joining
  bool RedditGrantClaimed() const;
  void SetRedditGrantClaimed(bool value);
  bool DiscordGrantClaimed() const;
  void SetDiscordGrantClaimed(bool value);
  bool WhatsappGrantClaimed() const;
  void SetWhatsappGrantClaimed(bool value);
  bool TiktokGrantClaimed() const;
  void SetTiktokGrantClaimed(bool value);
};
