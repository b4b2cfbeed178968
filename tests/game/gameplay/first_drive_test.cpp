#include <gtest/gtest.h>

#include "engine/platform/Input.h"
#include "game/gameplay/DriveDisplay.h"

// By the keys, down a straight course: the race starts, can be paused, ends with its result, and starts again.
TEST(FirstDrive, LeadsFromTheGridToTheResultAndBack) {
  TestApp app;
  Scene::LoadNow("game_base");
  const Ref<FirstDrive> drive = Find<FirstDrive>();
  drive->track = 6;
  Input::SetKey("W", true);
  app.Run(2, 0.1f);
  const FirstDrive::Racer& me = drive->racers.back();
  EXPECT_EQ(drive->Position(me), int(drive->racers.size())) << "begins as the last one";
  EXPECT_LT(me.car->speed, 1) << "nobody starts before the lamps";

  app.Run(5, 0.1f);
  DriveDisplay* display = Find<DriveDisplay>();
  Input::SetKey("Escape", true);
  Input::SetKey("Escape", false);
  app.Run(0.1f);
  ASSERT_TRUE(display->pausePopup->Active());
  const float speed = me.car->speed;
  EXPECT_GT(speed, 20);
  app.Run(1);
  EXPECT_EQ(me.car->speed, speed);
  display->Resume();

  while (!display->result->Active() && Time::now < 60) app.Step(0.1f);
  EXPECT_EQ(display->resultPlace->Words().substr(0, 1), std::to_string(drive->Position(me)));
  display->Next();
  app.Run(1, 0.1f);
  EXPECT_FALSE(drive);
  ASSERT_NE(Find<FirstDrive>(), nullptr);
  EXPECT_EQ(Find<FirstDrive>()->course->number, 21) << "another course";
}

TEST(FirstDrive, WhoLeavesTheCourseIsPutBackToWhereItCounted) {
  TestApp app;
  Scene::LoadNow("game_base");
  FirstDrive* drive = Find<FirstDrive>();
  while (!drive->started) app.Step(0.1f);
  const FirstDrive::Racer& me = drive->racers.back();
  const auto putTo = [&](vec3 place) { me.car->transform->SetWorldPose(place + vec3(0, 0.6f, 0), quat(1, 0, 0, 0)); };
  const std::vector<vec3>& way = drive->course->waypoints;
  putTo(way[1]);
  app.Run(0.1f);
  putTo(way[2]);
  app.Run(0.1f);
  const int passed = me.laps.passed;
  EXPECT_GT(passed, 0);
  putTo(way[2] + vec3(0, 0, 0.7f) * glm::distance(way[2], way[20]));
  app.Run(3);
  EXPECT_EQ(me.returns, 1);
  EXPECT_EQ(me.laps.passed, passed);
  EXPECT_LT(glm::distance(me.car->transform->WorldPosition(), way[size_t(passed)]), 5);
}

TEST(FirstDrive, TheComputerDrivesOnBehindTheFinish) {
  TestApp app;
  Scene::LoadNow("game_base");
  FirstDrive* drive = Find<FirstDrive>();
  while (!drive->started) app.Step(0.1f);
  FirstDrive::Racer& me = drive->racers.back();
  me.laps.passed = int(drive->course->waypoints.size()) * drive->course->laps - 1;
  Input::SetKey("W", true);
  while (me.finished <= 0 && Time::now < 60) app.Step(0.1f);
  const double time = me.finished;
  Input::SetKey("A", true);  // no longer heard
  app.Run(12);
  EXPECT_GT(me.car->speed, 30);
  EXPECT_LT(me.car->speed, 90);
  EXPECT_EQ(me.finished, time);
}
