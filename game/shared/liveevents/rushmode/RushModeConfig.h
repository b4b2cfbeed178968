#pragma once
#include "engine/base/DateTime.h"
#include "engine/base/Members.h"
#include "game/Game.h"

namespace StandardModules::QvRushMode {

// What a place in a rush pays. The event's owner knows the types, and grants it.
struct RushReward {
  int amount = 0;
  std::string type;
  bool operator==(const RushReward&) const = default;
};
FIELDS(RushReward, amount, type)

// One rush: every `rushCooldown` seconds a window opens, in which the player may start it.
struct RushModeConfig {
  using Reward = RushReward;
  bool enabled = false;
  int scoreGoal = 0;  // what the best of his rivals reach
  int durationSeconds = 0, timeWindowSeconds = 0, rushCooldown = 0;
  std::string popupTitle, popupContent;
  bool enableInterstitial = false;    // ads may follow a won game during a rush
  std::vector<Reward> RankedRewards;  // that of the first place first
  int StartingLevel = 0;              // of the player
  Reward ParticipationRewards;        // for all other places

  RushModeConfig() = default;
  explicit RushModeConfig(const Json& json);  // throws when it does not describe a rush
  const Reward& RewardOf(int rank) const;     // 0: the first place
};

// The state of a rush that is stored across runs.
struct RushModePrefs {
  static std::string CurrentRushConfig();  // its text; empty between two events
  static void SetCurrentRushConfig(const std::string& text);
  static bool HasRushModeStarted();
  static void SetHasRushModeStarted(bool started);
  static bool HasTimeWindowCountdownStarted();
  static void SetHasTimeWindowCountdownStarted(bool started);
  static DateTime TimeWindowCountdownStartTime();
  static void SetTimeWindowCountdownStartTime(DateTime time);
  static DateTime RushModeStartTime();
  static void SetRushModeStartTime(DateTime time);
  static int RushGameScore();
  static void SetRushGameScore(int score);
  static void SetRushGameCount(int count);  // nothing reads it so far
  static int PlayerFinalRank();             // 0: the first place, and before the first rush; −1 during a rush
  static void SetPlayerFinalRank(int rank);
  static RushReward PlayerReward();
  static void SetPlayerReward(const std::optional<RushReward>& reward);
  static int CurrentGameLevel();
  static void SetCurrentGameLevel(int level);
  static int PausedSeconds();
  static void SetPausedSeconds(int seconds);
  static bool NotificationScheduled();
  static void SetNotificationScheduled(bool scheduled);
};

}  // namespace StandardModules::QvRushMode
