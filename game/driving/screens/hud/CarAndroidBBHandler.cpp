#include "game/driving/screens/hud/CarAndroidBBHandler.h"

#include "engine/play/PlayScript.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"

REGISTER(CarAndroidBBHandler)

bool CarAndroidBBHandler::PauseRace() {
  // Also within the count before a race, as its pause button does.
  const bool driving = GameplayManager::IsIn(GameState::IN_PLAYING) || GameplayManager::IsIn(GameState::GAME_BEGIN);
  DrivingHUD* display = driving && CanvasManager::Available() ? CanvasManager::Instance()->DrivingHUD() : nullptr;
  if (!display || !display->object->Active() || HasActiveDialogs()) return false;
  display->PauseGame();
  return true;
}

void CarAndroidBBHandler::OnBack() {
  if (!PauseRace()) AndroidBackButtonHandler::OnBack();
}

void CarAndroidBBHandler::OnFocus(bool focused) {
  if (!focused && !PlayScript::playing) PauseRace();
}
