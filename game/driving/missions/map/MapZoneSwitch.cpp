#include "game/driving/missions/map/MapZoneSwitch.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/MissionData.h"

REGISTER(MapZoneSwitch)

void MapZoneSwitch::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  UpdateMap();
}

void MapZoneSwitch::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::PlayerDataChanged) UpdateMap();
}

void MapZoneSwitch::UpdateMap() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!game || !game->currentMissionData || !player) return;
  currentPlayerZone = player->CurrentZoneId();
  const bool roaming = game->currentMissionData->mType == MissionType::FreeRoam;
  for (int zone = 0; zone < int(zoneOverlays.size()); ++zone) {
    const bool closed = roaming ? !player->IsFreeRoamZoneAvailable(zone) : zone > currentPlayerZone;
    if (zoneOverlays[zone]) zoneOverlays[zone]->SetActive(closed);
  }
}
