#include <gtest/gtest.h>

#include "engine/play/PlayWatch.h"
#include "engine/scene/App.h"

using namespace engine;

namespace {

std::string gas = "8";
const PlayWatch gasWatch({.every = 0.1f, .patience = 1}, [](float) { Expect("the gas", gas, "8"); });

}  // namespace

// A number that is still counting up may be wrong for a moment.
TEST(PlayWatch, ReportsOnlyLastingErrors) {
  TestApp app;
  const auto errorAfter = [](const char* shown, float seconds) -> std::string {
    gas = shown;
    try {
      for (float t = 0; t < seconds; t += 1 / 60.f) PlayWatch::CheckAll(1 / 60.f);
    } catch (const std::exception& fault) {
      return fault.what();
    }
    return "";
  };
  for (const char* shown : {"7", "8", "7"}) EXPECT_EQ(errorAfter(shown, 0.8f), "") << shown;
  EXPECT_EQ(errorAfter("7", 0.5f), "the gas: the player sees \"7\" for \"8\"");
}
