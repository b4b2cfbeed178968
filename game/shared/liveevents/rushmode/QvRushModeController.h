#pragma once
#include "game/shared/core/Singleton.h"
#include "game/shared/liveevents/rushmode/LeaderboardBotHandler.h"
#include "game/shared/liveevents/rushmode/RushModeConfig.h"

namespace StandardModule {
class PlayerStat;
}

namespace StandardModules::QvRushMode {

// Runs rush mode: from time to time a window opens in which the player may start a rush, and collect points against the
// clock and a field of bots. The final rank decides the reward. The game that shows it listens to the events, reports
// the player's score, and grants the reward.
//
// Uses trusted time, which continues while the program is closed. Pauses extend a rush.
class QvRushModeController : public StrictSingleton<QvRushModeController> {
 public:
  using Reward = RushModeConfig::Reward;

  static inline Event<TimeSpan> OnRushModeRemainingTimeUpdated, OnRushModeWindowTimeUpdated, OnRushCooldownTimeUpdated;
  static inline Event<> OnRushModeStarted, OnRushWindowCountdownStarted, OnRushWindowCountdownEnds;
  static inline Event<StandardModule::PlayerStat&> OnRushModeEnds;  // with the event for analytics
  static inline Event<bool> OnRushModeEnabled;                      // whenever the configuration has been read

  // For the game. StartRushMode() doesn't require an open window.
  void StartRushMode();
  void OnRushScored(int scoreGranted);
  void PauseRushGame();
  void ResumeRushGame();
  void SetCurrentLevel(int level) { RushModePrefs::SetCurrentGameLevel(level); }
  void ScheduleNextNotification(DateTime time);  // by itself, rush mode only does this during start-up

  // The current state
  bool Ready() const { return rushEnabled && initialized; }
  bool RushEnabled() const;  // also checks the player's level
  bool HasRushModeStarted() const { return Ready() && RushModePrefs::HasRushModeStarted(); }
  bool HasRushModeWindowCountdownStarted() const { return Ready() && RushModePrefs::HasTimeWindowCountdownStarted(); }
  // Whether the configuration is new, not that of an earlier rush.
  bool IsRushModeRestarted() const { return rushModeRestarted; }
  int RushModeTimeLeft() const;  // seconds; −1 if no rush is running
  TimeSpan RushModeCooldown() const;
  TimeSpan RushWindowTimeLeft() const;
  int LatestRushScore() const { return RushModePrefs::RushGameScore(); }
  const std::optional<RushModeConfig>& Config() const { return currentRushGame; }
  bool ShouldShowInterstitialOnWin() const;
  bool ShouldShowRushButtonDuringCooldown() const;

  // GetPlayerReward() is for the player's current rank. GetFinalReward() is for the final one, until the next rush.
  // They differ for the first rank without a reward of its own: at the end of a rush, it gets the last ranked reward.
  std::vector<Reward> GetRewards() const;
  Reward GetDefaultReward() const { return currentRushGame ? currentRushGame->ParticipationRewards : Reward(); }
  Reward GetPlayerReward() const { return currentRushGame ? currentRushGame->RewardOf(GetPlayerRank()) : Reward(); }
  Reward GetFinalReward() const { return RushModePrefs::PlayerReward(); }
  Reward RedeemRushRewards() const { return GetFinalReward(); }  // stays saved: the game has to grant it only once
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
  void CorrectTimes();
  void CheckRushModeStatus();
  void Tick(int seconds);
  void CheckToStartTimeWindowCountdown();
  void CheckToStopTimeWindow();
  void CheckToStopRushMode();
  void AnnounceWindow();
  void ScheduleNotification();
  bool LevelReached() const;  // logs if it isn't

  std::optional<RushModeConfig> currentRushGame;
  std::string configText;  // what `currentRushGame` was read from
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
