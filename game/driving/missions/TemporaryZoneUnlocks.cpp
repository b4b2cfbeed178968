#include "game/driving/missions/TemporaryZoneUnlocks.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"

REGISTER(TemporaryZoneUnlocks)

using Tandrel::EventType;

namespace {

constexpr float leaveTimeout = 10, joinTimeout = 10;  // seconds

// The last zone that is permanently open. In free roaming it depends on the player's progress, not on the zone that the
// map shows.
int ReachedZone() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return 0;
  if (!TemporaryZoneUnlocks::IsFreeRoam()) return player->CurrentZoneId();
  return std::min(player->GetMaxPlayableZoneID(), MissionDataManager::MaxZoneCount - 1);
}

void NotifyZonesChanged() { Tandrel::EventManager::Instance()->PropagateEvent(EventType::PlayerDataChanged); }

}  // namespace

bool PlayerInfo::IsFreeRoamZoneAvailable(int zone) const {
  const TemporaryZoneUnlocks* unlocks = TemporaryZoneUnlocks::IfAvailable();
  return unlocks ? unlocks->ZoneAvailable(zone) : CurrentZoneId() >= zone;
}

void TemporaryZoneUnlocks::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  // No effect so far: only owners of the season pass would change rooms, and every zone is already open to them.
  switchRooms = Remote().TempZoneUnlockSwitchesRoom;
}

void TemporaryZoneUnlocks::OnEventHappend(EventType eventType) {
  if (eventType == EventType::GarageLoaded) ResetPlayerState();
}

void TemporaryZoneUnlocks::ResetPlayerState() {
  std::ranges::fill(zonesUnlocked, false);
  NotifyZonesChanged();
}

bool TemporaryZoneUnlocks::IsFreeRoam() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  return game && game->currentMissionData && game->currentMissionData->mType == MissionType::FreeRoam;
}

bool TemporaryZoneUnlocks::IsVip() { return ThisRun().isVipPremium || RacePassDataManager::PlayerHasPass(); }

int TemporaryZoneUnlocks::HighestUnlockedZone() const {
  int highest = ReachedZone();
  if (!IsFreeRoam()) return highest;
  if (IsVip()) return MissionDataManager::MaxZoneCount - 1;
  for (int zone = highest + 1; zone < MissionDataManager::MaxZoneCount; ++zone)
    if (zonesUnlocked[zone]) highest = zone;
  return highest;
}

bool TemporaryZoneUnlocks::ZoneAvailable(int zone) const {
  if (zone <= ReachedZone()) return true;
  if (!IsFreeRoam()) return false;
  return IsVip() || (zone >= 0 && zone < MissionDataManager::MaxZoneCount && zonesUnlocked[zone]);
}

void TemporaryZoneUnlocks::SetZoneUnlocked(int zone, bool notify) {
  constexpr int ring = MissionDataManager::RingZone, shore = ring + 1;
  if (zone < 0 || zone >= MissionDataManager::MaxZoneCount) return;
  zonesUnlocked[zone] = true;
  if (zone == shore) zonesUnlocked[ring] = true;  // the only way to the shore leads through the ring
  if (notify) NotifyZonesChanged();
}

void TemporaryZoneUnlocks::UnlockZone(int zone, bool allowRoomSwitch) {
  if (!allowRoomSwitch) {
    if (IsFreeRoam()) SetZoneUnlocked(zone, true);
    return;
  }
  if (!FreeRoamMode::Available()) return;
  const Action<> whenLoaded(this, [this, zone] {
    if (const auto& car = GameplayManager::Instance()->currentCar) oldPos = car->transform->WorldPosition();
    SetZoneUnlocked(zone, !switchRooms);
    if (!switchRooms) return;
    const int lastZone = std::max(MissionDataManager::Instance()->GetTotalZoneCount() - 1, 0);
    Run(DisconnectFromRoomAndJoinNewRoom(lastZone));
  });
  FreeRoamMode::Instance()->DoWhenLoaded(whenLoaded);
}

// A lost connection may never report that the player has left, so the wait has a limit.
Routine TemporaryZoneUnlocks::LeaveRoom(Ref<VKX_PhotonManager> rooms) {
  const auto left = std::make_shared<bool>(false);
  const Action<> onLeft(this, [left] { *left = true; });
  const Finally forget([&] {
    if (rooms) rooms->onDisconnectFromRoom.Remove(onLeft);
  });
  rooms->onDisconnectFromRoom.Add(onLeft);
  rooms->LeaveRoom();
  co_await Until([left] { return *left || !VKX_PhotonManager::InRoom(); }, leaveTimeout);
}

Routine TemporaryZoneUnlocks::DisconnectFromRoomAndJoinNewRoom(int zone) {
  const Ref<VKX_PhotonManager> rooms = GameplayManager::Instance()->photonManager;
  if (!rooms) co_return;
  co_await LeaveRoom(rooms);

  const ZoneMissions& missions = MissionDataManager::Instance()->GetMissionData(zone);
  const auto group = missions.find(MissionMarkerType::FreeRoam);
  if (group == missions.end() || group->second.missions.empty()) co_return;
  GameplayManager& game = *GameplayManager::Instance();
  PlayerInfo::Instance()->PlayMission(group->second.missions.front(), MissionPlayableReason::MultiplayerPlayable);
  game.ChangeState(GameState::GAME_LOADING);
  rooms->onDisconnectFromRoom.Remove(this, &TemporaryZoneUnlocks::ResetPlayerState);  // from an earlier switch
  rooms->onDisconnectFromRoom.Add(this, &TemporaryZoneUnlocks::ResetPlayerState);
  game.onMissionStartSingleCall.Add(Action<>(this, [this] {
    if (const auto& car = GameplayManager::Instance()->currentCar) car->transform->SetWorldPosition(oldPos);
  }));
}

void TemporaryZoneUnlocks::UnlockZoneAfterRewardedAd(int zone, const std::string& roomCode) {
  if (!IsFreeRoam() || roomCode.empty() || !GameplayManager::Instance()->photonManager) return UnlockZone(zone, false);
  Run(BackToRoomAndUnlock(zone, roomCode));
}

// The connection may have been lost during the ad.
Routine TemporaryZoneUnlocks::BackToRoomAndUnlock(int zone, std::string roomCode) {
  const Ref<VKX_PhotonManager> rooms = GameplayManager::Instance()->photonManager;
  const auto inRoom = [rooms, roomCode] {
    return VKX_PhotonManager::InRoom() && rooms && rooms->GetRoomName() == roomCode;
  };
  if (inRoom()) {
    UnlockZone(zone, false);
    co_return;
  }
  if (VKX_PhotonManager::InRoom()) co_await LeaveRoom(rooms);
  if (!IsFreeRoam() || !rooms) co_return;
  rooms->ConnectToServer(true, roomCode);
  co_await Until(inRoom, joinTimeout);
  if (!IsFreeRoam()) co_return;
  if (!inRoom()) LogWarning("[TemporaryZoneUnlocks] Could not rejoin room '{}' before rewarded zone unlock.", roomCode);
  UnlockZone(zone, false);
}
