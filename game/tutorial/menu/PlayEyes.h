#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// What somebody sees who is played by a script.
struct PlayEyes {
  static const Rect* Pointed();                           // by the guide's finger; none
  static const Rect* Lit();                               // by the guide's light; none
  static std::optional<vec2> MiddleOf(const Rect* part);  // pixels
  static bool OnScreen(const Pressable* button);          // and not on the page beside it, nor covered
};
