#pragma once
#include "engine/interface/Pointer.h"
#include "engine/interface/Text.h"
#include "engine/scene/Template.h"

namespace engine {

// A surface to press, in a look of the theme ("next", "normal", "quiet"), with a label and an icon of its own. `click`
// is bound by content, `onClick` by code.
class Button : public Widget, public PointerTarget {
 public:
  std::string look = "normal";
  std::string label, icon, style = "D5";
  float radius = 18, iconSize = 40;
  bool interactable = true, chosen = false;
  std::vector<std::string> keys;  // press it too
  Operations click;
  Event<> onClick;

  bool IsPressed() const { return pressed || keyHeld; }
  virtual void Press();  // as if it were clicked

  bool TakesPress() const override { return interactable; }
  void OnPointerDown(const PointerEvent&) override { pressed = true; }
  void OnPointerUp(const PointerEvent&) override { pressed = false; }
  void OnClick(const PointerEvent&) override { Press(); }
  void OnUpdate() override;
  void OnDisable() override { pressed = keyHeld = false; }
  void Draw(const Brush& brush) override;
  MEMBERS(Button, Widget, look, label, icon, style, radius, iconSize, interactable, chosen, keys, click)

 protected:
  bool pressed = false, keyHeld = false;
  float down = 0;  // 0 to 1, follows the press
};

// A switch that stays as it was left.
class Toggle : public Widget, public PointerTarget {
 public:
  bool interactable = true;
  Operations changed;
  Event<bool> onChanged;
  bool On() const { return on; }
  void SetOn(bool value) { on = value; }  // without telling anybody
  void Switch(bool value);                // and tells

  bool TakesPress() const override { return interactable; }
  void OnClick(const PointerEvent&) override { Switch(!on); }
  void OnUpdate() override { shown = Lerp(shown, on ? 1.f : 0.f, Clamp01(14 * Time::unscaledDelta)); }
  void Draw(const Brush& brush) override;
  MEMBERS(Toggle, Widget, interactable, changed, On)

 private:
  bool on = false;
  float shown = 0;
};

// A value between two ends.
class Slider : public Widget, public PointerTarget {
 public:
  float least = 0, most = 1;
  bool interactable = true, knob = true;
  Tint fill;  // of the part that counts
  Event<float> onChanged;
  float Value() const { return value; }
  void SetValue(float v) { value = glm::clamp(v, least, most); }  // without telling anybody

  bool TakesPress() const override { return interactable; }
  bool TakesDrag() const override { return interactable; }
  bool IsPressed() const { return pressed; }
  void OnPointerDown(const PointerEvent& e) override { pressed = true, Follow(e); }
  void OnPointerUp(const PointerEvent&) override { pressed = false; }
  void OnDisable() override { pressed = false; }
  void OnDrag(const PointerEvent& e) override { Follow(e); }
  void Draw(const Brush& brush) override;
  MEMBERS(Slider, Widget, least, most, interactable, knob, fill, Value)

 private:
  void Follow(const PointerEvent& event);
  float value = 0;
  bool pressed = false;
};

}  // namespace engine
