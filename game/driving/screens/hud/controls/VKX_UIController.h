#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Slider.h"
#include "game/Game.h"

// Turns an on-screen control into a pedal that is pressed and released gradually.
class VKX_UIController : public Component {
 public:
  Ref<Button> button;
  Ref<Slider> slider;
  Event<bool> isPressed;
  float input = 0;  // 0 to 1
  bool pressing = false;

  void OnCreate() override;
  void OnUpdate() override;
  void OnDisable() override {
    input = 0;
    if (std::exchange(pressing, false)) isPressed.Raise(false);
  }
  MEMBERS(VKX_UIController, Component, button, slider)
};
