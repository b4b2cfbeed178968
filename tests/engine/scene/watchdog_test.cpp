#include "engine/scene/Watchdog.h"

#include <gtest/gtest.h>

#include "engine/base/Time.h"
#include "engine/scene/App.h"

using namespace engine;

TEST(Watchdog, IgnoresExpectedStalls) {
  TestApp app;
  const auto wait = [] { Time::AdvanceFakeClock(6); };
  const struct {
    const char* name;
    std::function<void()> work;
    int stalls;
  } cases[] = {
      {"a frame that takes long", wait, 1},
      {"work that is expected to take long",
       [&] {
         const Watchdog::Pause rest;
         wait();
       },
       0},
      {"a pause",
       [&] {
         App::SetPaused(true);
         wait();
         App::SetPaused(false);
       },
       0},
  };
  int stalls = 0;
  Watchdog::stalled.Add([&](float) { ++stalls; });
  Watchdog::Start(5);
  for (const auto& c : cases) {
    app.Step();
    stalls = 0;
    c.work();
    app.Step();
    EXPECT_EQ(stalls, c.stalls) << c.name;
  }
}
