#include "game/driving/missions/guidance/GuideArrowControl.h"

REGISTER(GuideArrowControl)

void GuideArrowControl::SetActive(bool active) { object->SetActive(active); }

void GuideArrowControl::OnUpdate() {
  const bool isWarning = useWrongWayEffect && wrongWay;
  ShowPart(wrongWayText, isWarning);
  const Colour& colour = isWarning ? wrongWayColor : startColor;
  if (rend) rend->values0 = {colour.r, colour.g, colour.b, colour.a};
}

// Tilts the arrow towards the camera, which would otherwise see it from below.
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
