#include "game/driving/screens/hud/CarAndroidBBHandler.h"

#include "engine/play/PlayScript.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"

REGISTER(CarAndroidBBHandler)

bool CarAndroidBBHandler::PauseRace() {
  // Like the pause button, this also works during the countdown before a race and after a rewind.
  using enum GameState;
  const bool driving = std::ranges::any_of(std::array{IN_PLAYING, GAME_BEGIN, GAME_PAUSE}, &GameplayManager::IsIn);
  DrivingHUD* display = driving && CanvasManager::Available() ? CanvasManager::Instance()->DrivingHUD() : nullptr;
  if (!display || !display->object->Active() || HasActiveDialogs()) return false;
  display->PauseGame();
  return true;
}

void CarAndroidBBHandler::OnBack() {
  if (!PauseRace()) AndroidBackButtonHandler::OnBack();
}

void CarAndroidBBHandler::OnFocus(bool focused) {
  if (focused || PlayScript::playing) return;
  if (MapController::Available()) MapController::Instance()->minimizing();  // the race would go on behind the full map
  PauseRace();
}
