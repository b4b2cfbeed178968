#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// One of a car's numbers with its bar, and what the next star would add to it.
class CarStatRow : public Component {
 public:
  Ref<Text> number, increment;
  Ref<Image> bar, next;

  void Show(float value, float full, const std::string& words);  // `full` fills the bar
  void Preview(float value, float full, const std::string& words);
  void ClearPreview() { Preview(0, 1, {}); }
  MEMBERS(CarStatRow, Component, number, increment, bar, next)
};
