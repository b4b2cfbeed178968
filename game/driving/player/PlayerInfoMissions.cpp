#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/GameClock.h"

using Assets::Scripts::PlayerStat;

namespace {

int Scaled(int amount, float by) { return int(std::nearbyint(float(amount) * by)); }  // rounds half to even

}  // namespace

// The player is told the first reason that applies, so the order matters. For example, a free attempt comes before all
// prices.
MissionPlayableReason PlayerInfo::GetMissionPlayableInfo(const MissionData& mission) {
  using Reason = MissionPlayableReason;
  const int carLevel = GetCurrentCarLevel();
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(CurrentCarId());
  if (const int* tier = Lookup(mission.requires_, UpgradeType::Tier); tier && car && car->Tier != *tier)
    return Reason::CarTierNotMatched;
  if (const int* level = Lookup(mission.requires_, UpgradeType::Upgrade); level && carLevel < *level)
    return UserCompletedAnyMissions(0) ? Reason::UpgradeRequired : Reason::TutorialPickOtherMission;
  const int count = MissionDataManager::Instance()->GetMaxMissionCount(mission.zoneId, mission.markerType);
  const bool repeatable = MissionDataManager::IsRepeatable(mission.markerType) && IsTutorialShown();
  if (!repeatable && GetMissionProgress(mission.zoneId, mission.markerType) >= count) return Reason::AlreadyCleared;
  if (Lookup(mission.conditions, ConditionType::RefreshTime) && !CurrentEventAttempted()) return Reason::FreePlayable;
  const auto [kind, price] = mission.cost;
  if (kind == ResourceType::Gas && !mission.isLiveRace && !UnlimitedGas() && Energy() < price)
    return Reason::NotEnoughGas;
  if (kind == ResourceType::Diamond && Diamond() < price) return Reason::NotEnoughDiamond;
  if (kind == ResourceType::Coin && Coin() < price) return Reason::NotEnoughCoin;
  if (kind == ResourceType::EventAttempt && EventAttempts() < price) return Reason::NotEnoughEventAttempts;
  if (const int* level = Lookup(mission.recommends, UpgradeType::Upgrade); level && carLevel < *level)
    return Reason::UpgradeRecommended;
  return Reason::Playable;
}

void PlayerInfo::PlayMission(const SharedMission& mission, MissionPlayableReason playableInfo, StartType start,
                             const std::string& roomId) {
  if (!userData) return;
  OnMissionChosen.Raise(mission);
  const bool multiplayer = playableInfo == MissionPlayableReason::MultiplayerPlayable;
  const bool free = multiplayer ? UnlimitedGas() : playableInfo == MissionPlayableReason::FreePlayable;
  const char* type = IsMissionComplete(*mission) ? "mission_start" : "new";  // for analytics
  if (start == StartType::Restart) type = "restart";
  if (start == StartType::Tutorial) type = "tutorial";
  if (multiplayer) type = "multiplayer_start";
  userData->gameProgress.Change([&](GameProgressData& progress) {
    progress.SetMissionAttemptedTimestamp(mission->zoneId, int(mission->markerType));
  });
  ChargeForMission(*mission, free);
  userData->lastPlayedMissionNumber = mission->MissionNumber;
  userData->lastPlayedMissionMarkerType = mission->markerType;
  SendMissionStartEvents(type, mission->MissionNumber, mission->cost, free);
  if (!multiplayer) return;
  mission->IsMultiplayer = true;
  OnOpponentSearched.Raise(roomId);
}

// Takes the price and the event's free attempt, and records both so that RefundMissionStart() can undo exactly that.
void PlayerInfo::ChargeForMission(const MissionData& mission, bool free) {
  const bool isEvent = mission.markerType == MissionMarkerType::Event;
  startCharge = {.price = {}, .freeAttempt = isEvent && !CurrentEventAttempted()};
  if (isEvent) userData->attemptedCurrentEventMission = true;
  if (free || mission.isLiveRace) return;  // a live race is paid for when it starts
  startCharge.price = mission.cost;
  const int gasBefore = Energy();
  SpendResource(mission.cost);
  // During the tutorial, or with unlimited gas, none is taken.
  if (mission.cost.rType == ResourceType::Gas) startCharge.price.value = gasBefore - Energy();
}

void PlayerInfo::CancelSearch() {
  OnSearchCancelled.Raise();
  RefundMissionStart();
}

void PlayerInfo::RefundMissionStart() {
  const auto [price, freeAttempt] = std::exchange(startCharge, {});
  AddCurrency(price.rType, price.value);
  if (freeAttempt) SetCurrentEventAttempted(false);
}

void PlayerInfo::SendMissionStartEvents(const std::string& type, int missionNumber, ResourceItem missionCost,
                                        bool isFree, const std::string& type2, const std::string& gameMode2,
                                        bool isOnlineRace) {
  const std::string car = GetGenericGameModeInfo();
  PlayerStat::Report("View",
                     {.counter = "game", .type = type, .type_2 = type2, .game_mode = car, .game_mode_2 = gameMode2},
                     isOnlineRace);
  constexpr int unreportedMissions = 4;  // the costs of the first tutorial missions aren't reported
  if (type == "tutorial" && missionNumber <= unreportedMissions) return;
  PlayerStat::Report("Search",
                     {.counter = "currency_grant",
                      .type = "mission_start",
                      .type_2 = isOnlineRace ? "online_race" : "",
                      .game_mode = car,
                      .end_state = Amounts(isFree ? ResourceItem{} : missionCost)},
                     isOnlineRace);
}

void PlayerInfo::OnOnlineRaceStarted(int raceCourseId, int otherPlayerCarId) {
  const ResourceItem cost{ResourceType::Gas, ONLINE_RACE_GAS_COST};
  SpendResource(cost);
  SendMissionStartEvents("online_race", /*missionNumber*/ -1, cost, /*isFree*/ false, std::to_string(raceCourseId),
                         GetGenericGameModeInfo(otherPlayerCarId), /*isOnlineRace*/ true);
}

bool PlayerInfo::MissionComplete(int zoneIndex, const MissionData& mission, int playerPosition) {
  if (!userData) return false;
  const float multiplier = PositionRewardConfig::FromMissionData(mission).GetMultiplierForPosition(playerPosition);
  const int count = MissionDataManager::Instance()->GetMaxMissionCount(zoneIndex, mission.markerType);
  if (GetMissionProgress(zoneIndex, mission.markerType) >= count) {
    if (MissionDataManager::IsRepeatable(mission.markerType)) AddScaledRewards(mission.rewards, multiplier);
    return false;
  }
  const int* car = Lookup(mission.oneTimeRewards, ResourceType::Car);
  const bool ownsCar = car && OwnsCar(*car);
  const bool oneTime = mission.HasOneTimeReward() && playerPosition == 1 && !IsMissionComplete(mission) && !ownsCar;
  if (oneTime)
    AddRewards(mission.oneTimeRewards);
  else
    AddScaledRewards(mission.rewards, multiplier);
  if (mission.markerType == MissionMarkerType::Event)
    userData->completedCurrentEventMission = true;
  else
    userData->gameProgress.Change(
        [&](GameProgressData& progress) { progress.MissionComplete(zoneIndex, int(mission.markerType)); });
  return oneTime;
}

void PlayerInfo::AddScaledRewards(const Rewards& rewards, float multiplier) {
  if (multiplier > 0.001f) AddRewards(ScaledRewards(rewards, multiplier));
}

Rewards PlayerInfo::ScaledRewards(const Rewards& rewards, float multiplier) {
  Rewards scaled;
  for (const auto& [kind, amount] : rewards)
    scaled[kind] = kind == ResourceType::Coin || kind == ResourceType::Diamond ? Scaled(amount, multiplier) : amount;
  return scaled;
}

std::pair<Rewards, Rewards> PlayerInfo::GetMissionRewards(const MissionData& mission) {
  if (!mission.HasOneTimeReward()) return {mission.rewards, {}};
  const int* car = Lookup(mission.oneTimeRewards, ResourceType::Car);
  const bool ownsEventCar =
      mission.markerType == MissionMarkerType::Event && mission.oneTimeRewards.size() == 1 && car && OwnsCar(*car);
  if (IsMissionComplete(mission) || ownsEventCar) return {mission.rewards, mission.oneTimeRewards};
  return {mission.oneTimeRewards, mission.rewards};
}

int PlayerInfo::GetMissionProgress(int zoneIndex, MissionMarkerType type) const {
  return userData ? userData->gameProgress->GetMissionProgress(zoneIndex, int(type)) : 0;
}
void PlayerInfo::ResetMissionProgress(int zoneIndex, MissionMarkerType type) {
  if (userData)
    userData->gameProgress.Change(
        [&](GameProgressData& progress) { progress.ResetMissionProgress(zoneIndex, int(type)); });
}

bool PlayerInfo::IsMissionComplete(const MissionData& mission) const {
  if (mission.markerType == MissionMarkerType::Event) return CurrentEventCompleted();
  return GetMissionProgress(mission.zoneId, mission.markerType) >= mission.MissionNumber;
}
bool PlayerInfo::CanPlayMission(const MissionData& mission) const {
  return MissionDataManager::IsRepeatable(mission.markerType) ||
         GetMissionProgress(mission.zoneId, mission.markerType) <
             MissionDataManager::Instance()->GetMaxMissionCount(mission.zoneId, mission.markerType);
}
bool PlayerInfo::IsLastBossMission(int zoneIndex, const MissionData& mission) const {
  return MissionDataManager::Instance()->GetMaxMissionCount(zoneIndex, mission.markerType) ==
         GetMissionProgress(zoneIndex, mission.markerType);
}
int PlayerInfo::GetMissionUnlocksAtBoss(const MissionData* mission, int zoneId) const {
  return mission ? MissionDataManager::Instance()->GetMissionMarkerUnlockAtBossLevel(zoneId, mission->markerType) : 0;
}
bool PlayerInfo::IsMissionLocked(const MissionData* mission, int zoneId) const {
  return GetMissionProgress(zoneId, MissionMarkerType::Boss) < GetMissionUnlocksAtBoss(mission, zoneId);
}
bool PlayerInfo::IsTutorialShown() {
  const PlayerInfo* player = IfAvailable();
  return player && (player->CurrentZoneId() != 0 || player->GetMissionProgress(0, MissionMarkerType::Story) != 0 ||
                    player->PlayerTutorialLevel() >= FirstSteps::Done || player->PlayerTutorialBossLevel() > 0);
}
bool PlayerInfo::UserCompletedAnyMissions(int zoneIndex) const {
  return IsTutorialShown() ? GetMissionProgress(zoneIndex, MissionMarkerType::Story) > 0
                           : GetMissionProgress(zoneIndex, MissionMarkerType::Tutorial) >= FirstSteps::Boss;
}

DateTime PlayerInfo::GetNextMissionFreeTime() const { return GameClock::UtcNow().Date().AddDays(1); }
DateTime PlayerInfo::GetMissionLastAttemptedTimestamp(const MissionData& mission) const {
  return userData ? userData->gameProgress->GetMissionLastAttemptedTimestamp(mission.zoneId, int(mission.markerType))
                  : DateTime();
}

// A completed zone stays cleared, even if an update adds another boss to it.
bool PlayerInfo::IsZoneCleared(int zoneId) const {
  return zoneId < PlayerZoneCompleteLevel() ||
         GetMissionProgress(zoneId, MissionMarkerType::Boss) >=
             MissionDataManager::Instance()->GetMaxMissionCount(zoneId, MissionMarkerType::Boss);
}
// Returns the first zone that isn't cleared. If all are, returns the number of zones, which isn't a valid zone.
int PlayerInfo::GetMaxPlayableZoneID() const {
  const int zones = MissionDataManager::Instance()->GetTotalZoneCount();
  int cleared = 0;
  while (cleared < zones && IsZoneCleared(cleared)) ++cleared;
  return cleared;
}

void PlayerInfo::UpdateDistanceTravelled(float distance) {
  if (distance > 0) OnDistanceTravelledUpdated.Raise(distance);
}
void PlayerInfo::IncreaseLevel() {
  if (userData) userData->playerLevel = PlayerLevel() + 1;
}
