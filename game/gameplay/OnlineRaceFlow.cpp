// Races against other players.
#include "game/gameplay/GameplayManager.h"

void GameplayManager::GameStateGameRejoin() { NotBuilt("GameplayManager::GameStateGameRejoin"); }
void GameplayManager::GameStateReconnect() { NotBuilt("GameplayManager::GameStateReconnect"); }
Routine GameplayManager::InitializeCarAfterPhotonView(bool) {
  NotBuilt("GameplayManager::InitializeCarAfterPhotonView");
  co_return;
}
void GameplayManager::PrepareOnlineRace(int, VKX_CarControllerV3*) { NotBuilt("GameplayManager::PrepareOnlineRace"); }
void GameplayManager::SetOnlineCarPositions(MissionMode&, bool) { NotBuilt("GameplayManager::SetOnlineCarPositions"); }
void GameplayManager::RespawnOnlineCar() { NotBuilt("GameplayManager::RespawnOnlineCar"); }
Routine GameplayManager::EnablePhysicsAfterDelay(Ref<RigidBody>) {
  NotBuilt("GameplayManager::EnablePhysicsAfterDelay");
  co_return;
}
