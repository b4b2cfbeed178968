#include <gtest/gtest.h>

#include "engine/physics/WheelCollider.h"
#include "engine/scene/App.h"
#include "tests/engine/physics/PlaceBox.h"

using namespace engine;

namespace {

// A simple rear-wheel-drive car of 1500 kg.
struct Car {
  RigidBody* body;
  WheelCollider* wheels[4];  // front left, front right, rear left, rear right

  explicit Car(vec3 at = {0, 0.4f, 0}, quat turn = {1, 0, 0, 0}) {
    SceneObject* object = new SceneObject("car");
    object->SetActive(false);
    object->transform->SetPosition(at);
    object->transform->SetRotation(turn);
    body = object->Add<RigidBody>();
    body->mass = 1500;
    body->damping = 0.015f;
    body->angularDamping = 0.1f;
    body->inertiaSize = {1.8f, 1.2f, 4.4f};
    body->maxAngularVelocity = 6;
    const auto box = [&](vec3 centre, vec3 size) {
      BoxCollider* c = (new SceneObject("box", object))->Add<BoxCollider>();
      c->centre = centre;
      c->size = size;
    };
    box({0, 0.05f, 0}, {1.7f, 0.5f, 4.2f});
    box({0, 0.5f, -0.2f}, {1.4f, 0.5f, 2.2f});
    for (int i = 0; i < 4; ++i) {
      SceneObject* o = new SceneObject("wheel", object);
      o->transform->SetPosition({i % 2 ? 0.8f : -0.8f, 0.035f, i < 2 ? 1.3f : -1.3f});
      wheels[i] = o->Add<WheelCollider>();
      wheels[i]->sideways.stiffness = i < 2 ? 1 : 1.15f;
    }
    object->SetActive(true);
    WheelCollider::SetAntiRoll(*wheels[0], *wheels[1], 10000);
    WheelCollider::SetAntiRoll(*wheels[2], *wheels[3], 10000);
  }
  // In km/h.
  float Speed() const { return glm::dot(body->Velocity(), body->transform->Forward()) * 3.6f; }
  void Drive(float torque, float brake, float steer = 0) {
    for (int i = 0; i < 4; ++i) {
      wheels[i]->motorTorque = i < 2 ? 0 : torque / 2;
      wheels[i]->brakeTorque = brake * (i < 2 ? 1 : 0.5f);
      wheels[i]->steerAngle = i < 2 ? steer : 0;
    }
  }
};

SceneObject* Plane(quat turn = {1, 0, 0, 0}) {
  SceneObject* ground = new SceneObject("ground");
  ground->transform->SetRotation(turn);
  BoxCollider* box = ground->Add<BoxCollider>();
  box->SetEnabled(false);
  box->centre = {0, -0.5f, 0};
  box->size = {90, 1, 90};
  box->SetEnabled(true);
  return ground;
}

// Collisions with a box are only exact up to a length of about 100 m, so a long road is a row of boxes.
void Road() {
  for (int i = -1; i < 14; ++i) Plane()->transform->SetPosition({0, 0, float(i) * 90});
}

}  // namespace

TEST(Wheels, StandStillOnASlope) {
  for (const vec3 angles : {vec3(0), vec3(5.7f, 0, 0), vec3(0, 0, 5.7f), vec3(4, 0, 4)}) {
    TestApp app;
    const quat slope = FromEuler(angles);
    Plane(slope);
    Car car(slope * vec3(0, 0.45f, 0), slope);
    car.Drive(0, 3000);
    app.Run(3);
    const vec3 start = car.body->transform->WorldPosition();
    app.Run(5);
    EXPECT_LT(glm::distance(start, car.body->transform->WorldPosition()), 0.001f) << angles.x << " " << angles.z;
    EXPECT_TRUE(car.body->Sleeping());
  }
}

TEST(Wheels, AccelerateAndBrakeLikeACar) {
  TestApp app;
  Road();
  Car car;
  app.Run(1);
  car.Drive(4500, 0);
  float seconds = 0;
  for (; car.Speed() < 100 && seconds < 20; seconds += Time::fixedStep) app.Step();
  EXPECT_GT(seconds, 3);
  EXPECT_LT(seconds, 8);
  car.Drive(0, 3300);
  const float from = car.body->transform->WorldPosition().z;
  for (seconds = 0; car.Speed() > 0.5f && seconds < 20; seconds += Time::fixedStep) app.Step();
  EXPECT_NEAR(car.body->transform->WorldPosition().z - from, 22, 6);
  app.Run(2);
  EXPECT_LT(std::abs(car.Speed()), 0.01f);
}

TEST(Wheels, CornerAtTwoGWithoutRollingOver) {
  TestApp app;
  Plane();
  Car car({-20, 0.4f, -30});
  app.Run(1);
  car.body->SetVelocity({0, 0, 60 / 3.6f});
  car.Drive(0, 0, 12);
  app.Run(0.6f);
  const float turning = car.body->AngularVelocity().y, g = turning * car.Speed() / 3.6f / 9.81f;
  EXPECT_GT(turning, 0);  // steering right turns right
  EXPECT_GT(g, 1.2f);
  EXPECT_LT(g, 2.8f);
  EXPECT_GT(car.body->transform->Up().y, 0.98f);
}

TEST(Wheels, LandWithoutBouncingAfterADrop) {
  TestApp app;
  Plane();
  Car car({0, 2.4f, 0}, FromEuler({10, 0, 15}));
  float highest = 0;
  app.Run(1);
  for (int i = 0; i < 100; ++i) {
    app.Step();
    highest = std::max(highest, car.body->transform->WorldPosition().y);
  }
  EXPECT_LT(highest, 0.55f);
  EXPECT_GT(car.body->transform->Up().y, 0.999f);
}

TEST(Wheels, TheSameInputsGiveTheSameDrive) {
  const auto drive = [] {
    TestApp app;
    Plane();
    Car car;
    for (int i = 0; i < 400; ++i) {
      car.Drive(float(i % 70) * 60, i % 90 > 70 ? 2000 : 0, float(i % 50) - 25);
      app.Step();
    }
    return car.body->transform->WorldPosition();
  };
  const vec3 first = drive();
  EXPECT_EQ(first, drive());
  EXPECT_GT(glm::length(first), 3);
}

TEST(Wheels, StopAtObstaclesAtAnySpeed) {
  for (const vec3 size : {vec3(0.24f, 4, 0.24f), vec3(20, 1.2f, 0.4f)})  // a pole, a low wall
    for (const float speed : {20.f, 40.f, 65.f}) {
      TestApp app;
      Road();
      PlaceBox("Thing", {0, size.y / 2, 30}, size);
      Car car;
      car.body->SetVelocity({0, 0, speed});
      float farthest = 0;
      for (float seconds = 0; seconds < 3; seconds += Time::fixedStep) {
        app.Step();
        farthest = std::max(farthest, car.body->transform->WorldPosition().z);
      }
      EXPECT_GT(farthest, 25) << "never reached the obstacle at " << speed << " m/s";
      const vec3 at = car.body->transform->WorldPosition();
      EXPECT_LT(at.z, 30) << speed << " m/s";
      EXPECT_NEAR(at.y, 0.4f, 0.2f) << speed << " m/s";
    }
}
