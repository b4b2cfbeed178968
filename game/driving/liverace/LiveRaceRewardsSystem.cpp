#include "game/driving/liverace/LiveRaceRewardsSystem.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"

REGISTER(LiveRaceRewardsSystem)

void LiveRaceRewardsSystem::OnStart() {
  StrictSingleton::OnStart();
  GameplayManager::OnLiveRaceComplete.Add(this, [this](bool isWinner) { OnLiveRaceComplete(isWinner); });
  Tandrel::EventManager::Instance()->AddListener(this);
  CheckForDailyReset();
}

void LiveRaceRewardsSystem::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::LevelLoaded || eventType == Tandrel::EventType::GarageLoaded)
    CheckForDailyReset();
}

void LiveRaceRewardsSystem::CheckForDailyReset() {
  const DateTime now = GameClock::UtcNow();
  if (now.Date() == GetStartTime().Date()) return;
  QvPrefs::SetDate("_startTime", now);
  QvPrefs::SetInt("_numLiveRaceWinsToday", 0);
}

void LiveRaceRewardsSystem::OnLiveRaceComplete(bool isWinner) {
  CheckForDailyReset();  // before the win is counted, since it belongs to the new day
  if (!isWinner) return;
  const RemoteValues& amounts = Remote();
  // For other types of keys, also change the colours in ui/live_race_wins.json.
  const struct {
    int win;
    ResourceType kind;
    int amount;
  } milestones[] = {
      {LIVE_RACE_FIRST_REWARD_THRESHOLD, ResourceType::BronzeKey, amounts.OnlineRaceFirstRewardBronzeKeys},
      {LIVE_RACE_SECOND_REWARD_THRESHOLD, ResourceType::BronzeKey, amounts.OnlineRaceSecondRewardBronzeKeys},
      {LIVE_RACE_THIRD_REWARD_THRESHOLD, ResourceType::SilverKey, amounts.OnlineRaceThirdRewardSilverKeys}};
  const int wins = QvPrefs::Increment("_numLiveRaceWinsToday", 1, /*minValue*/ 0, std::numeric_limits<int>::max());
  RewardSource source;
  source.isLiveRaceReward = true;
  for (const auto& milestone : milestones)
    if (milestone.win == wins) PlayerInfo::Instance()->AddReward(milestone.kind, milestone.amount, source);
  // MissionInfoPanel announces this amount, and GameplayManager::EndOnlineRace shows it with the result.
  PlayerInfo::Instance()->AddReward(ResourceType::Coin, amounts.OnlineRaceCoinsReward, source);
}
