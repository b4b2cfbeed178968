#pragma once
#include "game/ui/windows/QvWindow.h"

// The player's quests.
class QuestsWindow : public QvWindow {
 public:
  // Where a guide's words stand, how large its light is on the button of a quest, and which quest.
  void SetFTUEParameters(vec2 messagePosition, const std::string& text, vec2 sizeFactors, int questIndex);
  MEMBERS(QuestsWindow, QvWindow)
};
