#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// Shows one of a car's stats with its bar, and how much the next star would add.
class CarStatRow : public Component {
 public:
  Ref<Text> number, increment;
  Ref<Image> bar, next;  // `next` previews the bar after the next star

  void Show(float value, float maxValue, const std::string& words);
  void Preview(float value, float maxValue, const std::string& words);
  void ClearPreview() { Preview(0, 1, {}); }
  // Call after an upgrade: the bar grows from `previousValue` to the current value, with `more` beside the number.
  void Grow(float previousValue, float maxValue, const std::string& more);
  bool IsGrowing() const { return growing.Playing(); }
  void EndGrowth() { growing.Complete(); }  // skips to the end; call it when another car is shown
  MEMBERS(CarStatRow, Component, number, increment, bar, next)

 private:
  float filledFraction = 0;
  Tween growing;
};
