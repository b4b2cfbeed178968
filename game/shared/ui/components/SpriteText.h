#pragma once
#include "game/Game.h"

// Text on an object in the scene. Not used so far.
class SpriteText : public Component {
 public:
  std::string DisplayText = "1";
  void UpdateText(const std::string& text);
  void OnStart() override { UpdateText(DisplayText); }
  MEMBERS(SpriteText, Component, DisplayText)
};
