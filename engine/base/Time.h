#pragma once
#include <cstdint>

namespace engine {

// The clocks of the game, in seconds unless noted. Inside a fixed step, `delta` is the length of that step.
struct Time {
  static constexpr float fixedStep = 0.02f;    // seconds of game time
  static constexpr float maxFrameTime = 0.1f;  // seconds; longer frames count as this

  static inline float delta = 0;          // game time of this frame
  static inline float scale = 1;          // writable; 0 stops game time and fixed steps
  static inline double now = 0;           // game time
  static inline double fixedNow = 0;      // game time of the fixed steps
  static inline float betweenSteps = 0;   // fraction of the way from the last fixed step to the next, 0 to 1
  static inline float unscaledDelta = 0;  // real length of this frame
  static inline int64_t frame = 0;
  static inline double frameStart = 0;  // real time at which this frame began

  static double RealNow();  // seconds since start, also while loading or paused
  static int64_t UtcNow();  // ticks of 100 ns since year 1

  // For tests and scripts. After UseFakeClock(), the real clocks only advance with AdvanceFakeClock().
  static void UseFakeClock(int64_t utcTicks);
  static void AdvanceFakeClock(double seconds);
  static void SetFakeUtc(int64_t utcTicks);  // only the date and time of day; AdvanceFakeClock() advances them
};

}  // namespace engine
