#pragma once
#include <string>

#include "engine/base/Object.h"

namespace engine {

// Looks on while any script plays, from a static in a source file, and fails it when a player would notice that
// something is wrong:
//   const PlayWatch watch({.every = 0.25f, .patience = 2}, [](float passed) { Expect("the gas", gas->Words(), "7"); });
struct PlayWatch {
  struct Habits {
    float every = 0;     // seconds between two looks; `passed` says how many it were
    float patience = 0;  // seconds for which a fault has to last, since screens slide in and numbers count up
  };
  PlayWatch(Habits habits, void (*look)(float passed));

  static void LookAll(float seconds);      // before each frame; throws what is wrong
  static inline bool off = false;          // a step has changed what no player can
  static constexpr float asUsual = -1.0f;  // the watch's own patience
};

// For a watch while it looks. What they name in the same words at each look is the same fault.
void Complain(const std::string& fault, float patience = PlayWatch::asUsual);
void Expect(const std::string& what, const std::string& shown, const std::string& right,
            float patience = PlayWatch::asUsual);
void Expect(const std::string& what, bool shown, bool right, float patience = PlayWatch::asUsual);
void Expect(const std::string& what, int shown, int right, float patience = PlayWatch::asUsual);

template <class Part>
bool IsShown(const Ref<Part>& part) {
  return part && part->Active();
}

}  // namespace engine
