#pragma once
#include "engine/interface/Control.h"
#include "engine/interface/TextLayout.h"

namespace engine {

// A surface to press, in a look of the theme ("next", "normal", "quiet" …), with an icon, a label and something beside
// it, such as a price. Keys press it as a finger would: not while something covers it.
class Pressable : public Control {
 public:
  enum class State { Normal, Over, Pressed, Off };
  std::string look = "normal";
  std::string label, icon, style = "D5";
  std::string aside;  // may hold tags; at the right end when the label lies left, else after it
  AlignX align = AlignX::Centre;
  float radius = 18, iconSize = 40;
  bool chosen = false;
  std::vector<std::string> keys;

  bool IsPressed() const { return pressed || keyHeld; }
  virtual State Now() const;
  virtual void Press() = 0;                             // as if it were clicked
  virtual void ShowState(State, bool) {}                // it has changed; the flag: show it without a transition
  virtual float PressedScale() const { return 0.96f; }  // 1 for looks that show a press in another way

  bool IsNext() const override { return !offer && (next || look == "next"); }
  bool HasKey(const char* key) const override {
    if (!key) return !keys.empty() || icon == "close";  // the back key closes
    return Contains(keys, key);
  }
  void Submit() override { Press(); }
  void OnPointerEnter(const PointerEvent&) override { over = true; }
  void OnPointerExit(const PointerEvent&) override { over = false; }
  void OnPointerDown(const PointerEvent&) override { pressed = interactable; }
  void OnPointerUp(const PointerEvent&) override { pressed = false; }
  void OnClick(const PointerEvent&) override { Press(); }
  void OnUpdate() override;
  void OnEnable() override { ShowState(shown = Now(), true); }
  void OnDisable() override {
    pressed = keyHeld = over = false;
    down = light = 0;
  }
  void Draw(const Brush& brush) override;
  MEMBERS(Pressable, Control, look, label, icon, style, aside, align, radius, iconSize, chosen, keys)

 protected:
  bool pressed = false, keyHeld = false, over = false;
  float down = 0, light = 0;  // 0 to 1, follow the press and the pointer above it
  State shown = State::Normal;

 private:
  void DrawFace(const Brush& brush, vec2 low, vec2 high, Colour ink, bool onLip);
  TextLayout text, beside;
};

}  // namespace engine
