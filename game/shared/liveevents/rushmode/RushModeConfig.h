#pragma once
#include "engine/base/DateTime.h"
#include "engine/base/Members.h"
#include "game/Game.h"

namespace StandardModules::QvRushMode {

// The reward for a rank. The game that runs the event defines the types, and grants it.
struct RushReward {
  int amount = 0;
  std::string type;
  bool operator==(const RushReward&) const = default;
};
FIELDS(RushReward, amount, type)

// The rules of rush mode. Every `rushCooldown` seconds a window opens in which the player may start a rush.
struct RushModeConfig {
  using Reward = RushReward;
  bool enabled = false;
  int scoreGoal = 0;  // score of the best bot
  int durationSeconds = 0, timeWindowSeconds = 0, rushCooldown = 0;
  std::string popupTitle, popupContent;
  bool enableInterstitial = false;    // ads may follow a won game during a rush
  std::vector<Reward> RankedRewards;  // from first place down
  int StartingLevel = 0;              // level that the player needs
  Reward ParticipationRewards;        // for all other ranks

  RushModeConfig() = default;
  explicit RushModeConfig(const Json& json);  // throws if it doesn't describe a rush
  const Reward& RewardOf(int rank) const;     // 0 = first place
};

// The saved state of rush mode.
struct RushModePrefs {
  static std::string CurrentRushConfig();  // JSON; may be empty between two rushes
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
  static int PlayerFinalRank();             // 0 = first place, or no rush yet; −1 = during a rush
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
