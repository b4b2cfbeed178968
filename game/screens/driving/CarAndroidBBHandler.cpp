/*
 * Sends the Android back key to the race's pause while the driving display is showing, and
 * otherwise to the base handler.
 */
#include "game/screens/driving/CarAndroidBBHandler.h"

#include "game/gameplay/GameplayManager.h"
#include "game/screens/CanvasManager.h"
#include "game/screens/driving/DrivingHUD.h"

REGISTER(CarAndroidBBHandler)

void CarAndroidBBHandler::OnBack() {
  // Also within the count before a race, as its pause button does.
  const bool driving = GameplayManager::IsIn(GameState::IN_PLAYING) || GameplayManager::IsIn(GameState::GAME_BEGIN);
  DrivingHUD* display = driving && CanvasManager::Available() ? CanvasManager::Instance()->DrivingHUD() : nullptr;
  // Returning here keeps the base handler from also acting on the same key press.
  if (display && display->object->Active() && !HasActiveDialogs()) return display->PauseGame();
  AndroidBackButtonHandler::OnBack();
}
