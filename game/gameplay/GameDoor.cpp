#include "game/gameplay/GameDoor.h"

#include "game/gameplay/GameplayManager.h"
#include "game/gameplay/LevelManager.h"

REGISTER(GameDoor)

void GameDoor::ToFeastLane() { LevelManager::ChangeGame("StandardMenu"); }
void GameDoor::ToGarage() { LevelManager::ChangeGame("game_base"); }

void GameDoor::OnStart() {
  if (!afterFirstSteps) return;
  Refresh();
  Tandrel::EventManager::Instance()->AddListener(this);
}

void GameDoor::OnEventHappend(Tandrel::EventType type) {
  if (type == Tandrel::EventType::GameStateChanged) Refresh();
}

void GameDoor::Refresh() { object->SetActive(GameplayManager::IsTutorialShown()); }
