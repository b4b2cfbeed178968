#pragma once
#include <string>

#include "engine/base/Object.h"

namespace engine {

// Looks on while any script plays, from a static in a source file, and fails it when a player would notice that
// something is wrong:
//   const PlayWatch watch({.every = 0.25f, .patience = 2}, [](float passed) { Expect("the gas", gas->Words(), "7"); });
// It changes nothing: asking what renews, loads or stores something would hide that the game forgot to. And it compares
// with the player's record or the mission, not with the function that fills the screen, which would always be right.
struct PlayWatch {
  struct Habits {
    float every = 0;     // seconds between two looks; `passed` says how many it were
    float patience = 0;  // seconds for which a fault has to last, since screens slide in and numbers count up
  };
  PlayWatch(Habits habits, void (*look)(float passed));

  static void LookAll(float seconds);      // before each frame; throws what is wrong
  static inline bool off = false;          // a step has changed what no player can, or measures frames
  static constexpr float asUsual = -1.0f;  // the watch's own patience
};

// For a watch while it looks. What they name in the same words at each look is the same fault.
void Complain(const std::string& fault, float patience = PlayWatch::asUsual);
void Expect(const std::string& what, const std::string& shown, const std::string& right,
            float patience = PlayWatch::asUsual);
void Expect(const std::string& what, bool shown, bool right, float patience = PlayWatch::asUsual);
void Expect(const std::string& what, int shown, int right, float patience = PlayWatch::asUsual);
// Two literals would be compared as bool.
void Expect(const std::string& what, const char* shown, const char* right, float patience = 0) = delete;

template <class Part>
bool IsShown(const Ref<Part>& part) {
  return part && part->Active();
}

}  // namespace engine
