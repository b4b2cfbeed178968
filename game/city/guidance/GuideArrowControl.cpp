#include "game/city/guidance/GuideArrowControl.h"

REGISTER(GuideArrowControl)

void GuideArrowControl::SetActive(bool active) { object->SetActive(active); }

void GuideArrowControl::OnUpdate() {
  if (wrongWayText) wrongWayText->SetActive(useWrongWayEffect && wrongWay);
  const Colour& colour = useWrongWayEffect && wrongWay ? wrongWayColor : startColor;
  if (rend) rend->values0 = {colour.r, colour.g, colour.b, colour.a};
}

void GuideArrowControl::OnDisable() {
  useWrongWayEffect = wrongWay = false;
  if (wrongWayText) wrongWayText->SetActive(false);
}
