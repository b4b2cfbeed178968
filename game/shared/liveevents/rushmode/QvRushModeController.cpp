#include "game/shared/liveevents/rushmode/QvRushModeController.h"

#include "engine/platform/Device.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/startup/NotificationsManager.h"
#include "game/shared/startup/QvGameManager.h"

namespace StandardModules::QvRushMode {

REGISTER(QvRushModeController)
namespace Popup {
REGISTER(RushmodePopup)
}

namespace {

using Leaderboard::BotInfo;
using Leaderboard::LeaderboardBotHandler;

// Used if no event is configured. Its "defaultRewards" is just a number, which awards nothing.
constexpr const char* builtInRush = R"({"enabled": false, "scoreGoal": 100, "durationSec": 20, "timeWindowSec": 40,
  "intervalSec": 80, "popupTitle": "Rush mode - unlimited lives!",
  "popupContent": "activate rush mode to play unlimited games in the next hour!\nAnd try to rank on the leaderboard!",
  "RankedRewards": [{"amount": 2000, "type": "coin"}, {"amount": 1000, "type": "coin"}, {"amount": 500, "type": "coin"},
    {"amount": 200, "type": "coin"}, {"amount": 200, "type": "coin"}, {"amount": 200, "type": "coin"},
    {"amount": 100, "type": "coin"}], "defaultRewards": 50})";

LeaderboardBotHandler& Bots() { return *LeaderboardBotHandler::Instance(); }
TimeSpan Since(DateTime time) { return GameClock::UtcNow() - time; }

}  // namespace

std::string QvRushModeController::ConfigText() const {
  const QvGameManager* manager = QvGameManager::IfAvailable();
  return manager && !manager->rushModeConfig.empty() ? manager->rushModeConfig : builtInRush;
}

void QvRushModeController::OnCreate() {
  StrictSingleton::OnCreate();
  if (!Enabled()) return;  // there is another instance
  CorrectTimes();
  initRushModeState();
  CheckRushModeStatus();
}

void QvRushModeController::initRushModeState() {
  const bool resumes = RushModePrefs::HasRushModeStarted() && !RushModePrefs::CurrentRushConfig().empty();
  try {
    if (resumes)
      ResumeConfig();
    else
      TakeNewConfig();
  } catch (const std::exception& error) {
    LogWarning("[RushMode] Error in init: {}", error.what());
  }
  if (Ready()) Log("[RushMode] Bot goal set to {}", LeaderboardBotHandler::GoalScore());
  OnRushModeEnabled(RushEnabled());
}

void QvRushModeController::TakeNewConfig() {
  const std::string text = ConfigText();
  Log("[RushMode] Load new rush config from remote\n {}", text);
  currentRushGame = RushModeConfig(ParseJson(text, "rush"));  // if this throws, the old configuration stays
  configText = text;
  rushModeRestarted = true;
  RushModePrefs::SetCurrentRushConfig(configText);
  initialized = true;
  rushEnabled = currentRushGame->enabled;
  if (!rushEnabled) return Log("[RushMode] disabled, reason DISABLED_BY_CONFIG");
  Bots().Init(/*loadBotState*/ true);
  Bots().SetGoalScore(currentRushGame->scoreGoal);
}

// A rush that has started goes on as it was, even if the event has been disabled since.
void QvRushModeController::ResumeConfig() {
  Log("[RushMode] Load previous rush config\n {}", RushModePrefs::CurrentRushConfig());
  rushModeRestarted = false;
  currentRushGame.reset();
  for (const std::string& text : {RushModePrefs::CurrentRushConfig(), ConfigText(), std::string(builtInRush)}) {
    configText = text;
    Guard("[RushMode] the rush goes on by other rules",
          [&] { currentRushGame = RushModeConfig(ParseJson(text, "rush")); });
    if (currentRushGame) break;
  }
  rushEnabled = initialized = true;
  Bots().Init(/*loadBotState*/ true);
}

// A start in the future, or a pause longer than the rush so far, would make the rush last too long. If the last window
// were in the future, none would open until then.
void QvRushModeController::CorrectTimes() {
  const DateTime now = GameClock::UtcNow();
  if (RushModePrefs::TimeWindowCountdownStartTime() > now) RushModePrefs::SetTimeWindowCountdownStartTime(now);
  if (RushModePrefs::RushModeStartTime() > now) RushModePrefs::SetRushModeStartTime(now);
  const double elapsed = Since(RushModePrefs::RushModeStartTime()).TotalSeconds();
  const int paused = RushModePrefs::PausedSeconds();
  if (paused < 0 || paused > elapsed) RushModePrefs::SetPausedSeconds(int(std::min(elapsed, 1e9)));
}

void QvRushModeController::CheckRushModeStatus() {
  if (!Ready()) return LogWarning("[RushMode] init error, can't CheckRushModeStatus");
  if (HasRushModeStarted()) {
    if (RushModeTimeLeft() <= 0) return CheckToStopRushMode();
    RushModePrefs::SetHasTimeWindowCountdownStarted(false);
    OnRushModeStarted();
  } else if (HasRushModeWindowCountdownStarted()) {
    if (RushWindowTimeLeft() > TimeSpan()) return OnRushWindowCountdownStarted();
    RushModePrefs::SetHasTimeWindowCountdownStarted(false);
    RushModePrefs::SetCurrentRushConfig("");
    OnRushWindowCountdownEnds();
  }
}

bool QvRushModeController::LevelReached() const {
  const int level = RushModePrefs::CurrentGameLevel();
  if (level >= currentRushGame->StartingLevel) return true;
  Log("[RushMode] current level {}, not reaching {}", level, currentRushGame->StartingLevel);
  return false;
}

bool QvRushModeController::RushEnabled() const {
  return currentRushGame && rushEnabled && RushModePrefs::CurrentGameLevel() >= currentRushGame->StartingLevel;
}

int QvRushModeController::RushModeTimeLeft() const {
  if (!HasRushModeStarted() || !currentRushGame) return -1;
  const int length = currentRushGame->durationSeconds + RushModePrefs::PausedSeconds();
  return int(std::nearbyint(length - Since(RushModePrefs::RushModeStartTime()).TotalSeconds()));
}

TimeSpan QvRushModeController::RushModeCooldown() const {
  if (!Ready() || HasRushModeWindowCountdownStarted() || !currentRushGame) return {};
  return TimeSpan::Seconds(currentRushGame->rushCooldown + RushModePrefs::PausedSeconds()) -
         Since(RushModePrefs::TimeWindowCountdownStartTime());
}

TimeSpan QvRushModeController::RushWindowTimeLeft() const {
  if (!HasRushModeWindowCountdownStarted() || !currentRushGame) return {};
  return TimeSpan::Seconds(currentRushGame->timeWindowSeconds) - Since(RushModePrefs::TimeWindowCountdownStartTime());
}

void QvRushModeController::OnUpdate() {
  if (!Ready()) return;
  timePassed += Time::unscaledDelta;
  const int seconds = int(timePassed);
  timePassed -= float(seconds);
  if (seconds > 0) Tick(seconds);
}

void QvRushModeController::Tick(int seconds) {
  if (!currentRushGame || !LevelReached()) return;
  if (isRushGamePaused) return RushModePrefs::SetPausedSeconds(RushModePrefs::PausedSeconds() + seconds);

  if (HasRushModeWindowCountdownStarted())
    CheckToStopTimeWindow();
  else
    CheckToStartTimeWindowCountdown();

  if (HasRushModeStarted()) {
    CheckToStopRushMode();
    const int left = RushModeTimeLeft();
    if (left <= 0) return;
    Bots().UpdateBot(left);
    OnRushModeRemainingTimeUpdated(TimeSpan::Seconds(left));
  } else if (HasRushModeWindowCountdownStarted()) {
    if (const TimeSpan left = RushWindowTimeLeft(); left >= TimeSpan()) OnRushModeWindowTimeUpdated(left);
  } else if (const TimeSpan left = RushModeCooldown(); left >= TimeSpan()) {
    OnRushCooldownTimeUpdated(left);
  }
}

void QvRushModeController::CheckToStartTimeWindowCountdown() {
  if (HasRushModeStarted() || RushModeCooldown() > TimeSpan()) return;
  RushModePrefs::SetTimeWindowCountdownStartTime(GameClock::UtcNow());
  AnnounceWindow();
  RushModePrefs::SetHasTimeWindowCountdownStarted(true);
  Log("[RushMode] window Countdown started!");
  OnRushWindowCountdownStarted();
}

void QvRushModeController::CheckToStopTimeWindow() {
  if (HasRushModeStarted()) return RushModePrefs::SetHasTimeWindowCountdownStarted(false);
  if (RushWindowTimeLeft() > TimeSpan()) return;
  Log("[RushMode] time window stopped");
  RushModePrefs::SetHasTimeWindowCountdownStarted(false);
  RushModePrefs::SetPausedSeconds(0);
  initRushModeState();
  RushModePrefs::SetNotificationScheduled(false);
  OnRushWindowCountdownEnds();
}

void QvRushModeController::StartRushMode() {
  if (!rushEnabled) return Log("[RushMode] not enabled by remote config");
  if (!currentRushGame) return LogWarning("[RushMode] current rush game config is null");
  if (!LevelReached()) return;
  if (RushModePrefs::HasRushModeStarted())
    return Log("[RushMode] already started at {}", RushModePrefs::RushModeStartTime().Text());

  RushModePrefs::SetCurrentRushConfig(configText);  // cleared at the end of the last rush
  RushModePrefs::SetHasRushModeStarted(true);
  RushModePrefs::SetNotificationScheduled(false);
  rushModeRestarted = false;
  RushModePrefs::SetRushModeStartTime(GameClock::UtcNow());
  RushModePrefs::SetHasTimeWindowCountdownStarted(false);
  RushModePrefs::SetRushGameScore(0);
  RushModePrefs::SetRushGameCount(0);
  RushModePrefs::SetPlayerFinalRank(-1);
  RushModePrefs::SetPlayerReward({});
  RushModePrefs::SetPausedSeconds(0);
  Log("[RushMode] started at {}", RushModePrefs::RushModeStartTime().Text());

  Bots().Init(/*loadBotState*/ false);
  Bots().SetGoalScore(currentRushGame->scoreGoal);
  ResumeRushGame();
  OnRushModeStarted();
}

void QvRushModeController::OnRushScored(int scoreGranted) {
  if (!Ready()) return Log("[RushMode] not ready for rush game");
  if (!HasRushModeStarted()) return Log("[RushMode] rush game not started or has ended, not granting rewards");
  RushModePrefs::SetRushGameScore(LatestRushScore() + scoreGranted);
  Log("[RushMode] current score is {}", LatestRushScore());
}

void QvRushModeController::CheckToStopRushMode() {
  if (!HasRushModeStarted() || !currentRushGame || RushModeTimeLeft() > 0) return;
  const int rank = GetPlayerRank(), rewardCount = int(currentRushGame->RankedRewards.size());
  // The first rank without a reward of its own gets the last ranked reward.
  const bool getsLastReward = rank == rewardCount && rewardCount > 0;
  RushModePrefs::SetHasRushModeStarted(false);
  RushModePrefs::SetHasTimeWindowCountdownStarted(false);
  RushModePrefs::SetPlayerFinalRank(rank);
  RushModePrefs::SetNotificationScheduled(false);
  RushModePrefs::SetPlayerReward(currentRushGame->RewardOf(getsLastReward ? rewardCount - 1 : rank));
  RushModePrefs::SetPausedSeconds(0);
  RushModePrefs::SetCurrentRushConfig("");

  // Analytics gets score and rank as one text, and the duration of the rush as the score.
  StandardModule::PlayerStat stat({.type = "rush_mode_history",
                                   .game_mode = "rush_mode",
                                   .game_mode_2 = fmt::format("{}_{}", LatestRushScore(), rank + 1),
                                   .score = currentRushGame->durationSeconds});
  OnRushModeEnds(stat);
  stat.SendEvent("Join Group");
  Log("[RushMode] rush mode ends!");
}

void QvRushModeController::PauseRushGame() {
  isRushGamePaused = true;
  Log("[RushMode] Pause timer!");
}
void QvRushModeController::ResumeRushGame() {
  isRushGamePaused = false;
  Log("[RushMode] Start/Resume timer!");
}

std::vector<RushReward> QvRushModeController::GetRewards() const {
  if (currentRushGame && rushEnabled) return currentRushGame->RankedRewards;
  Log("[RushMode] {}", currentRushGame ? "rush mode isn't enabled" : "current rush game is null");
  return {};
}

int QvRushModeController::GetPlayerRank() const { return Bots().FindPlayerRank(LatestRushScore()); }

std::vector<BotInfo> QvRushModeController::GetLeaderBoardData(const std::string& playername) const {
  return Bots().GetAllLeaderboardList({.botname = playername, .botScore = float(LatestRushScore()), .isPlayer = true});
}

bool QvRushModeController::ShouldShowInterstitialOnWin() const {
  const bool inRush = HasRushModeStarted() && currentRushGame;
  return !inRush || currentRushGame->enableInterstitial;
}

bool QvRushModeController::ShouldShowRushButtonDuringCooldown() const {
  if (!Ready()) return false;
  const QvGameManager* manager = QvGameManager::IfAvailable();
  return HasRushModeStarted() || HasRushModeWindowCountdownStarted() ||
         (manager && manager->ShowRushBtnDuringCooldown != 0);
}

// If a window opens while notifications are still being initialised, the next window is announced as soon as they are
// ready. For later ones, the game calls ScheduleNextNotification().
void QvRushModeController::AnnounceWindow() {
  QvGameManager* manager = QvGameManager::IfAvailable();
  if (!manager || !manager->notificationsManager)
    return Log(
        "[RushMode] Skipping Rush notification init callback registration because notifications are not initialized "
        "yet.");
  if (!manager->notificationsManager->isInitialized)
    manager->RegisterNotificationInitializationCB({this, &QvRushModeController::ScheduleNotification});
}

void QvRushModeController::ScheduleNotification() {
  if (!Ready() || !currentRushGame) return;
  ScheduleNextNotification(
      RushModePrefs::TimeWindowCountdownStartTime().AddSeconds(currentRushGame->rushCooldown).As(TimeKind::Utc));
}

void QvRushModeController::ScheduleNextNotification(DateTime time) {
  NotificationsManager* notifications = NotificationsManager::OfGame();
  if (!notifications)
    return Log("[RushMode] Skipping Rush notification scheduling because notifications are not initialized yet.");
  notifications->ScheduleNotification(time, Device::productName, "Rush Mode Available!", "Rush Mode");
  Log("[RushMode] notification, Next notification scheduled at {}", time.ToLocal().Text());
}

}  // namespace StandardModules::QvRushMode
