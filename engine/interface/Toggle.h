#pragma once
#include "engine/interface/Pressable.h"
#include "engine/scene/Template.h"

namespace engine {

// Stays as it was left. With the look "switch" it has a knob that slides, with any other it is chosen while it is on.
class Toggle : public Pressable {
 public:
  Operations changed;
  Event<bool> onChanged;

  Toggle() { look = "switch"; }
  bool On() const { return on; }
  void SetOn(bool value);   // without telling anybody
  void Switch(bool value);  // and calls `changed` and onChanged
  void Press() override {
    if (Interactable()) Switch(!on);
  }

  void OnUpdate() override;
  void OnEnable() override;
  void Draw(const Brush& brush) override;
  MEMBERS(Toggle, Pressable, changed, On)

 private:
  bool on = false;
  float slid = 0;  // 0 to 1
};

// Of the toggles below it one is on, or none when that is allowed.
class ToggleGroup : public Component {
 public:
  bool allowNone = false;
  MEMBERS(ToggleGroup, Component, allowNone)
};

}  // namespace engine
