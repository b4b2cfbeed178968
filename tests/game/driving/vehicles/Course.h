// A straight road that begins with a wide area, for tests that drive one car by its inputs.
#pragma once
#include "game/driving/gameplay/CarManager.h"
#include "tests/engine/physics/PlaceBox.h"

struct Course {
  TestApp app;
  VKX_CarControllerV3* car;

  explicit Course(int carId, const CarStat* stat = nullptr) {
    for (int x = -2; x <= 2; ++x)
      for (int z = -1; z < 40; ++z) {
        if (x && z > 2) continue;
        PlaceBox("Road_1", {x * 90, -0.5f, z * 90}, {90, 1, 90});
      }
    CarManager* manager = CarManager::Instance();
    manager->trackRewind = false;
    car = manager->ReplaceCar(carId, {0, 0.42f, 0}, quat(1, 0, 0, 0));
    if (stat) manager->ChangeCarStat(car, *stat, false, false);  // before its wheels start
    app.Run(1.5f);
  }
  // Drives until the speed is above or below `kmh`, for a minute at most. Returns the seconds that this took.
  float Until(float kmh, bool above) {
    float seconds = 0;
    for (; seconds < 60 && (car->speed < kmh) == above; seconds += Time::fixedStep) app.Step();
    return seconds;
  }
  vec3 Place() const { return car->transform->WorldPosition(); }
  float Slide() const {  // degrees between the car's heading and its direction of travel
    return glm::degrees(
        std::acos(Clamp01(glm::dot(glm::normalize(car->rigid->Velocity()), car->transform->Forward()))));
  }
  // Steers with a key held from 85 km/h on. Returns how many metres the car gets ahead until it points across the road.
  float Bend() {
    car->gasInput = 1;
    Until(85, true);
    const float from = Place().z;
    car->steerInput = 1;
    for (int i = 0; i < 200 && car->transform->Forward().z > 0.05f; ++i) app.Step();
    return Place().z - from;
  }
  // Returns the cornering acceleration at 100 km/h, in g. The steering stays just below full lock, which would give the
  // tyres more grip.
  float Corner() {
    constexpr int steps = 125, measured = 50;  // `measured`: the last steps, in which the cornering is steady
    car->gasInput = 1;
    Until(100, true);
    float average = 0;
    for (int i = 0; i < steps; ++i) {
      car->steerInput = std::min(float(i) * Time::fixedStep, 0.99f);  // it takes a second to turn the wheels
      car->gasInput = Clamp01(0.4f + 0.3f * (100 - car->speed));
      app.Step();
      if (i >= steps - measured)
        average += car->rigid->AngularVelocity().y * car->speed / 3.6f / 9.81f / float(measured);
    }
    if (car->transform->Up().y < 0.99f) throw std::runtime_error("the car has tipped over");
    return average;
  }
  float Sprint() {  // seconds to 100 km/h, interpolated within the last step
    car->gasInput = 1;
    float seconds = 0, before = 0;
    for (; seconds < 60 && car->speed < 100; seconds += Time::fixedStep) {
      before = car->speed;
      app.Step();
    }
    return seconds - Time::fixedStep * (car->speed - 100) / (car->speed - before);
  }
  float Stop() {  // braking distance from 100 km/h, in metres
    car->gasInput = 1;
    Until(110, true);
    for (int i = 0; i < 50; ++i) {  // until the gear change is over
      car->gasInput = Clamp01(0.4f + 0.3f * (110 - car->speed));
      app.Step();
    }
    car->gasInput = 0;
    car->brakeInput = 0.8f;  // full braking would shift into reverse at the end
    Until(100, false);
    const float from = Place().z, speed = car->speed / 100;  // a little below 1, which the result compensates for
    Until(3, false);
    return (Place().z - from) / (speed * speed);
  }
  // Returns the largest slide within 0.8 seconds of handbraking from 60 km/h. Then it resets handbrake and steering.
  float SlideOnTheHandbrake() {
    car->gasInput = 1;
    Until(60, true);
    car->gasInput = 0.3f;
    car->steerInput = 1;
    app.Run(0.3f);
    car->handbrakeInput = 1;
    float most = 0;
    for (int i = 0; i < 40; ++i) {
      app.Step();
      most = std::max(most, Slide());
    }
    car->handbrakeInput = car->steerInput = 0;
    car->gasInput = 0.4f;
    return most;
  }
};
