#include "game/driving/missions/guidance/GuideArrowControl.h"

REGISTER(GuideArrowControl)

void GuideArrowControl::SetActive(bool active) { object->SetActive(active); }

void GuideArrowControl::OnUpdate() {
  ShowPart(wrongWayText, useWrongWayEffect && wrongWay);
  const Colour& colour = useWrongWayEffect && wrongWay ? wrongWayColor : startColor;
  if (rend) rend->values0 = {colour.r, colour.g, colour.b, colour.a};
}

// The arrow is so high up that the camera would see it from below. It is tilted towards the camera, as if it lay on a
// table.
void GuideArrowControl::OnLateUpdate() {
  constexpr float tilt = 58;  // degrees
  if (!rend || !object->Parent()) return;
  const vec3 right = object->Parent()->transform->Right();
  rend->transform->SetWorldRotation(glm::angleAxis(glm::radians(-tilt), right) * transform->WorldRotation());
}

void GuideArrowControl::OnDisable() {
  wrongWay = false;
  ShowPart(wrongWayText, false);
}
