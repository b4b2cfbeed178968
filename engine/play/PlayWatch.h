#pragma once
#include <string>

#include "engine/base/Object.h"

namespace engine {

// Checks the game while any script plays, and fails the script if a player would notice that something is wrong. Define
// it as a static in a source file:
//   const PlayWatch watch({.every = 0.25f, .patience = 2}, [](float passed) { Expect("the gas", gas->Words(), "7"); });
// A watch must not change anything: calling a function that refreshes, loads or stores something would hide that the
// game forgot to. Compare with the save data or the mission, not with the function that fills the screen, which would
// always be right.
struct PlayWatch {
  struct Options {
    float every = 0;     // seconds between two checks; `passed` is the time since the last one
    float patience = 0;  // seconds that a fault has to last, since screens slide in and numbers count up
  };
  PlayWatch(Options options, void (*check)(float passed));

  static void CheckAll(float seconds);  // call this before each frame; throws if something is wrong
  // Disables all checks. Set when a step does what no player could, or measures frame times.
  static inline bool off = false;
  static constexpr float defaultPatience = -1.0f;  // use the `patience` of the watch
};

// Only call these in a watch. If successive checks report the same first argument, it counts as one lasting fault.
void ReportFault(const std::string& fault, float patience = PlayWatch::defaultPatience);
void Expect(const std::string& what, const std::string& shown, const std::string& expected,
            float patience = PlayWatch::defaultPatience);
void Expect(const std::string& what, bool shown, bool expected, float patience = PlayWatch::defaultPatience);
void Expect(const std::string& what, int shown, int expected, float patience = PlayWatch::defaultPatience);
// Deleted, because two string literals would be compared as bool.
void Expect(const std::string& what, const char* shown, const char* expected, float patience = 0) = delete;

template <class Part>
bool IsShown(const Ref<Part>& part) {
  return part && part->Active();
}

}  // namespace engine
