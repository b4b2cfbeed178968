#pragma once
#include "engine/platform/Device.h"
#include "game/Game.h"

// Random numbers from the game's shared sequence.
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

// Waits until the frame has been drawn. Without graphics nothing is drawn, and it waits for the next frame.
struct WaitForEndOfFrameWrap {
  static Wait QvWaitForEndOfFrame() {
    if (App::headless) return NextFrame();
    return EndOfFrame();
  }
};

// Waits until a condition is met, or this many seconds of game time have passed.
struct WaitUntilWithTimeout : Wait {
  WaitUntilWithTimeout(std::function<bool()> condition, int seconds) {
    over = [myCondition = std::move(condition), timeRemaining = float(seconds)]() mutable {
      timeRemaining -= Time::delta;
      return myCondition() || timeRemaining <= 0;
    };
  }
};

struct QvUniqueID {
  static std::string GetUID() { return Device::Id(); }
};
