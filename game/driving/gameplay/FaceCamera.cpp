#include "game/driving/gameplay/FaceCamera.h"

#include "engine/draw/Camera.h"
#include "engine/interface/Widget.h"
#include "engine/platform/Window.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"

REGISTER(FaceCamera)

bool FaceCamera::KeepInPicture(const Camera& eye) {
  constexpr float margin = 16, usual = 0.5f;  // pixels; share of its width that lies to the left of its car
  Rect* sign = Rect::Of(object);
  if (!sign) return true;
  float low = INFINITY, high = -INFINITY;  // of the words, from the sign's left edge
  for (const SceneObject* part : object->Children()) {
    const Rect* words = part->Active() ? Rect::Of(part) : nullptr;
    if (!words) continue;
    const float left = words->Position().x + words->Low().x - sign->Low().x;
    low = std::min(low, left);
    high = std::max(high, left + words->Extent().x);
  }
  const vec3 place = transform->WorldPosition(), there = eye.ToScreen(place);
  const float wide = sign->Extent().x, screen = float(Window::Size().x);
  const float unit = (eye.ToScreen(place + eye.transform->Right() * transform->Scale().x) - there).x;  // pixels
  const bool inPicture = there.z > 0 && there.x > 0 && there.x < screen;
  float pivot = usual;
  if (inPicture && unit > 0 && low < high) {
    const float most = (low + (there.x - margin) / unit) / wide;
    const float least = (high - (screen - margin - there.x) / unit) / wide;
    pivot = std::max(std::min(usual, most), least);
  }
  sign->SetPivot({pivot, sign->Pivot().y});
  return inPicture;
}

void FaceCamera::OnLateUpdate() {
  const Camera* eye = seen ? Camera::Main() : nullptr;
  if (!eye) return;
  transform->SetWorldRotation(LookRotation(eye->transform->Forward()));
  constexpr float gone = 5, whole = 8;  // metres; over a car close behind the player it would fill the screen
  const float away = glm::distance(eye->transform->WorldPosition(), transform->WorldPosition());
  transform->SetScale(usualScale * std::max(1.f, away / shrinksUntil));
  const bool inPicture = KeepInPicture(*eye);
  const CarManager* cars = CarManager::IfAvailable();
  const bool flight = cars && cars->carCam && !cars->carCam->isRendering;  // it would see the name from behind
  const bool counts = GameplayManager::Available() && GameplayManager::Instance()->countdownStarted;
  const bool over = GameplayManager::IsIn(GameState::MISSION_SUCCESS) || GameplayManager::IsIn(GameState::MISSION_FAIL);
  constexpr float signalLasts = 1.7f;  // seconds
  if (counts) signalRead = Time::now + signalLasts;
  Group* group = Get<Group>();
  if (!group) return;
  const float wanted =
      flight || over || !inPicture || Time::now < signalRead ? 0 : Clamp01((away - gone) / (whole - gone));
  group->alpha = std::min(wanted, group->alpha + Time::delta);  // it comes when the signal has been read
}
