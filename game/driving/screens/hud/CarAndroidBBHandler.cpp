#include "game/driving/screens/hud/CarAndroidBBHandler.h"

#include "engine/play/PlayScript.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"

REGISTER(CarAndroidBBHandler)

bool CarAndroidBBHandler::PauseRace() {
  // Also during countdowns: the state is GAME_BEGIN before a race, and GAME_PAUSE after a rewind.
  using enum GameState;
  const bool inRace = std::ranges::any_of(std::array{IN_PLAYING, GAME_BEGIN, GAME_PAUSE}, &GameplayManager::IsIn);
  DrivingHUD* hud = inRace && CanvasManager::Available() ? CanvasManager::Instance()->DrivingHUD() : nullptr;
  if (!hud || !hud->object->Active() || HasActiveDialogs()) return false;
  hud->PauseGame();
  return true;
}

void CarAndroidBBHandler::OnBack() {
  if (!PauseRace()) AndroidBackButtonHandler::OnBack();
}

void CarAndroidBBHandler::OnFocus(bool focused) {
  if (focused || PlayScript::playing) return;
  // Close the full map, since the race would go on behind it.
  if (MapController::Available()) MapController::Instance()->minimizing();
  PauseRace();
}
