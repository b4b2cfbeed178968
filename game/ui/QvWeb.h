#pragma once
#include "game/Game.h"

// Shows web pages, in the player's browser.
class QvWeb {
 public:
  static void NavigateTo(std::string url);  // always by the secure scheme
};
