#include <gtest/gtest.h>

#include "engine/draw/View.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Window.h"
#include "game/shared/device/performance/AdaptiveResolution.h"

namespace {

using StandardModules::AdaptiveResolutionPolicy;
using StandardModules::Performance::Memory::IMemoryPressureHandler;

TEST(AdaptiveResolution, DropsQuicklyAndRisesSlowly) {
  AdaptiveResolutionPolicy policy;
  const auto play = [&](float framesPerSecond, float seconds) {
    for (int i = 0; i < int(seconds * framesPerSecond); ++i) policy.RecordFrame(1 / framesPerSecond, true);
    return policy.Scale();
  };
  EXPECT_EQ(play(50, 3.9f), 1);
  EXPECT_EQ(play(50, 0.4f), 0.9f);
  EXPECT_EQ(play(58.5f, 30), 0.9f) << "a frame rate that is neither slow nor fast changes nothing";
  EXPECT_EQ(play(30, 30), 0.7f) << "it never drops below 0.7";
  EXPECT_EQ(play(60, 19), 0.7f);
  EXPECT_EQ(play(60, 4), 0.8f);

  const struct {
    ivec2 screen, coarsest;
  } cases[] = {{{2400, 1080}, {1680, 756}}, {{1600, 720}, {1600, 720}}, {{640, 360}, {640, 360}}};
  play(30, 30);
  for (const auto& c : cases) {
    EXPECT_EQ(policy.GetResolution(c.screen.x, c.screen.y, false), c.coarsest);
    EXPECT_EQ(policy.GetResolution(c.screen.x, c.screen.y, true), ivec2(c.coarsest.y, c.coarsest.x));
  }
}

TEST(AdaptiveResolution, DropsWhenMemoryIsLow) {
  TestApp app;
  Window::defaultSize = {1920, 1080};
  auto* controller = StandardModules::AdaptiveResolutionController::Install(new SceneObject);
  controller->OnLowMemory();
  EXPECT_EQ(View::MaxRenderScale(), 1);
  app.Step();
  controller->OnLowMemory();
  EXPECT_EQ(View::MaxRenderScale(), 0.9f);

  Window::Resize({1280, 720});  // small enough to be rendered in full
  app.Step();
  EXPECT_EQ(View::MaxRenderScale(), 1);
  Window::Resize({1920, 1080});
  app.Step();
  EXPECT_EQ(View::MaxRenderScale(), 0.9f);
}

// Notes its letter and the number of the MemoryPressure each time it is called, such as "a2 ".
struct Notes : IMemoryPressureHandler {
  std::string& all;
  char letter;
  Notes(std::string& all, char letter) : all(all), letter(letter) {}
  Routine HandleMemoryPressure(MemoryPressure pressure) override {
    all += fmt::format("{}{} ", letter, int(pressure));
    if (letter == 'x') throw std::runtime_error("on purpose");
    co_return;
  }
};

TEST(MemoryPressure, CallsHandlersInOrderOnePerFrame) {
  TestApp app;
  std::string all;
  auto* memory = MemoryPressureCoordinator::GetOrAddTo(new SceneObject);
  memory->Configure(true);
  const auto last = memory->RegisterHandler(std::make_shared<Notes>(all, 'c'), 100);
  const auto first = memory->RegisterHandler(std::make_shared<Notes>(all, 'a'), 0);
  const auto failing = memory->RegisterHandler(std::make_shared<Notes>(all, 'x'), 50);
  (void)memory->RegisterHandler(std::make_shared<Notes>(all, 'n'), 1);  // its handle is not kept, so it is never called

  const struct {
    const char* what;
    std::function<void()> happens;
    const char* asked;
  } cases[] = {
      {"a temporary warning", [&] { memory->Pulse(MemoryPressure::Critical); }, "a2 x2 c2 a0 x0 c0 "},
      {"an unchanged level", [&] { memory->ReportLevel(MemoryPressure::Normal); }, ""},
      {"a higher level", [&] { memory->ReportLevel(MemoryPressure::Constrained); }, "a1 x1 c1 "},
      {"disabled", [&] { memory->Configure(false); }, "a0 x0 c0 "},
      {"a warning while disabled", [&] { memory->Pulse(MemoryPressure::Critical); }, ""},
  };
  for (const auto& c : cases) {
    all.clear();
    c.happens();
    const size_t before = all.size();
    app.Step();
    EXPECT_LE(all.size(), before + std::strlen("a2 ")) << c.what;
    app.Run(0.5f);
    EXPECT_EQ(all, c.asked) << c.what;
  }
}

}  // namespace
