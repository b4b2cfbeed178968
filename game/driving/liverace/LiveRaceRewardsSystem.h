#pragma once
#include "game/shared/core/EventManager.h"
#include "game/shared/save/QvPrefs.h"

// Pays the rewards for winning live races: coins for each win, and keys for the third, eighth and fifteenth win of a
// day.
class LiveRaceRewardsSystem : public StrictSingleton<LiveRaceRewardsSystem>, public Tandrel::IEventNotifiable {
 public:
  static constexpr int LIVE_RACE_FIRST_REWARD_THRESHOLD = 3, LIVE_RACE_SECOND_REWARD_THRESHOLD = 8,
                       LIVE_RACE_THIRD_REWARD_THRESHOLD = 15;

  int GetNumLiveRacesCompleted() const { return QvPrefs::GetInt("_numLiveRaceWinsToday"); }  // counts only wins
  DateTime GetStartTime() const { return QvPrefs::GetDate("_startTime", DateTime()); }
  void CheckForDailyReset();
  void OnLiveRaceComplete(bool isWinner);

  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(LiveRaceRewardsSystem, Component)
};
