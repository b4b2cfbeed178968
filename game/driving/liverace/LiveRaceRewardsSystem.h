#pragma once
#include "game/shared/core/EventManager.h"
#include "game/shared/save/QvPrefs.h"

// Pays for races won against other players: coins for each, keys for the third, eighth and fifteenth of a day.
class LiveRaceRewardsSystem : public StrictSingleton<LiveRaceRewardsSystem>, public Tandrel::IEventNotifiable {
 public:
  static constexpr int LIVE_RACE_FIRST_REWARD_THRESHOLD = 3, LIVE_RACE_SECOND_REWARD_THRESHOLD = 8,
                       LIVE_RACE_THIRD_REWARD_THRESHOLD = 15;

  int GetNumLiveRacesCompleted() const { return QvPrefs::GetInt("_numLiveRaceWinsToday"); }  // only those won
  DateTime GetStartTime() const { return QvPrefs::GetDate("_startTime", DateTime()); }
  void CheckForDailyReset();
  void OnLiveRaceComplete(bool isWinner);

  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(LiveRaceRewardsSystem, Component)
};
