#pragma once
#include "engine/interface/Button.h"
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// What a player can see and hear, for simulated players in scripts.
struct PlayEyes {
  static const Rect* Pointed();                           // what the guide's finger points at, or null
  static const Rect* Lit();                               // what the guide highlights, or null
  static std::optional<vec2> MiddleOf(const Rect* part);  // pixels; empty for null
  static bool OnScreen(const Pressable* button);          // can be pressed: on the visible page, and not covered
  static bool CanHear(const SoundSource& source);
};
