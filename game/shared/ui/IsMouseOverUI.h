#pragma once
#include "game/Game.h"

// Tells whether the pointer is over the UI. If it is, the scene behind the UI has to ignore the pointer.
struct IsMouseOverUI {
  static bool IsPointerOverUIElement();
  static bool IsPointerOverUIElement(const std::vector<SceneObject*>& results);
  static std::vector<SceneObject*> GetEventSystemRaycastResults();  // the UI object below the pointer, if any
};
