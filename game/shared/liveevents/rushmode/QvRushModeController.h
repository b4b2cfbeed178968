#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/liveevents/rushmode/LeaderboardBotHandler.h"
#include "game/shared/liveevents/rushmode/RushModeConfig.h"

namespace StandardModule {
class PlayerStat;
}

namespace StandardModules::QvRushMode {

// Runs the rush: from time to time a window opens, in which the player may begin to collect points against the clock
// and a field of rivals. At the end his place decides what he wins. The game that shows it listens to the events, says
// what the player scores, and grants the reward.
//
// Everything runs by the trusted time, also while the program is closed. Seconds spent in a pause are added to a rush.
class QvRushModeController : public StrictSingleton<QvRushModeController> {
 public:
  using Reward = RushModeConfig::Reward;

  static inline Event<TimeSpan> OnRushModeRemainingTimeUpdated, OnRushModeWindowTimeUpdated, OnRushCooldownTimeUpdated;
  static inline Event<> OnRushModeStarted, OnRushWindowCountdownStarted, OnRushWindowCountdownEnds;
  static inline Event<StandardModule::PlayerStat&> OnRushModeEnds;  // with what goes out to analytics
  static inline Event<bool> OnRushModeEnabled;                      // after each look at the configuration

  // For the game
  void StartRushMode();
  void OnRushScored(int scoreGranted);
  void PauseRushGame();
  void ResumeRushGame();
  void SetCurrentLevel(int level) { RushModePrefs::SetCurrentGameLevel(level); }
  void ScheduleNextNotification(DateTime time);  // the rush itself only does it while the program starts

  // The current state
  bool Ready() const { return rushEnabled && initialized; }
  bool RushEnabled() const;  // also for this player's level
  bool HasRushModeStarted() const { return Ready() && RushModePrefs::HasRushModeStarted(); }
  bool HasRushModeWindowCountdownStarted() const { return Ready() && RushModePrefs::HasTimeWindowCountdownStarted(); }
  bool IsRushModeRestarted() const { return rushModeRestarted; }  // the configuration is new, not that of a rush before
  int RushModeTimeLeft() const;                                   // seconds; −1 when none runs
  TimeSpan RushModeCooldown() const;
  TimeSpan RushWindowTimeLeft() const;
  int LatestRushScore() const { return RushModePrefs::RushGameScore(); }
  const std::optional<RushModeConfig>& Config() const { return currentRushGame; }
  bool ShouldShowInterstitialOnWin() const;
  bool ShouldShowRushButtonDuringCooldown() const;

  // Places and rewards. The live reward is that of the place where the player stands; the final one stays until the
  // next rush. They differ for the first place behind the ranked ones, which is paid the last ranked reward in the end.
  std::vector<Reward> GetRewards() const;
  Reward GetDefaultReward() const { return currentRushGame ? currentRushGame->ParticipationRewards : Reward(); }
  Reward GetPlayerReward() const { return currentRushGame ? currentRushGame->RewardOf(GetPlayerRank()) : Reward(); }
  Reward GetFinalReward() const { return RushModePrefs::PlayerReward(); }
  Reward RedeemRushRewards() const { return GetFinalReward(); }  // stays stored: the game pays it once
  int GetPlayerRank() const;
  int GetPlayerFinalRank() const { return RushModePrefs::PlayerFinalRank(); }
  std::vector<Leaderboard::BotInfo> GetLeaderBoardData(const std::string& playername) const;

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(QvRushModeController, Component)

 protected:
  virtual std::string ConfigText() const;  // of the next event

 private:
  void initRushModeState();
  void TakeNewConfig();
  void ResumeConfig();
  void PutTimesRight();
  void CheckRushModeStatus();
  void Tick(int seconds);
  void CheckToStartTimeWindowCountdown();
  void CheckToStopTimeWindow();
  void CheckToStopRushMode();
  void AnnounceWindow();
  void ScheduleNotification();
  bool LevelReached() const;

  std::optional<RushModeConfig> currentRushGame;
  std::string configText;  // the text that it was read from
  bool rushEnabled = false, initialized = false, rushModeRestarted = false, isRushGamePaused = false;
  float timePassed = 1;  // seconds since the last tick; the first one comes at once
};

namespace Popup {

// The base class of an invitation to a rush. Its button starts the rush.
class RushmodePopup : public Component {
 public:
  static inline Event<> OnRushModeStart;
  virtual void OnStartPressed() { OnRushModeStart(); }
  MEMBERS(RushmodePopup, Component, OnStartPressed)
};

}  // namespace Popup
}  // namespace StandardModules::QvRushMode
