#include "game/shared/liveevents/rushmode/RushModeConfig.h"

#include "game/shared/save/QvPrefs.h"

namespace StandardModules::QvRushMode {
namespace {

const DateTime defaultTime(2024, 4, 1, 0, 0, 0, TimeKind::Utc);  // long ago, so that the first window opens at once

constexpr const char *configKey = "CurrentPlayingRushMode", *startedKey = "HasStartedRush",
                     *windowKey = "HasTimeWindowCountdownStarted", *windowTimeKey = "TimeWindowCountdownStartTime",
                     *startTimeKey = "RushModeStartTime", *scoreKey = "rush_score", *rankKey = "RUSH_FINAL_RANK",
                     *rewardKey = "RUSH_REWARDS", *levelKey = "CURRENT_LEVEL", *pausedKey = "PAUSED_TIME",
                     *notificationKey = "RUSH_NOTIFICATION";

}  // namespace

RushModeConfig::RushModeConfig(const Json& json) {
  if (!json.is_object()) throw std::runtime_error("a rush is described by a record");
  const auto read = [&](const char* name, auto& value) {
    if (const auto found = json.find(name); found != json.end())
      FromJson(*found, std::string("[RushMode] ") + name, value);
  };
  read("enabled", enabled);
  read("scoreGoal", scoreGoal);
  read("durationSec", durationSeconds);
  read("timeWindowSec", timeWindowSeconds);
  read("intervalSec", rushCooldown);
  read("popupTitle", popupTitle);
  read("popupContent", popupContent);
  read("enableInterstitial", enableInterstitial);
  read("startingLevel", StartingLevel);
  if (enabled && (durationSeconds <= 0 || timeWindowSeconds <= 0))
    LogError("[RushMode] the rush cannot be played: it needs durationSec and timeWindowSec");

  if (const auto rewards = json.find("RankedRewards"); rewards != json.end()) {
    if (!rewards->is_array()) throw std::runtime_error("RankedRewards must be a list");
    read("RankedRewards", RankedRewards);
  }
  const auto participation = json.find("defaultRewards");  // a plain number awards nothing
  if (participation != json.end() && participation->is_object()) read("defaultRewards", ParticipationRewards);
}

const RushReward& RushModeConfig::RewardOf(int rank) const {
  const bool ranked = rank >= 0 && rank < int(RankedRewards.size());
  return ranked ? RankedRewards[rank] : ParticipationRewards;
}

std::string RushModePrefs::CurrentRushConfig() { return QvPrefs::GetString(configKey); }
void RushModePrefs::SetCurrentRushConfig(const std::string& text) { QvPrefs::SetString(configKey, text); }
bool RushModePrefs::HasRushModeStarted() { return QvPrefs::GetBool(startedKey); }
void RushModePrefs::SetHasRushModeStarted(bool started) { QvPrefs::SetBool(startedKey, started); }
bool RushModePrefs::HasTimeWindowCountdownStarted() { return QvPrefs::GetBool(windowKey); }
void RushModePrefs::SetHasTimeWindowCountdownStarted(bool started) { QvPrefs::SetBool(windowKey, started); }
DateTime RushModePrefs::TimeWindowCountdownStartTime() { return QvPrefs::GetDate(windowTimeKey, defaultTime); }
void RushModePrefs::SetTimeWindowCountdownStartTime(DateTime time) { QvPrefs::SetDate(windowTimeKey, time); }
DateTime RushModePrefs::RushModeStartTime() { return QvPrefs::GetDate(startTimeKey, defaultTime); }
void RushModePrefs::SetRushModeStartTime(DateTime time) { QvPrefs::SetDate(startTimeKey, time); }
int RushModePrefs::RushGameScore() { return QvPrefs::GetInt(scoreKey); }
void RushModePrefs::SetRushGameScore(int score) { QvPrefs::SetInt(scoreKey, score); }
void RushModePrefs::SetRushGameCount(int count) { QvPrefs::SetInt("RUSH_GAME_COUNT", count); }
int RushModePrefs::PlayerFinalRank() { return QvPrefs::GetInt(rankKey); }
void RushModePrefs::SetPlayerFinalRank(int rank) { QvPrefs::SetInt(rankKey, rank); }
int RushModePrefs::CurrentGameLevel() { return QvPrefs::GetInt(levelKey); }
void RushModePrefs::SetCurrentGameLevel(int level) { QvPrefs::SetInt(levelKey, level); }
int RushModePrefs::PausedSeconds() { return QvPrefs::GetInt(pausedKey); }
void RushModePrefs::SetPausedSeconds(int seconds) { QvPrefs::SetInt(pausedKey, seconds); }
bool RushModePrefs::NotificationScheduled() { return QvPrefs::GetBool(notificationKey); }
void RushModePrefs::SetNotificationScheduled(bool scheduled) { QvPrefs::SetBool(notificationKey, scheduled); }

RushReward RushModePrefs::PlayerReward() {
  const std::string text = QvPrefs::GetString(rewardKey);
  if (text.empty()) return {};
  std::optional<RushReward> reward;
  try {
    FromText(text, "[RushMode] reward", reward);
  } catch (const std::exception& error) {
    LogError("[RushMode] can't parsing rewards {}", error.what());
  }
  return reward.value_or(RushReward());
}
void RushModePrefs::SetPlayerReward(const std::optional<RushReward>& reward) {
  QvPrefs::SetString(rewardKey, JsonText(ToJson(reward)));
}

}  // namespace StandardModules::QvRushMode
