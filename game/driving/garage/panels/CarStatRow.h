#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/Game.h"

// One of a car's numbers with its bar, and what the next star would add to it.
class CarStatRow : public Component {
 public:
  Ref<Text> number, increment;
  Ref<Image> bar, next;

  void Show(float value, float full, const std::string& words);  // `full` fills the bar
  void Preview(float value, float full, const std::string& words);
  void ClearPreview() { Preview(0, 1, {}); }
  // After a star was bought: from `before` the bar grows to what it shows now, and `more` stands beside the number.
  void Grow(float before, float full, const std::string& more);
  bool Grows() const { return growing.Playing(); }
  void EndGrowth() { growing.Complete(); }  // at once: another car is shown
  MEMBERS(CarStatRow, Component, number, increment, bar, next)

 private:
  float filled = 0;  // share of the bar
  Tween growing;
};
