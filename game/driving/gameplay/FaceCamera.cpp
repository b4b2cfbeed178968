#include "game/driving/gameplay/FaceCamera.h"

#include "engine/draw/Camera.h"
#include "engine/interface/Widget.h"
#include "engine/platform/Window.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"

REGISTER(FaceCamera)

bool FaceCamera::KeepOnScreen(const Camera& eye) {
  constexpr float margin = 16;          // pixels
  constexpr float defaultPivot = 0.5f;  // fraction of the sign's width that is to the left of the car
  Rect* sign = Rect::Of(object);
  if (!sign) return true;
  float textStart = INFINITY, textEnd = -INFINITY;  // edges of the texts, measured from the sign's left edge
  for (const SceneObject* child : object->Children()) {
    const Rect* words = child->Active() ? Rect::Of(child) : nullptr;
    if (!words) continue;
    const float left = words->Position().x + words->Low().x - sign->Low().x;
    textStart = std::min(textStart, left);
    textEnd = std::max(textEnd, left + words->Extent().x);
  }
  const vec3 worldPosition = transform->WorldPosition(), screenPosition = eye.ToScreen(worldPosition);
  const float signWidth = sign->Extent().x, screenWidth = float(Window::Size().x);
  const float pixelsPerUnit =
      (eye.ToScreen(worldPosition + eye.transform->Right() * transform->Scale().x) - screenPosition).x;
  const bool onScreen = screenPosition.z > 0 && screenPosition.x > 0 && screenPosition.x < screenWidth;
  float pivot = defaultPivot;
  if (onScreen && pixelsPerUnit > 0 && textStart < textEnd) {
    const float pivotAtLeftMargin = (textStart + (screenPosition.x - margin) / pixelsPerUnit) / signWidth;
    const float pivotAtRightMargin = (textEnd - (screenWidth - margin - screenPosition.x) / pixelsPerUnit) / signWidth;
    pivot = std::max(std::min(defaultPivot, pivotAtLeftMargin), pivotAtRightMargin);
  }
  sign->SetPivot({pivot, sign->Pivot().y});
  return onScreen;
}

void FaceCamera::OnLateUpdate() {
  const Camera* eye = isVisible ? Camera::Main() : nullptr;
  if (!eye) return;
  transform->SetWorldRotation(LookRotation(eye->transform->Forward()));
  const float cameraDistance = glm::distance(eye->transform->WorldPosition(), transform->WorldPosition());
  transform->SetScale(initialScale * std::max(1.f, cameraDistance / shrinksUntil));
  const bool onScreen = KeepOnScreen(*eye);
  constexpr float startTextDuration = 1.7f;  // seconds
  const bool countingDown = GameplayManager::Available() && GameplayManager::Instance()->countdownStarted;
  if (countingDown) startTextGoneAt = Time::now + startTextDuration;
  Group* group = Get<Group>();
  if (!group) return;

  constexpr float invisibleAt = 5;  // metres; even closer to the camera, the sign would fill the screen
  constexpr float opaqueAt = 8;     // metres
  const CarManager* cars = CarManager::IfAvailable();
  const bool isIntroCameraShown = cars && cars->carCam && !cars->carCam->isRendering;
  const bool isMissionOver =
      GameplayManager::IsIn(GameState::MISSION_SUCCESS) || GameplayManager::IsIn(GameState::MISSION_FAIL);
  const bool isHidden = isIntroCameraShown || isMissionOver || !onScreen || Time::now < startTextGoneAt;
  const float targetAlpha = isHidden ? 0 : Clamp01((cameraDistance - invisibleAt) / (opaqueAt - invisibleAt));
  group->alpha = std::min(targetAlpha, group->alpha + Time::delta);  // disappears at once, but fades in
}
