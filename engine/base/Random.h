#pragma once
#include <cstdint>

namespace engine {

// The one source of chance in the game, so that a seed repeats everything.
struct Random {
  static void Seed(uint64_t seed);
  static void Restart();  // from the last seed
  static uint32_t Next();
  static float Value();  // 0 up to, not including, 1
  static float Range(float from, float to);
  static int Range(int from, int beyond);  // `beyond` never comes
  static bool Chance(float probability) { return Value() < probability; }
};

}  // namespace engine
