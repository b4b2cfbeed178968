#include "engine/motion/Tween.h"

#include <gtest/gtest.h>

#include "engine/scene/App.h"

using namespace engine;

TEST(Tween, PlaysStepsInOrderAndEndsWithItsOwner) {
  TestApp app;
  SceneObject* owner = new SceneObject;
  float first = 0, beside = 0, second = 0;
  int calls = 0;
  const auto set = [](float& value) { return [&value](float t) { value = t; }; };
  Tween tween = Tween::Of(owner)
                    .Append(1, Ease::Linear, set(first))
                    .Join(0.5f, Ease::OutCubic, set(beside))
                    .Append(1, Ease::Linear, set(second))
                    .Call([&] { ++calls; });
  app.Run(0.5f);
  EXPECT_NEAR(first, 0.5f, 0.03f);
  EXPECT_EQ(beside, 1);
  EXPECT_EQ(second, 0);
  app.Run(2);
  EXPECT_EQ(first, 1);
  EXPECT_EQ(second, 1);
  EXPECT_EQ(calls, 1);
  EXPECT_FALSE(tween.Playing());

  first = 0;
  Tween::Of(owner).Append(0, Ease::Linear, set(first));
  EXPECT_EQ(first, 1) << "a step without a duration ends at once";

  Tween::Of(owner).Append(1, Ease::Linear, set(second)).Loop();
  app.Run(10.5f);
  EXPECT_NEAR(second, 0.5f, 0.1f);
  Destroy(owner);
  app.Step();
  const float left = second;
  app.Run(0.3f);
  EXPECT_EQ(second, left);
}

TEST(Tween, CanBeCompletedKilledOrUnscaled) {
  TestApp app;
  SceneObject* owner = new SceneObject;
  int calls = 0;
  float value = 0;
  const auto begin = [&] {
    return Tween::Of(owner).Append(1, Ease::Linear, [&](float t) { value = t; }).Call([&] { ++calls; });
  };
  begin().Complete();
  EXPECT_EQ(value, 1);
  EXPECT_EQ(calls, 1);
  Tween killed = begin();
  app.Run(0.5f);
  killed.Kill();
  app.Run(1);
  EXPECT_NEAR(value, 0.5f, 0.03f);
  EXPECT_EQ(calls, 1);
  Time::scale = 0;
  begin();
  begin().Unscaled();
  app.Run(1.5f);
  EXPECT_EQ(calls, 2);
}
