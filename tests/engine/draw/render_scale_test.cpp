#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "engine/draw/inside/RenderScale.h"

using namespace engine;

namespace {

constexpr float targetTime = 1000 / 60.f;

// A simulated machine that needs `world` milliseconds to draw the world at full scale, and 3 for everything else.
struct Machine {
  float world;
  bool card = false;  // has a graphics card, which draws in parallel, so frames wait for the screen
  RenderScale scale;
  float currentScale = 1;
  int changes = 0;

  void Play(float seconds) {
    changes = 0;
    for (float t = 0; t < seconds * 1000;) {
      const float drawTime = world * currentScale * currentScale, workTime = drawTime + 3;
      const float frameTime = card ? targetTime * std::ceil(drawTime / targetTime) : std::max(workTime, targetTime);
      const float next = scale.Follow(
          card ? RenderScale::Frame{frameTime, 3, 1} : RenderScale::Frame{frameTime, workTime, drawTime}, targetTime);
      changes += next != currentScale;
      currentScale = next;
      t += frameTime;
    }
  }
};

TEST(RenderScale, SettlesAtTheScaleThatKeepsTheFrameRate) {
  const struct {
    const char* name;
    float world;
    bool card;
    float expected;
  } cases[] = {{"fast", 9, false, 1},       {"just in time", 13.5f, false, 1}, {"a little slow", 15, false, 0.9f},
               {"slow", 20, false, 0.8f},   {"far too slow", 60, false, 0.7f}, {"fast GPU", 10, true, 1},
               {"slow GPU", 20, true, 0.9f}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Machine machine{c.world, c.card};
    machine.Play(10);
    machine.Play(600);
    EXPECT_LE(machine.changes, c.card ? 8 : 0) << "the scale keeps changing";
    machine.Play(2);
    EXPECT_FLOAT_EQ(machine.currentScale, c.expected);
  }
}

TEST(RenderScale, RisesAgainWhenTheLoadDrops) {
  Machine machine{30};
  machine.Play(5);
  EXPECT_FLOAT_EQ(machine.currentScale, 0.7f);
  machine.world = 9;
  machine.Play(3);
  EXPECT_FLOAT_EQ(machine.currentScale, 0.7f) << "it waits before it rises";
  machine.Play(20);
  EXPECT_FLOAT_EQ(machine.currentScale, 1);
}

TEST(RenderScale, IgnoresSingleSlowFrames) {
  RenderScale scale;
  for (int i = 0; i < 600; ++i) {
    float frame = 10;  // milliseconds
    if (i % 4 == 0) frame = 30;
    if (i % 100 == 0) frame = 400;
    ASSERT_FLOAT_EQ(scale.Follow({frame, frame, frame - 3}, targetTime), 1);
  }
}

}  // namespace
