#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Slider.h"
#include "game/Game.h"

// Turns an on-screen control into a pedal that is pressed and released gradually.
class VKX_UIController : public Component {
 public:
  Ref<Button> button;
  Ref<Slider> slider;
  Event<bool> isPressed;  // raised when it is pressed or released, and while it is disabled
  float input = 0;        // 0 to 1
  bool pressing = false;

  void OnCreate() override;
  void OnUpdate() override;
  void OnDisable() override {
    input = 0;
    const bool wasPressed = std::exchange(pressing, false);
    if (wasPressed) isPressed.Raise(false);
  }
  MEMBERS(VKX_UIController, Component, button, slider)
};
