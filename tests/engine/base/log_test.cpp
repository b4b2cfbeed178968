#include <gtest/gtest.h>

#include "engine/scene/App.h"

using namespace engine;

TEST(Log, CallsHooksOnTheirThreadWithAStackTrace) {
  TestApp app;
  std::string here, anywhere, stack;
  AddLogHook([&](LogLevel, const std::string& text, const std::string&) {
    EXPECT_TRUE(OnMainThread());
    Log("a hook's own lines reach no hook");
    here += text;
  });
  const int number = AddLogHook(
      [&](LogLevel level, const std::string& text, const std::string& trace) {
        anywhere += text;
        if (level == LogLevel::Error) stack = trace;
      },
      true);
  std::thread([] { LogError("a"); }).join();
  EXPECT_EQ(here + "|" + anywhere, "|a");
  app.Step();
  EXPECT_EQ(here, "a");
  RemoveLogHook(number);
  LogWarning("b");
  EXPECT_EQ(here + "|" + anywhere, "ab|a");
  AddLogHook([&](LogLevel, const std::string&, const std::string& trace) { stack = trace; });
  LogError("c");
  EXPECT_NE(stack.find("CallsHooksOnTheirThreadWithAStackTrace_Test::TestBody()"), std::string::npos) << stack;
}

// Strangers in a race can send any number of messages that cause an error.
TEST(Log, RepeatedErrorsTakeLittleTime) {
  const std::clock_t began = std::clock();
  for (int i = 0; i < 1000; ++i) CallStack();
  EXPECT_LT(double(std::clock() - began) / CLOCKS_PER_SEC, 0.5);
}
