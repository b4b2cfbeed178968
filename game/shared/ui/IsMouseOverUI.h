#pragma once
#include "game/Game.h"

// Tells whether the pointer is over the UI, so that the scene behind it can ignore it.
struct IsMouseOverUI {
  static bool IsPointerOverUIElement();
  static bool IsPointerOverUIElement(const std::vector<SceneObject*>& results);
  static std::vector<SceneObject*> GetEventSystemRaycastResults();  // the object below the pointer, if any
};
