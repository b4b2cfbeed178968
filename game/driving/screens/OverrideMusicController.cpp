#include "game/driving/screens/OverrideMusicController.h"

#include "game/driving/gameplay/GameplayManager.h"

REGISTER(OverrideMusicController)

void OverrideMusicController::OnStart() {
  if (!piece.empty()) AudioManager::ChooseMusic(BackgroundMusicString, piece);
  Tandrel::EventManager::Instance()->AddListener(this);
  OnEventHappend(Tandrel::EventType::GameStateChanged);  // the game may already be in one of `places`
}

void OverrideMusicController::OnDisable() {
  if (Tandrel::EventManager::Available()) Tandrel::EventManager::Instance()->RemoveListener(this);
}

void OverrideMusicController::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType != Tandrel::EventType::GameStateChanged || !gameplayManager) return;
  if (Contains(places, gameplayManager->gameState))
    PlaySong();
  else
    StopSong();
}
