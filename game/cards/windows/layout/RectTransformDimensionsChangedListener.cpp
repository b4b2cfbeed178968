#include "game/cards/windows/layout/RectTransformDimensionsChangedListener.h"

REGISTER(RectTransformDimensionsChangedListener)

void RectTransformDimensionsChangedListener::OnResize() {
  const std::vector<SceneObject*>& children = object->Children();
  if (object->Active() && std::none_of(children.begin(), children.end(), [](const auto* o) { return o->ActiveSelf(); }))
    Run(SwitchOff());
}

Routine RectTransformDimensionsChangedListener::SwitchOff() {
  co_await EndOfFrame{};
  object->SetActive(false);
}
