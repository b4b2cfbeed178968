#include "game/screens/driving/CarAndroidBBHandler.h"

#include "game/gameplay/GameplayManager.h"
#include "game/screens/CanvasManager.h"
#include "game/screens/driving/DrivingHUD.h"

REGISTER(CarAndroidBBHandler)

void CarAndroidBBHandler::OnBack() {
  const bool driving = GameplayManager::IsIn(GameState::IN_PLAYING);
  DrivingHUD* display = driving && CanvasManager::Available() ? CanvasManager::Instance()->DrivingHUD() : nullptr;
  if (display && !HasActiveDialogs()) return display->PauseGame();
  AndroidBackButtonHandler::OnBack();
}
