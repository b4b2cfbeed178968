#include "game/driving/screens/Attention.h"

#include "engine/platform/SystemDialog.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/screens/hud/FadeOutText.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"

bool Attention::IsCountdownVisible() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  return canvas && canvas->countDownText && canvas->countDownText->IsShowingText();
}

bool Attention::IsWindowOpen() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  if (!canvas) return true;  // outside the driving game, nothing may interrupt the player
  if (SystemDialog::Current()) return true;
  if (canvas->processingTransaction && canvas->processingTransaction->Active()) return true;
  return AndroidBackButtonHandler::Available() && AndroidBackButtonHandler::Instance()->HasActiveDialogs();
}

bool Attention::IsNoticeVisible() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  const GenericInfoManager* notices = canvas ? canvas->genericInfoManager.Get() : nullptr;
  return notices && (notices->genericTextMessage->object->Active() || notices->IsHeld());
}

bool Attention::IsDriving() {
  using enum GameState;
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (!game) return false;
  if (game->countdownStarted || IsOneOf(game->gameState, {GAME_LOADING, GAME_BEGIN})) return true;
  if (!IsOneOf(game->gameState, {IN_PLAYING, GAME_PAUSE, MISSION_SUCCESS, MISSION_FAIL})) return false;
  const SharedMission mission = game->currentMissionData;
  if (!mission || mission->mType != MissionType::FreeRoam || game->InOnlineRace()) return true;
  constexpr float steeringThreshold = 0.2f;  // fraction of full lock
  const VKX_CarControllerV3* car = CurrentCar();
  return car && (car->liveRaceStatus == LiveRaceStatus::Matched || std::abs(car->steerInput) >= steeringThreshold);
}

bool Attention::IsFree() {
  const bool isLoading = LevelManager::Available() && LevelManager::Instance()->IsLoadingScreenVisible();
  return !isLoading && !IsCountdownVisible() && !IsWindowOpen() && !IsNoticeVisible() && !IsDriving();
}
