#include "game/driving/gameplay/GameScene.h"

#include "game/driving/city/traffic/TrafficSystem.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/SceneLoadOptimizer.h"
#include "game/driving/missions/DistanceJumpMode.h"
#include "game/driving/missions/FloorJumpMode.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/missions/ObstacleMode.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/SpeedCameraMode.h"
#include "game/driving/missions/TemporaryZoneUnlocks.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/RemoteValues.h"

REGISTER(GameScene)

using Tandrel::EventType;

bool GameScene::GraphicsAllowTraffic() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  return player && player->userData && player->userData->GraphicSetting() >= 1;  // 0 is the lowest
}

void GameScene::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  GameplayManager::Instance()->SetTracksParents(racingMode.Get(), speedMode.Get(), freeMode.Get(), obstacleMode.Get(),
                                                floorJumpMode.Get(), distanceJumpMode.Get());
  if (MapController::Available()) MapController::Instance()->UpdateTerrainInfo();
  UpdateWall();
}

void GameScene::UpdateWall() {
  if (!greatWallClosedObjects) return;
  int zone = PlayerInfo::Available() ? PlayerInfo::Instance()->CurrentZoneId() : 0;
  if (TemporaryZoneUnlocks::Available()) zone = TemporaryZoneUnlocks::Instance()->HighestUnlockedZone();
  greatWallClosedObjects->SetActive(zone < MissionDataManager::RingZone);  // the zone behind the wall
}

void GameScene::OnEventHappend(EventType eventType) {
  if (eventType == EventType::GarageLoading) {
    ShowPart(directionalLight, false);
    SceneLoadOptimizer::Instance()->OptimizeInGameObjectsForGarageLoad();
  }
  if (eventType == EventType::LevelLoaded || eventType == EventType::PlayerDataChanged) UpdateWall();
  if (eventType == EventType::LevelLoaded) {
    ShowPart(inGameObjects, true);
    ShowPart(directionalLight, true);
  }

  TrafficSystem* traffic = TrafficSystem::Instance();
  if (!traffic) return;
  if (eventType == EventType::LevelLoaded && GraphicsAllowTraffic() && !Remote().IsTrafficDisabled)
    traffic->InstantiateTrafficVehicles();
  if (eventType == EventType::QualitySettingUpdated && !GraphicsAllowTraffic()) traffic->ClearAllRegisteredVehicle();
}
