#include "game/driving/gameplay/SceneLight.h"

#include "game/driving/gameplay/GameplayManager.h"

REGISTER(SceneLight)

void SceneLight::OnStart() {
  Apply();
  Tandrel::EventManager::Instance()->AddListener(this);
}

void SceneLight::OnEventHappend(Tandrel::EventType type) {
  if (type == Tandrel::EventType::GameStateChanged) Apply();
}

void SceneLight::Apply() {
  if (!GameplayManager::Available()) return;
  switch (GameplayManager::Instance()->gameState) {
    case GameState::GAME_LOADING:
    case GameState::IN_GARAGE:
    case GameState::IN_MISSION_SCREEN:
    case GameState::PRE_LOADING:
      View::shadows = false;
      break;
    default:
      View::shadows = initialShadows;
  }
}
