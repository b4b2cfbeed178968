#pragma once
#include "engine/interface/Pointer.h"
#include "game/Game.h"

// An on-screen joystick whose knob follows the finger.
class VKX_UIJoystick : public Widget, public PointerTarget {
 public:
  Ref<SceneObject> knob;
  float reach = 80;                              // how far the knob can move from the centre, in canvas units
  float inputHorizontal = 0, inputVertical = 0;  // −1 to 1

  bool TakesPress() const override { return true; }
  bool TakesDrag() const override { return true; }
  void OnPointerDown(const PointerEvent& event) override { Follow(event); }
  void OnDrag(const PointerEvent& event) override { Follow(event); }
  void OnPointerUp(const PointerEvent&) override { Release(); }
  void OnDisable() override { Release(); }
  MEMBERS(VKX_UIJoystick, Widget, knob, reach)

 private:
  void Follow(const PointerEvent& event);
  void Release() { Show(vec2(0)); }
  void Show(vec2 input);  // and stores it
};
