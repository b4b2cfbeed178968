#include "game/gameplay/LevelManager.h"

#include "game/startup/LoadingScreen.h"

REGISTER(LevelManager)

void LevelManager::OnStart() { isGarageLoaded = isLevelLoaded = isLevelLoading = false; }
void LevelManager::LoadGarage(Action<>) { NotBuilt("LevelManager::LoadGarage"); }
void LevelManager::UnloadGarage() { NotBuilt("LevelManager::UnloadGarage"); }
void LevelManager::LoadLevel(int) { NotBuilt("LevelManager::LoadLevel"); }
void LevelManager::UnloadLevel() { NotBuilt("LevelManager::UnloadLevel"); }
