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
  for (const SceneObject* part : object->Children()) {
    const Rect* words = part->Active() ? Rect::Of(part) : nullptr;
    if (!words) continue;
    const float left = words->Position().x + words->Low().x - sign->Low().x;
    textStart = std::min(textStart, left);
    textEnd = std::max(textEnd, left + words->Extent().x);
  }
  const vec3 place = transform->WorldPosition(), there = eye.ToScreen(place);
  const float signWidth = sign->Extent().x, screenWidth = float(Window::Size().x);
  const float unit = (eye.ToScreen(place + eye.transform->Right() * transform->Scale().x) - there).x;  // pixels
  const bool onScreen = there.z > 0 && there.x > 0 && there.x < screenWidth;
  float pivot = defaultPivot;
  if (onScreen && unit > 0 && textStart < textEnd) {
    const float most = (textStart + (there.x - margin) / unit) / signWidth;
    const float least = (textEnd - (screenWidth - margin - there.x) / unit) / signWidth;
    pivot = std::max(std::min(defaultPivot, most), least);
  }
  sign->SetPivot({pivot, sign->Pivot().y});
  return onScreen;
}

void FaceCamera::OnLateUpdate() {
  const Camera* eye = seen ? Camera::Main() : nullptr;
  if (!eye) return;
  transform->SetWorldRotation(LookRotation(eye->transform->Forward()));
  constexpr float invisibleAt = 5, opaqueAt = 8;  // metres; over a car close behind the player it would fill the screen
  const float away = glm::distance(eye->transform->WorldPosition(), transform->WorldPosition());
  transform->SetScale(initialScale * std::max(1.f, away / shrinksUntil));
  const bool onScreen = KeepOnScreen(*eye);
  const CarManager* cars = CarManager::IfAvailable();
  const bool flight = cars && cars->carCam && !cars->carCam->isRendering;  // it would show the name from behind
  const bool countingDown = GameplayManager::Available() && GameplayManager::Instance()->countdownStarted;
  const bool over = GameplayManager::IsIn(GameState::MISSION_SUCCESS) || GameplayManager::IsIn(GameState::MISSION_FAIL);
  constexpr float signalDuration = 1.7f;  // seconds
  if (countingDown) signalOverAt = Time::now + signalDuration;
  Group* group = Get<Group>();
  if (!group) return;
  const float wanted = flight || over || !onScreen || Time::now < signalOverAt
                           ? 0
                           : Clamp01((away - invisibleAt) / (opaqueAt - invisibleAt));
  group->alpha = std::min(wanted, group->alpha + Time::delta);  // fades in after the signal
}
