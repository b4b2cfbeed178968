#pragma once
#include "game/Game.h"

// For buttons that open one window and close another.
class WindowHandler : public Component {
 public:
  void openWindow(SceneObject* window) { window->SetActive(true); }
  void closeWindow() { object->SetActive(false); }
  MEMBERS(WindowHandler, Component, closeWindow)
};
