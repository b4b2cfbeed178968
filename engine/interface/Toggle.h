#pragma once
#include "engine/interface/Pressable.h"
#include "engine/scene/Template.h"

namespace engine {

// A button that stays on or off. With the look "switch" it has a sliding knob; with any other it is `chosen` while on.
class Toggle : public Pressable {
 public:
  Operations changed;
  Event<bool> onChanged;

  Toggle() { look = "switch"; }
  bool On() const { return on; }
  void SetOn(bool value);   // doesn't call anything, and leaves the other toggles of its group as they are
  void Switch(bool value);  // also calls `changed` and onChanged
  void Press() override {
    if (Interactable()) Switch(!on);
  }

  void OnUpdate() override;
  void OnEnable() override;
  void Draw(const Brush& brush) override;
  MEMBERS(Toggle, Pressable, changed, On)

 private:
  bool on = false;
  float knobPosition = 0;  // 0 to 1
};

// Keeps only one of the toggles below it on. `allowNone`: the player can also switch that one off.
class ToggleGroup : public Component {
 public:
  bool allowNone = false;
  MEMBERS(ToggleGroup, Component, allowNone)
};

}  // namespace engine
