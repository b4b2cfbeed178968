#include <gtest/gtest.h>

#include "engine/navigation/Navigation.h"
#include "game/driving/gameplay/PaceDriver.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "tests/game/driving/vehicles/BareRace.h"

REGISTER(BareRace)

namespace {

struct Race : testing::Test {
  TestApp app;
  BareRace* Start(int track, int laps) {
    Random::Seed(7);
    BareRace* drive = BareRace::Create();
    drive->track = track;
    drive->laps = laps;
    while (!drive->started) app.Step(0.1f);
    Destroy(drive->racers.back().car->object);  // the player's car, which nobody drives
    drive->racers.pop_back();
    return drive;
  }
};

TEST_F(Race, RivalsStayOnTheRoadAndTheHardestBeatsTheEasiest) {
  constexpr float halfRoad = 4.5f;
  for (const int track : {6, 10, 11, 13}) {
    BareRace* drive = Start(track, TrackData::ByNumber(track)->Circuit() ? 10 : 1);
    const auto done = [](const BareRace::Racer& racer) { return racer.finished > 0; };
    std::vector<float> still(drive->racers.size());
    while (!std::all_of(drive->racers.begin(), drive->racers.end(), done) && Time::now - drive->started < 700) {
      app.Step();
      for (size_t i = 0; i < drive->racers.size(); ++i) {
        const BareRace::Racer& racer = drive->racers[i];
        if (done(racer)) continue;
        const vec3 car = racer.car->transform->WorldPosition();
        const auto road = Navigation::Nearest(car, 20);
        ASSERT_TRUE(road && RoadProbes::HorizontalDist(*road, car) < halfRoad) << "track " << track << " car " << i;
        still[i] = racer.car->speed < 5 ? still[i] + Time::fixedStep : 0;
        ASSERT_LT(still[i], 5) << "track " << track << " car " << i;
      }
    }
    for (size_t i = 0; i < drive->racers.size(); ++i) {
      EXPECT_TRUE(done(drive->racers[i])) << "track " << track << " car " << i;
    }
    EXPECT_LT(drive->racers.front().finished, drive->racers.back().finished) << "track " << track;
    if (drive->course->Circuit()) continue;
    app.Run(8);
    const quat back = FromEuler({0, -drive->course->goalAngle, 0});
    for (const BareRace::Racer& racer : drive->racers)
      EXPECT_GT(std::abs((back * (racer.car->transform->WorldPosition() - drive->course->goal)).x), 2.2f)
          << "track " << track << ": a car has stopped in the middle of the road, past the finish line";
  }
}

TEST_F(Race, RivalsReturnToTheCourse) {
  BareRace* drive = Start(11, 9);
  app.Run(8);
  const BareRace::Racer& racer = drive->racers[0];
  for (const float aside : {-24.f, 20.f, -12.f}) {
    const vec3 position = racer.car->transform->WorldPosition() + racer.car->transform->Right() * aside;
    racer.car->transform->SetWorldPose(position + vec3(0, 1, 0), FromEuler({0, 10 * aside, 0}));
    const int passed = racer.laps.passed;
    for (int i = 0; i < 1250 && racer.laps.passed < passed + 3; ++i) app.Step();  // 25 seconds
    EXPECT_GE(racer.laps.passed, passed + 3) << aside;
  }
}

// Throws rivals anywhere near the course, some of them onto their roof. THROWS=500 runs 500 throws.
TEST_F(Race, RivalsCanDriveOnFromAnywhere) {
  constexpr float timeout = 20, farthest = 40;  // seconds, metres
  const char* wanted = std::getenv("THROWS");
  const int throws = wanted ? std::atoi(wanted) : 12;
  BareRace* drive = Start(11, 1000);
  app.Run(8);
  for (int thrown = 0; thrown < throws;) {
    std::vector<vec3> positions;
    for (const BareRace::Racer& racer : drive->racers) {
      const vec3 aside = FromEuler({0, Random::Range(0.f, 360.f), 0}) * vec3(0, 1.5f, Random::Range(0.f, farthest));
      positions.push_back(racer.laps.Last(*drive->course) + aside);
      racer.car->transform->SetWorldPose(positions.back(),
                                         FromEuler({0, Random::Range(0.f, 360.f), thrown++ % 3 ? 0.f : 180.f}));
      racer.car->rigid->SetVelocity(vec3(0));
    }
    const auto drives = [](const VKX_CarControllerV3& car) {
      return car.speed > 40 && car.transform->Up().y > 0.9f && Navigation::Nearest(car.transform->WorldPosition(), 2);
    };
    std::vector<float> seconds(positions.size());
    for (float t = 0; t < timeout; t += Time::fixedStep) {
      app.Step();
      for (size_t i = 0; i < positions.size(); ++i)
        if (seconds[i] == 0 && t > 1 && drives(*drive->racers[i].car)) seconds[i] = t;
      if (std::ranges::all_of(seconds, [](float s) { return s > 0; })) break;
    }
    for (size_t i = 0; i < positions.size(); ++i) {
      if (seconds[i] > 0) continue;
      ADD_FAILURE() << "thrown to " << positions[i].x << ' ' << positions[i].z << ", now at "
                    << drive->racers[i].car->transform->WorldPosition().x << ' '
                    << drive->racers[i].car->transform->WorldPosition().z;
    }
  }
}

// Fair races are measured with this driver.
TEST_F(Race, TheTestDriverKeepsItsTimes) {
  for (const auto& [track, seconds] : {std::pair(10, 49.9f), {11, 63.9f}, {13, 59.3f}}) {
    Random::Seed(7);
    BareRace* race = BareRace::Create();
    race->track = track;
    race->carId = 0;
    race->rivals.clear();
    while (!race->started) app.Step(0.1f);
    const BareRace::Racer& me = race->racers.back();
    PaceDriver player(*me.car, PaceDriver::Course(*race->raceTrack, *me.car), 0.9f);
    while (me.finished <= 0 && Time::now - race->started < 400) {
      player.Drive(Time::fixedStep).Press(*me.car);
      app.Step();
    }
    EXPECT_NEAR(me.finished, seconds, 0.03f * seconds) << "track " << track;
  }
}

// Runs the program twice, because addresses differ between two runs. Both get TELL_PLACES, with which this test only
// prints where the cars are.
TEST_F(Race, IsReproducibleToTheLastDigit) {
  if (std::getenv("TELL_PLACES")) {
    BareRace* drive = Start(13, 1);
    for (int i = 0; i < 1000; ++i) app.Step();
    for (const BareRace::Racer& racer : drive->racers) {
      const vec3 p = racer.car->transform->WorldPosition();
      std::printf("place %a %a %a\n", double(p.x), double(p.y), double(p.z));
    }
    return;
  }
  const auto run = [] {
    ::setenv("PROGRAM", std::filesystem::read_symlink("/proc/self/exe").c_str(), 1);  // its folder may have any name
    FILE* out = popen("TELL_PLACES=1 \"$PROGRAM\" --gtest_filter='Race.IsReproducible*' | grep ^place", "r");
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
