#include <gtest/gtest.h>

#include "engine/platform/Input.h"
#include "game/vehicles/CarManager.h"
#include "game/vehicles/kit/VKX_WheelCollider.h"

namespace {

// A straight road and a wide place on which one car is driven by its inputs.
struct Course {
  TestApp app;
  VKX_CarControllerV3* car;

  explicit Course(int carId) {
    for (int x = -2; x <= 2; ++x)
      for (int z = -1; z < 40; ++z) {
        if (x && z > 2) continue;
        SceneObject* ground = new SceneObject("Road_1");
        ground->SetActive(false);
        ground->transform->SetPosition({x * 90, -0.5f, z * 90});
        ground->Add<BoxCollider>()->size = {90, 1, 90};
        ground->SetActive(true);
      }
    CarManager* manager = CarManager::Instance();
    manager->trackRewind = false;
    car = manager->ReplaceCar(carId, {0, 0.42f, 0}, quat(1, 0, 0, 0), true, nullptr, false, false);
    app.Run(1.5f);
  }
  // Seconds until the speed is reached, giving up after a minute.
  float Until(float kmh, bool above) {
    float seconds = 0;
    for (; seconds < 60 && (car->speed < kmh) == above; seconds += 0.02f) app.Step();
    return seconds;
  }
  vec3 Place() const { return car->transform->WorldPosition(); }
};

}  // namespace

TEST(Driving, FeelsRightInEveryTier) {
  struct Case {
    int carId;
    const char* name;
    float slowest, quickest;  // 0 to 100 km/h
  };
  for (const Case& c :
       {Case{0, "first car", 9.5f, 5}, Case{20, "middle tier", 7.5f, 3.8f}, Case{50, "top tier", 6, 2.5f}}) {
    Course course(c.carId);
    VKX_CarControllerV3& car = *course.car;
    EXPECT_LT(car.speed, 0.5f) << c.name << " stands still";
    car.gasInput = 1;
    const float sprint = course.Until(100, true);
    EXPECT_LT(sprint, c.slowest) << c.name;
    EXPECT_GT(sprint, c.quickest) << c.name;
    course.app.Run(22);
    EXPECT_NEAR(car.speed, car.maxspeed, car.maxspeed * 0.08f) << c.name << " top speed";
    EXPECT_GT(car.currentGear, 3) << c.name;

    car.gasInput = 0, car.brakeInput = 0.8f;  // harder would mean reverse at the end
    course.Until(100, false);
    const float from = course.Place().z;
    course.Until(3, false);
    EXPECT_LT(course.Place().z - from, 34) << c.name << " stops from 100 km/h";
    EXPECT_GT(car.transform->Up().y, 0.99f) << c.name;
  }
}

TEST(Driving, TheTailSlidesOnTheHandbrakeAndComesBack) {
  Course course(20);
  VKX_CarControllerV3& car = *course.car;
  car.gasInput = 1;
  course.Until(80, true);
  car.gasInput = 0, car.steerInput = 1;
  course.app.Run(0.3f);
  car.handbrakeInput = 1;
  float most = 0;
  for (int i = 0; i < 40; ++i) {
    course.app.Step();
    const vec3 way = glm::normalize(car.rigid->Velocity() + vec3(0, 0, 1e-4f));
    most = std::max(most, glm::degrees(std::acos(Clamp01(glm::dot(way, car.transform->Forward())))));
  }
  EXPECT_GT(most, 8);
  car.handbrakeInput = 0, car.steerInput = 0, car.gasInput = 0.4f;
  course.app.Run(1.2f);
  EXPECT_LT(std::abs(car.rigid->AngularVelocity().y), 0.25f);
  EXPECT_GT(car.transform->Up().y, 0.98f);
}

TEST(Driving, BrakeAtRestMeansReverse) {
  Course course(0);
  VKX_CarControllerV3& car = *course.car;
  car.brakeInput = 1;
  course.app.Run(2);
  EXPECT_EQ(car.direction, -1);
  EXPECT_LT(car.LocalForwardVelocity(), -1);
  EXPECT_EQ(car._brakeInput(), 0);
  car.brakeInput = 0, car.gasInput = 1;
  course.app.Run(3);
  EXPECT_EQ(car.direction, 1);
  EXPECT_GT(car.LocalForwardVelocity(), 3);
}

TEST(Driving, NitroBurnsTheWholeTankAndRefills) {
  Course course(0);
  VKX_CarControllerV3& car = *course.car;
  car.EnableNosOnVehicle();
  car.gasInput = 1, car.useBoost = true;
  car.UseNOS(true);
  course.app.Run(1);
  EXPECT_FLOAT_EQ(car.boostInput, 1.12f);
  course.app.Run(4);
  EXPECT_EQ(car.boostInput, 1);
  EXPECT_FALSE(car.useNOS);  // a single charge
  course.app.Run(10);
  EXPECT_NEAR(car.NoS, 100, 1);
}

TEST(Driving, ATeleportIsNoDistance) {
  Course course(0);
  course.car->OnRaceFinish();
  course.app.Run(0.2f);
  course.car->ResetCar({0, 0.42f, 900}, quat(1, 0, 0, 0));
  course.app.Run(0.5f);
  EXPECT_LT(course.car->distanceTravelled, 1);
  EXPECT_FALSE(course.car->canControl);
}

TEST(Driving, TurnsToALandingInTheAirAtAnyFrameRate) {
  std::vector<float> level;
  for (const float frame : {1 / 25.f, 1 / 60.f, 1 / 150.f}) {
    Course course(0);
    course.car->transform->SetWorldPose({0, 60, 0}, FromEuler({0, 0, 50}));
    course.app.Run(1.2f, frame);
    level.push_back(course.car->transform->Up().y);
  }
  EXPECT_GT(level[0], 0.75f);  // cos 50° is 0.64
  EXPECT_NEAR(level[1], level[0], 0.03f);
  EXPECT_NEAR(level[2], level[0], 0.03f);
}

TEST(Driving, ByKeyboard) {
  VKX_Settings::Instance().controllerType = ControllerType::Keyboard;
  Course course(0);
  VKX_CarControllerV3& car = *course.car;
  const auto tap = [&](const char* key) {
    Input::SetKey(key, true);
    course.app.Run(0.1f);
    Input::SetKey(key, false);
    course.app.Run(0.1f);
  };
  tap("L"), tap("Z");
  EXPECT_TRUE(car.lowBeamHeadLightsOn);
  EXPECT_EQ(car.indicatorsOn, IndicatorsOn::All);
  tap("Z");
  EXPECT_EQ(car.indicatorsOn, IndicatorsOn::Off);
  Input::SetKey("Up", true);
  Input::SetKey("N", true);
  course.app.Run(2);
  EXPECT_LT(car.speed, 2);  // in neutral
  Input::SetKey("N", false);
  course.app.Run(2);
  EXPECT_GT(car.speed, 20);
}
