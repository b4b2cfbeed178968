#pragma once
#include "game/Game.h"

// Whether the pointer lies over the interface, so that the scene behind it must not answer.
struct IsMouseOverUI {
  static bool IsPointerOverUIElement();
  static bool IsPointerOverUIElement(const std::vector<SceneObject*>& results);
  static std::vector<SceneObject*>
  GetEventSystemRaycastResults();  // the part of the interface below the pointer, if any
};
