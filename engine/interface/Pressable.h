#pragma once
#include "engine/interface/Control.h"
#include "engine/interface/TextLayout.h"

namespace engine {

// The base class of buttons, with a look of the theme ("next", "normal", "quiet" …), an icon, a label, and something
// beside it, such as a price. Shortcut keys work like a finger: not while something covers the button.
class Pressable : public Control {
 public:
  enum class State { Normal, Over, Pressed, Off };
  std::string look = "normal";
  std::string label, icon, style = "D5";
  std::string aside;  // beside the label, may contain tags; at the right edge if the label is aligned left
  AlignX align = AlignX::Centre;
  float radius = 18, iconSize = 40;
  bool chosen = false;            // drawn as the current choice, such as an open tab
  std::vector<std::string> keys;  // shortcuts

  static constexpr float minPadding = 12;     // between the label and each side of a low button
  static constexpr float smallestLabel = 20;  // font size down to which the label shrinks to fit

  bool IsPressed() const { return pressed || keyHeld; }
  const ButtonLook& ShownLook() const;  // `look`, or what it names for chosen or disabled buttons
  virtual State CurrentState() const;
  virtual void Press() = 0;                             // does the same as a click
  virtual void ShowState(State, bool) {}                // called when the state changes; `true` = without a transition
  virtual float PressedScale() const { return 0.96f; }  // 1 for looks that show a press in another way

  bool IsNext() const override { return !offer && (next || look == "next"); }
  bool HasKey(const char* key) const override {
    if (!key) return !keys.empty() || icon == "close";  // the back key presses a close button
    return Contains(keys, key);
  }
  void Submit() override { Press(); }
  void OnPointerEnter(const PointerEvent&) override { over = true; }
  void OnPointerExit(const PointerEvent&) override { over = false; }
  void OnPointerDown(const PointerEvent&) override { pressed = interactable; }
  void OnPointerUp(const PointerEvent&) override { pressed = false; }
  void OnClick(const PointerEvent&) override { Press(); }
  void OnUpdate() override;
  void OnEnable() override {
    shown = CurrentState();
    ShowState(shown, true);
  }
  void OnDisable() override {
    pressed = keyHeld = over = false;
    down = light = 0;
  }
  void Draw(const Brush& brush) override;
  MEMBERS(Pressable, Control, look, label, icon, style, aside, align, radius, iconSize, chosen, keys)

 protected:
  bool pressed = false, keyHeld = false, over = false;
  float down = 0;   // 0 to 1: how far it is pressed down, animated
  float light = 0;  // 0 to 1: how much lighter it is below the pointer, animated
  State shown = State::Normal;

 private:
  bool HeldByKey() const;
  void DrawFace(const Brush& brush, vec2 low, vec2 high, Colour ink, bool hasLip);
  TextLayout text, asideText;
};

}  // namespace engine
