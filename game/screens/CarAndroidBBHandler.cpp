#include "game/screens/CarAndroidBBHandler.h"

#include "game/gameplay/GameplayManager.h"
#include "game/screens/CanvasManager.h"
#include "game/screens/DrivingHUD.h"

REGISTER(CarAndroidBBHandler)

void CarAndroidBBHandler::OnBack() {
  const bool driving = GameplayManager::Available() && GameplayManager::Instance()->gameState == GameState::IN_PLAYING;
  DrivingHUD* display = driving && CanvasManager::Available() ? CanvasManager::Instance()->DrivingHUD() : nullptr;
  if (display && !HasActiveDialogs()) return display->PauseGame();
  AndroidBackButtonHandler::OnBack();
}
