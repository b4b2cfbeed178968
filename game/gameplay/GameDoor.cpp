#include "game/gameplay/GameDoor.h"

#include "game/gameplay/LevelManager.h"

REGISTER(GameDoor)

void GameDoor::ToFeastLane() { LevelManager::ChangeGame("StandardMenu"); }
void GameDoor::ToGarage() { LevelManager::ChangeGame("game_base"); }
