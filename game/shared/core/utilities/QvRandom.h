#pragma once
#include "game/Game.h"

// Random numbers from the game's shared sequence. Not used so far.
struct QvRandom {
  static double NextDouble() { return double(Random::Value()); }

  // For integers, `max` itself is never drawn. An empty range returns `min`.
  template <class T>
  static T Range(T min, T max) {
    static_assert(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>, "Type not supported");
    if constexpr (std::is_floating_point_v<T>) return min + (max - min) * T(NextDouble());
    if (max == min) return min;
    if constexpr (sizeof(T) == 8) {
      const int64_t drawn = int64_t(uint64_t(Random::Next()) << 32 | Random::Next());
      return T(std::abs(drawn % int64_t(max - min)) + int64_t(min));
    } else {
      return T(Random::Range(int(min), int(max)));
    }
  }
};
