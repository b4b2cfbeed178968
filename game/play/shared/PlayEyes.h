#pragma once
#include "engine/interface/Button.h"
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// What a player who is simulated by a script can see, and hear.
struct PlayEyes {
  static const Rect* Pointed();                           // what the guide's finger points at, if anything
  static const Rect* Lit();                               // what the guide's light shows, if anything
  static std::optional<vec2> MiddleOf(const Rect* part);  // pixels
  static bool OnScreen(const Pressable* button);          // and not on the page beside it, nor covered
  static bool Hear(const SoundSource& source);
};
