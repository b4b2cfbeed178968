#include <gtest/gtest.h>

#include "engine/draw/View.h"
#include "engine/motion/Tween.h"
#include "engine/platform/Input.h"
#include "game/shared/core/FrameRateController.h"
#include "game/shared/device/TweenFramerateBridge.h"

namespace {

using Rate = FrameRateController;

struct FrameRate : testing::Test {
  TestApp app;
  int sleeps = 0, slow = 0;
  Rate* controller = nullptr;

  void SetUp() override {
    controller = (new SceneObject)->Add<Rate>();
    (new SceneObject)->Add<StandardModules::Scripts::TweenFramerateBridge>();
    Rate::onSleepModeEntered.Add([this] { ++sleeps; });
    Rate::onPowersaveThresholdReached.Add([this] { ++slow; });
    app.Step();
  }
  // Runs 60 frames, which the controller counts as a second.
  void Second(float frameRate = 60) {
    for (int i = 0; i < 60; ++i) app.Step(1 / frameRate);
  }
};

TEST_F(FrameRate, DependsOnInputHeatAndAnimations) {
  const auto play = [] { Input::SetKey("W", true); };
  const struct {
    const char* name;
    std::function<void()> change;
    int target;
  } cases[] = {
      {"idle", [] {}, 60},
      {"playing", play, 60},
      {"a hot device", [] { Rate::SetFrameRateCeiling(30); }, 30},
      {"cooled down", [] { Rate::SetFrameRateCeiling(-5); }, 60},
      {"temporary power saving", [] { Rate::SetTempPowersave(true, 15); }, 15},
      {"temporary power saving on a hot device", [] { Rate::SetFrameRateCeiling(30); }, 15},
      {"an ambient animation",
       [this] {
         Tween::Of(controller).Append(1, Ease::Linear, nullptr).Loop();
         Tween ambient = Tween::Of(controller).Wait(5);
         StandardModules::Scripts::TweenFramerateBridge::MarkAmbient(ambient);
       },
       15},
      {"an animation", [this] { Tween::Of(controller).Wait(1.8f); }, 30},
      {"an animation that has just ended", [] { Rate::SetFrameRateCeiling(0); }, 60},
      {"no animation", [] {}, 15},
      {"no power saving", [] { Rate::SetTempPowersave(false, 0); }, 60},
  };
  for (const auto& c : cases) {
    c.change();
    Second();
    EXPECT_EQ(View::targetFrameRate, c.target) << c.name;
  }
}

TEST_F(FrameRate, ReportsOnceThatThePlayerIsIdle) {
  const struct {
    const char* name;
    std::function<void(bool)> touch;
  } cases[] = {{"a key", [](bool held) { Input::SetKey("W", held); }},
               {"the mouse", [](bool held) { Input::SetPointer(0, {5, 5}, held); }},
               {"a finger", [](bool held) { Input::SetPointer(3, {5, 5}, held); }},
               {"the pad", [](bool held) { Input::SetAxis("Horizontal", held ? 0.3f : 0); }}};
  for (const bool saving : {false, true}) {  // while saving power, the target also changes when the player goes idle
    controller->forcePowerSave = saving;
    controller->OnCreate();
    for (const auto& c : cases) {
      c.touch(true);
      app.Run(5);
      sleeps = 0;
      c.touch(false);
      app.Run(1.8f);
      EXPECT_EQ(sleeps, 0) << c.name;
      app.Run(10);
      EXPECT_EQ(sleeps, 1) << c.name;
    }
  }
}

TEST_F(FrameRate, SavesPowerWhenTheDeviceStaysTooSlow) {
  controller->allowAutoSave = true;
  Input::SetKey("W", true);
  EXPECT_EQ(Rate::CurrentFrameRate(), 0);
  Second();
  EXPECT_NEAR(Rate::CurrentFrameRate(), 60, 1.5f);
  const auto slowSeconds = [this](int count) {
    for (int i = 0; i < count; ++i) Second(40);
  };
  slowSeconds(14);
  for (int i = 0; i < 27; ++i) Second();  // long enough for the slow seconds to expire
  Rate::SetFrameRateCeiling(30);
  slowSeconds(20);  // not too slow for this ceiling
  Rate::SetFrameRateCeiling(0);
  slowSeconds(13);
  EXPECT_FALSE(Rate::PowerSavingEnabled());
  slowSeconds(20);
  EXPECT_TRUE(Rate::PowerSavingEnabled());
  EXPECT_EQ(slow, 1);
  EXPECT_EQ(View::targetFrameRate, 30);
}

}  // namespace
