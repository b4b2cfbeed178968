#include <gtest/gtest.h>

#include "engine/draw/Sprites.h"
#include "engine/draw/View.h"
#include "engine/platform/Input.h"
#include "engine/sound/EngineSound.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/vehicles/kit/ExhaustFire.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "tests/game/driving/vehicles/Course.h"

// Values from test drives that felt right. They show changes to wheels, engine or driving aids.
TEST(Driving, EveryTierPerformsAsTuned) {
  const struct {
    int carId;
    float sprint, top;   // 0 to 100 km/h in seconds, km/h
    float stop, coast;   // metres from 100 km/h; km/h that are left five seconds after releasing the throttle at 120
    float corner, bend;  // g at 100 km/h; metres
    const char* engine;
  } cases[] = {{0, 6.9f, 162, 22, 75, 2.5f, 19, "four"},
               {20, 5.1f, 197, 21, 70, 2.5f, 19, "eight"},
               {50, 4.3f, 260, 18, 65, 2.9f, 19, "twelve"}};
  for (const auto& c : cases) {
    const auto expect = [&](const char* what, float is, float wanted) {
      EXPECT_NEAR(is, wanted, 0.1f * wanted) << what << " of car " << c.carId;
    };
    Course course(c.carId);
    VKX_CarControllerV3& car = *course.car;
    EXPECT_LT(car.speed, 0.5f) << "the car stands still at first";
    EXPECT_EQ(Sound::CountPlaying(fmt::format("engines/{}_on_1000", c.engine)), 1) << "the engine idles";
    expect("sprint", course.Sprint(), c.sprint);
    course.app.Run(25);
    expect("top speed", car.speed, c.top);
    car.gasInput = 0;
    course.Until(120, false);
    course.app.Run(5);
    expect("speed after releasing the throttle", car.speed, c.coast);
    expect("braking distance", course.Stop(), c.stop);

    expect("corner", Course(c.carId).Corner(), c.corner);
    expect("bend", Course(c.carId).Bend(), c.bend);
    Course wide(c.carId);
    wide.SlideOnTheHandbrake();
    wide.app.Run(0.5f);
    EXPECT_LT(wide.Slide(), 4) << "the slide has to end";
  }
}

TEST(Driving, EveryStarOfTheWheelsImprovesCornering) {
  for (const int carId : {0, 20, 50}) {
    const std::vector<CarStat> stars = CarDataManager::Instance()->GetCarData(carId)->StatInfo;
    std::vector<float> corners;
    for (const size_t level : {0, 2, 4, 6, 8}) {
      CarStat stat = stars[0];
      stat.ExtremumValue = stars[level].ExtremumValue;
      corners.push_back(Course(carId, &stat).Corner());
      if (level) EXPECT_GT(corners.back(), 1.02f * *(corners.end() - 2)) << "level " << level << " of car " << carId;
    }
    const float better = corners.back() / corners[0] - 1, tyres = stars[8].ExtremumValue / stars[0].ExtremumValue - 1;
    EXPECT_GT(better, 0.88f * tyres) << "car " << carId;
    EXPECT_GT(better, carId == 0 ? 0.12f : 0.105f) << "car " << carId;
  }
}

TEST(Driving, TheHandbrakeMakesEveryCarSlide) {
  std::vector<int> cars;
  {
    TestApp app;
    for (const CarDataInfo& info : CarDataManager::Catalogue()->CarsData)
      if (!info.Npc) cars.push_back(info.Id);
  }
  EXPECT_FALSE(cars.empty());
  for (const int carId : cars) EXPECT_GT(Course(carId).SlideOnTheHandbrake(), 20) << "car " << carId;
}

TEST(Driving, ADriftCostsHardlyAnySpeed) {
  for (const int carId : {0, 20, 50}) {
    const auto exitSpeed = [&](bool drift) {
      Course course(carId);
      VKX_CarControllerV3& car = *course.car;
      car.gasInput = 1;
      course.Until(75, true);
      car.steerInput = 1;
      car.handbrakeInput = drift;
      for (int i = 0; i < 200 && car.transform->Forward().z > 0; ++i) course.app.Step();
      car.steerInput = car.handbrakeInput = 0;
      course.app.Run(1);
      EXPECT_LT(course.Slide(), 3);
      return car.speed;
    };
    EXPECT_GT(exitSpeed(true), 0.95f * exitSpeed(false)) << "car " << carId;
  }
}

TEST(Driving, CornersCanBeTakenAtFullThrottle) {
  for (const int carId : {0, 1, 2, 3}) {
    const auto exitSpeed = [&](bool handbrake) {  // km/h, a second after the corner
      Course course(carId);
      VKX_CarControllerV3& car = *course.car;
      car.gasInput = 1;
      course.Until(65, true);
      car.steerInput = 1;
      float slide = 0;
      for (int i = 0; i < 200 && car.transform->Forward().z > 0.05f; ++i) {
        car.handbrakeInput = handbrake && i < 30;
        course.app.Step();
        slide = std::max(slide, course.Slide());
      }
      EXPECT_GT(slide, 10) << "car " << carId;
      EXPECT_GT(car.speed, 70) << "car " << carId;
      car.steerInput = 0;
      course.app.Run(1);
      EXPECT_LT(course.Slide(), 3) << "car " << carId;
      return car.speed;
    };
    const float withoutHandbrake = exitSpeed(false);
    EXPECT_GT(withoutHandbrake, 90) << "car " << carId;
    EXPECT_GT(exitSpeed(true), withoutHandbrake + 3) << "car " << carId;
  }
}

TEST(Driving, TheLightOfTheHeadlampsStaysOnTheRoadWhileTheCarBrakes) {
  Course course(0);
  course.car->gasInput = 1;
  course.Until(60, true);
  course.car->gasInput = 0;
  course.car->brakeInput = 1;
  for (int i = 0; i < 100; ++i) {
    course.app.Step();
    std::vector<DrawInstance> shadows, beams;
    GroundShadow::Collect(course.Place(), shadows, beams);
    ASSERT_EQ(shadows.size(), 1);
    constexpr float reach = 30;  // metres
    ASSERT_NEAR(shadows[0].row1.z * reach, 0, 0.02f) << "at " << course.car->speed << " km/h";
  }
}

TEST(Driving, TheShadowStaysOnTheRoadWhileTheCarJumps) {
  Course course(0);
  const auto height = [&] {  // of the shadow above the road, in metres
    course.app.Step();
    std::vector<DrawInstance> shadows, beams;
    GroundShadow::Collect(course.Place(), shadows, beams);
    return shadows.empty() ? INFINITY : shadows[0].row1.w;
  };
  const vec3 air(0, 2.5f, 0);
  course.car->transform->SetWorldPosition(air);
  for (int i = 0; i < 100; ++i) {  // it has landed by then, and its springs have given way
    ASSERT_NEAR(height(), 0, 0.01f) << "with the car at " << course.Place().y;
    std::vector<DrawInstance> dust, sparks;
    ParticleSystem::Collect(dust, sparks);
    for (const DrawInstance& puff : dust) ASSERT_NEAR(puff.row2.w, 0, 0.01f) << "dust fades towards the road";
  }
  const vec3 road = course.Place();
  course.car->transform->SetWorldPosition(air);
  height();
  course.car->rigid->SetKinematic(true);
  course.car->transform->SetWorldPosition(road);
  EXPECT_NEAR(height(), 0, 0.1f) << "after a rewind";
  course.car->transform->SetWorldPosition(air);
  EXPECT_NEAR(height(), 0, 0.1f) << "after a rewind into a jump";
}

TEST(Driving, SteeringAtHighSpeedEndsInTheNextLaneAtMost) {
  constexpr float lane = 3.5f;  // metres
  for (const int carId : {0, 20, 50}) {
    Course course(carId);
    VKX_CarControllerV3& car = *course.car;
    car.gasInput = 1;
    course.Until(130, true);
    for (const float key : {1.f, 0.f, -1.f, 0.f}) {
      car.steerInput = key;
      course.app.Run(0.35f);
    }
    EXPECT_LT(std::abs(course.Place().x), 1.5f * lane) << "car " << carId;
    EXPECT_GT(car.transform->Forward().z, 0.998f) << "along the road";
  }
}

TEST(Driving, NitroGetsThePlayerPastASlowerRival) {
  Course course(0);
  VKX_CarControllerV3& car = *course.car;
  VKX_CarControllerV3& rival =
      *CarManager::Instance()->ReplaceCar(112, {0.3f, 0.42f, 7}, quat(1, 0, 0, 0), {.isRival = true});
  rival.externalController = true;
  car.gasInput = 1;
  car.useBoost = car.useNOS = true;
  car.UseNOS(true);
  for (int i = 0; i < 200; ++i) {
    rival.gasInput = rival.speed < 50;
    rival.brakeInput = rival.speed > 55 ? 0.5f : 0;
    course.app.Step();
  }
  EXPECT_GT(course.Place().z, rival.transform->WorldPosition().z);
}

TEST(Driving, AHigherTopSpeedCausesNoDownshift) {  // as in a slipstream
  Course course(20);
  VKX_CarControllerV3& car = *course.car;
  car.gasInput = 1;
  course.Until(150, true);
  const int gear = car.currentGear;
  for (int i = 0; i < 50; ++i) {
    car.maxspeed += 0.2f;
    course.app.Step();
  }
  EXPECT_GE(car.currentGear, gear);
  EXPECT_GT(car.speed, 155);
}

TEST(Driving, ACarWithoutATopSpeedStandsStill) {  // its part has a level that the catalogue lacks
  Course course(0);
  course.car = CarManager::Instance()->ReplaceCar(0, {0, 0.42f, 0}, quat(1, 0, 0, 0));
  course.car->maxspeed = 0;
  course.car->gasInput = 1;
  course.app.Run(1);
  EXPECT_LT(glm::length(course.Place()), 1);
}

TEST(Driving, BrakingAtRestReverses) {
  Course course(0);
  VKX_CarControllerV3& car = *course.car;
  car.brakeInput = 1;
  course.app.Run(2);
  EXPECT_EQ(car.direction, -1);
  EXPECT_LT(car.LocalForwardVelocity(), -1);
  EXPECT_EQ(car._brakeInput(), 0);
  car.brakeInput = 0;
  car.gasInput = 1;
  course.app.Run(3);
  EXPECT_EQ(car.direction, 1);
  EXPECT_GT(car.LocalForwardVelocity(), 3);
}

TEST(Driving, NitroBurnsTheWholeTankAndRefills) {
  Course course(0);
  VKX_CarControllerV3& car = *course.car;
  car.EnableNosOnVehicle();
  const auto roars = [&] {
    return std::ranges::any_of(car.object->AllInChildren<SoundSource>(), [](const SoundSource* source) {
      return source->clip && source->clip->path == "nitro" && source->Playing();
    });
  };
  car.gasInput = 1;
  car.useBoost = true;
  car.UseNOS(true);
  course.app.Run(0.2f);
  EXPECT_EQ(Sound::CountPlaying("nitro_lit"), 1);
  EXPECT_TRUE(roars());
  course.app.Run(0.8f);
  EXPECT_FLOAT_EQ(car.boostInput, 1.12f);
  EXPECT_GT(car.object->GetInChildren<EngineSound>()->rpm, 1.05f * car.engineRPM)
      << "nitro raises the sound of the engine";
  const ExhaustFire* fire = car.object->GetInChildren<ExhaustFire>();
  ASSERT_TRUE(fire);
  EXPECT_TRUE(fire->flames[0]->emitting && fire->road->Enabled() && fire->tail->Enabled());
  bool cracks = false;
  for (float t = 0; t < 4; t += Time::fixedStep) {
    course.app.Step();
    cracks |= Sound::CountPlaying("backfire_1") + Sound::CountPlaying("backfire_2") > 0;
  }
  EXPECT_TRUE(cracks) << "the exhaust has to backfire when the tank runs out";
  EXPECT_EQ(car.boostInput, 1);
  EXPECT_FALSE(fire->flames[0]->emitting || fire->road->Enabled() || fire->tail->Enabled() || roars());
  EXPECT_FALSE(car.useNOS);  // a single charge
  course.app.Run(10);
  EXPECT_NEAR(car.NoS, 100, 1);

  int burns = 0;
  for (int i = 0; i < 600; ++i) {
    car.useBoost = true;
    car.UseNOS(false);
    course.app.Step();
    burns += i > 300 && car.boostInput > 1;
  }
  EXPECT_LT(burns, 5) << "repeated presses must not refill an empty tank";

  course.app.Run(10);
  car.useBoost = true;
  car.UseNOS(false);
  car.StopCar();
  course.app.Run(0.2f);
  EXPECT_FALSE(roars()) << "no nitro sound after the race";
  EXPECT_FALSE(car.IsNitroPushing()) << "no camera shake after the race";
  course.app.Run(0.5f);
  EXPECT_FALSE(fire->flames[0]->emitting) << "no flames behind a car that stands still";
}

// What the player sees and hears, in the order of a drive.
TEST(Driving, EffectsAndSoundsMatchTheDriving) {
  Course course(0);
  VKX_CarControllerV3& car = *course.car;
  const MeshRenderer& lamps = *car.object->Child("chassis")->Child("Body")->Get<MeshRenderer>();
  const EngineSound& engine = *car.object->GetInChildren<EngineSound>();
  // Headlights and brake lights
  const auto lampsOn = [&] { return std::pair(lamps.values0.w > 1, lamps.values1.x > 3); };
  std::set<std::string> heard;
  const auto drive = [&](float gas, float brake, float seconds) {
    heard.clear();
    car.gasInput = gas;
    car.brakeInput = brake;
    for (float t = 0; t < seconds; t += Time::fixedStep) {
      course.app.Step();
      for (const char* clip : {"gear_1", "gear_2", "wind", "brake", "reverse", "tyre_squeal"})
        if (Sound::CountPlaying(clip)) heard.insert(std::string(clip, strcspn(clip, "_")));
    }
  };
  // Returns the rpm at which the loudest loop of the engine was recorded.
  const auto loopRpm = [&] {
    const auto loops = engine.object->AllInChildren<SoundSource>();
    const SoundSource* loudest = *std::ranges::max_element(loops, {}, &SoundSource::volume);
    return loudest->Playing() && loudest->volume > 0.2f ? engine.rpm / loudest->pitch : 0;
  };
  const auto bodyLean = [&, chassis = car.object->Child("chassis")->transform] {  // forwards, and to the left
    return vec2(DeltaAngle(0, chassis->Angles().x), DeltaAngle(0, chassis->Angles().z));
  };
  using Heard = std::set<std::string>;
  drive(0, 0, 0.5f);
  const float idle = engine.rpm;
  EXPECT_NEAR(loopRpm(), 1000, 1);
  EXPECT_EQ(heard, Heard{});
  EXPECT_EQ(lampsOn(), std::pair(false, false));
  drive(1, 0, 1);
  EXPECT_LT(bodyLean().x, -0.3f) << "the nose rises when accelerating";
  drive(1, 0, 7);
  EXPECT_GT(loopRpm(), 2000);
  EXPECT_TRUE(heard.contains("gear") && heard.contains("wind"));
  EXPECT_GT(engine.rpm, 2 * idle);
  EXPECT_NEAR(engine.rpm, car.engineRPM, 1);
  EXPECT_EQ(engine.throttle, 1);

  car.handbrakeInput = car.steerInput = 1;
  drive(0.3f, 0, 1);
  EXPECT_GT(std::abs(bodyLean().y), 0.3f) << "the body leans out of the bend";
  const vec3 axle = car.FrontLeftWheelTransform->transform->Right();
  EXPECT_LT(std::abs(glm::dot(axle, car.transform->Right())), 0.985f) << "the front wheels turn with the steering";
  EXPECT_TRUE(heard.contains("tyre"));
  EXPECT_TRUE(std::ranges::any_of(car.allWheelColliders, [](const auto& wheel) { return wheel->lastSkidmark >= 0; }));
  const auto smoke = car.object->AllInChildren<ParticleSystem>();
  EXPECT_TRUE(std::ranges::any_of(smoke, [](const ParticleSystem* puffs) { return puffs->emitting; }));

  car.handbrakeInput = car.steerInput = 0;
  drive(0, 0.8f, 0.5f);
  EXPECT_GT(bodyLean().x, 0.3f) << "the nose dips when braking";
  EXPECT_TRUE(heard.contains("brake"));
  EXPECT_EQ(lampsOn(), std::pair(false, true));
  course.Until(3, false);
  drive(0, 1, 3);
  EXPECT_TRUE(heard.contains("reverse"));
  View::SetEnvironment("night");
  drive(0.3f, 0, 3);
  EXPECT_EQ(lampsOn(), std::pair(true, false));
}

TEST(Driving, GrassHasLessGripThanTheRoad) {
  const float road = Course(0).Corner();
  Course lawn(0);
  for (BoxCollider* ground : FindAll<BoxCollider>())
    if (ground->object->name == "Road_1") ground->material = "grass";
  EXPECT_LT(lawn.Corner(), 0.85f * road);
  EXPECT_EQ(Sound::CountPlaying("tyre_grass"), 1);
}

TEST(Driving, LeavingTheRoadCostsSpeedButDoesNotStopTheCar) {
  const auto pace = [](const char* material) {  // km/h
    Course course(0);
    for (BoxCollider* ground : FindAll<BoxCollider>()) ground->material = material;
    course.car->gasInput = 1;
    course.app.Run(6);
    return course.car->speed;
  };
  const float road = pace("");
  for (const char* beside : {"pavement", "grass"}) {
    EXPECT_LT(pace(beside), 0.9f * road) << beside;
    EXPECT_GT(pace(beside), 0.6f * road) << beside;
  }
}

TEST(Driving, ResettingTheCarAddsNoDistance) {
  Course course(0);
  course.car->OnRaceFinish();
  course.app.Run(0.2f);
  course.car->ResetCar({0, 0.42f, 900}, quat(1, 0, 0, 0));
  course.app.Run(0.5f);
  EXPECT_LT(course.car->distanceTravelled, 1);
  EXPECT_FALSE(course.car->canControl);
}

TEST(Driving, LevelsOutInTheAirAtAnyFrameRate) {
  for (const vec3 tilt : {vec3(0, 0, 50), vec3(0, 0, -50), vec3(40, 0, 0), vec3(-40, 0, 0)}) {
    std::vector<float> level;
    for (const float frame : {1 / 25.f, 1 / 60.f, 1 / 150.f}) {
      Course course(0);
      const float before = (FromEuler(tilt) * vec3(0, 1, 0)).y;
      course.car->transform->SetWorldPose({0, 60, 0}, FromEuler(tilt));
      course.app.Run(1.2f, frame);
      level.push_back(course.car->transform->Up().y);
      EXPECT_GT(level.back(), before + 0.03f) << tilt.x << " " << tilt.z;
    }
    EXPECT_NEAR(level[1], level[0], 0.03f);
    EXPECT_NEAR(level[2], level[0], 0.03f);
  }
}

TEST(Driving, SteeringInTheAirCostsNoSpeed) {
  const auto landingSpeed = [](float steering) {  // m/s
    Course course(0);
    VKX_CarControllerV3& car = *course.car;
    car.transform->SetWorldPose({0, 20, 0}, quat(1, 0, 0, 0));
    car.rigid->SetVelocity({0, 0, 30});
    car.rigid->SetAngularVelocity({0, 0.4f, 0});  // as after a ramp in a bend
    car.gasInput = 1;
    car.steerInput = steering;
    course.app.Run(1.5f);
    return glm::length(Flat(car.rigid->Velocity()));
  };
  EXPECT_NEAR(landingSpeed(1), landingSpeed(0), 0.3f);
}

TEST(Driving, TyreSmokeEndsWhenTheCarIsStopped) {
  for (const bool rewind : {false, true}) {
    Course course(0);
    VKX_CarControllerV3& car = *course.car;
    const auto smokes = [&] {
      return std::ranges::any_of(car.object->AllInChildren<ParticleSystem>(), &ParticleSystem::emitting);
    };
    car.gasInput = 1;
    course.Until(60, true);
    car.steerInput = car.handbrakeInput = 1;
    course.app.Run(1);
    EXPECT_TRUE(smokes());
    car.gasInput = car.steerInput = 0;
    rewind ? car.rigid->SetKinematic(true) : CarManager::Instance()->StopCar(true);  // as a pickup ring does
    course.app.Run(0.5f);
    EXPECT_FALSE(smokes()) << rewind;
  }
}

TEST(Driving, AnOverturnedCarGetsBackOnItsWheels) {
  for (const float roll : {90.f, 180.f, 270.f}) {
    Course course(0);
    course.car->transform->SetWorldPose({0, 1, 0}, FromEuler({0, 30, roll}));
    course.app.Run(7);
    EXPECT_GT(course.car->transform->Up().y, 0.98f) << roll;
  }
}

TEST(Driving, AStoppedCarStandsStillAndIdles) {
  Course course(0);
  VKX_CarControllerV3& car = *course.car;
  car.gasInput = 1;
  course.Until(100, true);
  car.StopCar();
  const Finally level([] { Physics::gravity = {0, -9.81f, 0}; });
  Physics::gravity = {0, -9.78f, -0.78f};  // a hill of 8 %
  const vec3 position = course.Place();
  course.app.Run(3);
  EXPECT_LT(glm::distance(course.Place(), position), 1);
  EXPECT_LT(car.object->GetInChildren<EngineSound>()->rpm, 1.2f * car.minEngineRPM);
}

TEST(Driving, KeyboardControlsWork) {
  VKX_Settings::Instance().controllerType = ControllerType::Keyboard;
  Course course(0);
  VKX_CarControllerV3& car = *course.car;
  const auto tap = [&](const char* key) {
    Input::SetKey(key, true);
    course.app.Run(0.1f);
    Input::SetKey(key, false);
    course.app.Run(0.1f);
  };
  const auto blink = [&] {  // how many indicators flash on the left and on the right
    ivec2 most(0);
    for (int i = 0; i < 50; ++i) {
      course.app.Step();
      ivec2 lit(0);
      for (const ParticleSystem* lamp : car.object->AllInChildren<ParticleSystem>())
        lit[lamp->transform->Position().x > 0] += lamp->emitting;
      most = glm::max(most, lit);
    }
    return most;
  };
  tap("L");
  tap("Z");
  EXPECT_TRUE(car.lowBeamHeadLightsOn);
  EXPECT_EQ(car.indicatorsOn, IndicatorsOn::All);
  const MeshRenderer& lamps = *car.object->Child("chassis")->Child("Body")->Get<MeshRenderer>();
  const float low = lamps.values0.w;
  Input::SetKey("K", true);
  course.app.Run(0.5f);
  EXPECT_GT(lamps.values0.w, 1.5f * low) << "the high beam";
  Input::SetKey("K", false);
  EXPECT_EQ(blink(), ivec2(2, 2));
  tap("Z");
  EXPECT_EQ(car.indicatorsOn, IndicatorsOn::Off);
  EXPECT_EQ(blink(), ivec2(0));
  tap("Q");
  EXPECT_EQ(blink(), ivec2(2, 0));
  tap("E");
  EXPECT_EQ(blink(), ivec2(0, 2));
  for (const bool runs : {false, true}) {
    tap("I");
    course.app.Run(1);
    EXPECT_EQ(car.engineRunning, runs);
  }
  for (const bool slow : {true, false}) {
    Input::SetKey("G", slow);
    course.app.Run(0.1f);
    EXPECT_EQ(Time::scale < 1, slow);
  }
  Input::SetKey("Up", true);
  Input::SetKey("N", true);
  course.app.Run(2);
  EXPECT_LT(car.speed, 2);  // in neutral
  Input::SetKey("N", false);
  course.app.Run(2);
  EXPECT_GT(car.speed, 20);
}
