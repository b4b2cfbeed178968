#include "game/gameplay/GameScene.h"

#include "game/missions/DistanceJumpMode.h"
#include "game/missions/FloorJumpMode.h"
#include "game/missions/FreeRoamMode.h"
#include "game/missions/ObstacleMode.h"
#include "game/missions/RacingMode.h"
#include "game/missions/SpeedCameraMode.h"

REGISTER(GameScene)
void GameScene::UpdateWall() { NotBuilt("GameScene::UpdateWall"); }
void GameScene::OnEventHappend(Tandrel::EventType) { NotBuilt("GameScene::OnEventHappend"); }
void GameScene::OnStart() { NotBuilt("GameScene::OnStart"); }
void GameScene::OnDestroy() { NotBuilt("GameScene::OnDestroy"); }
