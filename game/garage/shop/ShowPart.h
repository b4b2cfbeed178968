#pragma once
#include "game/Game.h"

// Shows or hides a part of a screen that content may leave out.
inline void ShowPart(const Ref<SceneObject>& part, bool on) {
  if (part) part->SetActive(on);
}
template <class T>
void ShowPart(const Ref<T>& component, bool on) {
  if (component) component->object->SetActive(on);
}
