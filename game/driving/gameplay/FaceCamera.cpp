#include "game/driving/gameplay/FaceCamera.h"

#include "engine/draw/Camera.h"
#include "engine/interface/Widget.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"

REGISTER(FaceCamera)

void FaceCamera::OnLateUpdate() {
  const Camera* eye = seen ? Camera::Main() : nullptr;
  if (!eye) return;
  transform->SetWorldRotation(LookRotation(eye->transform->Forward()));
  constexpr float gone = 5, whole = 8;  // metres; over a car close behind the player it would fill the screen
  const float away = glm::distance(eye->transform->WorldPosition(), transform->WorldPosition());
  transform->SetScale(usualScale * std::max(1.f, away / shrinksUntil));
  const CarManager* cars = CarManager::IfAvailable();
  const bool flight = cars && cars->carCam && !cars->carCam->isRendering;  // it would see the name from behind
  const bool counts = GameplayManager::Available() && GameplayManager::Instance()->countdownStarted;
  const bool over = GameplayManager::IsIn(GameState::MISSION_SUCCESS) || GameplayManager::IsIn(GameState::MISSION_FAIL);
  Group* group = Get<Group>();
  if (!group) return;
  const float wanted = flight || counts || over ? 0 : Clamp01((away - gone) / (whole - gone));
  group->alpha = std::min(wanted, group->alpha + Time::delta);  // it comes when the signal has been read
}
