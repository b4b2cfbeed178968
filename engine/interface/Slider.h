#pragma once
#include "engine/interface/Control.h"

namespace engine {

// A slider, or a progress bar if it has no knob.
class Slider : public Control {
 public:
  float least = 0, most = 1;
  bool knob = true;
  Tint fill;  // of the part up to the value
  Event<float> onChanged;
  float Value() const { return value; }
  void SetValue(float v) { value = glm::clamp(v, least, most); }  // doesn't raise onChanged
  void Move(float v);                                             // also raises onChanged

  bool TakesDrag() const override { return interactable; }
  bool IsPressed() const { return pressed; }
  bool Arrow(vec2 way) override;
  void OnPointerDown(const PointerEvent& e) override;
  void OnPointerUp(const PointerEvent&) override { pressed = false; }
  void OnDisable() override { pressed = false; }
  void OnDrag(const PointerEvent& e) override { Follow(e); }
  void Draw(const Brush& brush) override;
  MEMBERS(Slider, Control, least, most, knob, fill, Value)

 private:
  static constexpr float knobRadius = 24;
  void Follow(const PointerEvent& event);
  float value = 0;
  bool pressed = false;
};

}  // namespace engine
