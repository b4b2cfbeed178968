#include <gtest/gtest.h>

#include "game/gameplay/FirstDrive.h"
#include "game/vehicles/ai/VKX_AICarController.h"

namespace {

struct Race : testing::Test {
  TestApp app;
  FirstDrive* Start(int track, int laps) {
    Random::Seed(7);
    Scene::LoadNow("first_drive");
    FirstDrive* drive = Find<FirstDrive>();
    drive->track = track, drive->laps = laps;
    while (!drive->started) app.Step(0.1f);
    Destroy(drive->racers.back().car->object);
    drive->racers.pop_back();
    return drive;
  }
};

// Metres between a car and the middle of its road.
float Away(const TrackData& course, vec3 car) {
  float nearest = INFINITY;
  for (size_t i = 0; i < course.waypoints.size(); ++i) {
    const vec3 a = course.waypoints[i], way = course.waypoints[(i + 1) % course.waypoints.size()] - a;
    nearest = std::min(nearest, glm::distance(car, a + way * Clamp01(glm::dot(car - a, way) / glm::dot(way, way))));
  }
  return nearest;
}

TEST_F(Race, ComputerDriversKeepToTheRoadAndFinish) {
  for (const int track : {1, 11}) {
    FirstDrive* drive = Start(track, 2);
    const auto done = [](const FirstDrive::Racer& racer) { return racer.finished > 0; };
    std::vector<float> still(drive->racers.size());
    while (!std::all_of(drive->racers.begin(), drive->racers.end(), done) && Time::now - drive->started < 240) {
      app.Step();
      for (size_t i = 0; i < drive->racers.size(); ++i) {
        const FirstDrive::Racer& racer = drive->racers[i];
        ASSERT_LT(Away(*drive->course, racer.car->transform->WorldPosition()), 14) << "track " << track << " car " << i;
        still[i] = racer.car->speed < 5 ? still[i] + Time::fixedStep : 0;
        ASSERT_LT(still[i], 5) << "track " << track << " car " << i;
      }
    }
    for (const FirstDrive::Racer& racer : drive->racers) EXPECT_TRUE(done(racer)) << "track " << track;
    if (track == 1)  // long enough for the faster ones to get ahead
      for (size_t i = 1; i < drive->racers.size(); ++i)
        EXPECT_LT(drive->racers[i - 1].finished, drive->racers[i].finished) << "car " << i;
  }
}

// The same program started twice; this is what it says.
TEST_F(Race, DISABLED_TellsPlaces) {
  FirstDrive* drive = Start(1, 1);

  for (int i = 0; i < 1000; ++i) app.Step();
  for (const FirstDrive::Racer& racer : drive->racers) {
    const vec3 p = racer.car->transform->WorldPosition();
    std::printf("place %a %a %a\n", double(p.x), double(p.y), double(p.z));
  }
}

TEST(SameRace, ComesOfTheSameStartToTheLastDigit) {
  const auto run = [] {
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    FILE* out = popen(
        (program + " --gtest_also_run_disabled_tests --gtest_filter=Race.DISABLED_TellsPlaces | grep ^place").c_str(),
        "r");
    std::string said;
    for (char text[200]; std::fgets(text, sizeof text, out);) said += text;
    pclose(out);
    return said;
  };
  const std::string first = run();
  EXPECT_EQ(std::count(first.begin(), first.end(), '\n'), 4);
  EXPECT_EQ(first, run());
}

}  // namespace
