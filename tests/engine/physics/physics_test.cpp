#include "engine/physics/Physics.h"

#include <gtest/gtest.h>

#include "engine/assets/Content.h"
#include "engine/assets/MeshData.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/App.h"
#include "tests/engine/physics/PlaceBox.h"

using namespace engine;

namespace {

std::string events;

class Listener : public Component {
 public:
  MEMBERS(Listener, Component)
  bool deactivates = false;
  void OnTriggerEnter(Collider& other) override {
    events += "+" + other.object->name + " ";
    if (deactivates) other.object->SetActive(false);
  }
  void OnTriggerExit(Collider& other) override { events += "-" + other.object->name + " "; }
  void OnCollisionEnter(Collision& c) override {
    events += fmt::format("hit {} at {:.0f} ", c.other->object->name, glm::length(c.relativeVelocity));
  }
};
REGISTER(Listener)

std::string TakeEvents() { return std::exchange(events, ""); }

}  // namespace

TEST(Physics, ABodyUsesCollidersAddedBeforeIt) {
  TestApp app;
  PlaceBox("floor", {0, -0.5f, 0}, {10, 1, 10});
  SceneObject* crate = PlaceBox("crate", {0, 2, 0}, vec3(1))->object;
  crate->Add<RigidBody>();
  app.Run(2);
  EXPECT_NEAR(crate->transform->Position().y, 0.5f, 0.05f);
}

TEST(Physics, TriggersAndHitsAreReportedOncePerCollider) {
  TestApp app;
  Collider* gate = PlaceBox("gate", {0, 0, 5}, {10, 4, 0.2f}, true);
  gate->object->Add<Listener>();
  PlaceBox("wall", {0, 0, 20}, {10, 4, 1});
  SceneObject* car = new SceneObject("car");
  car->SetActive(false);
  RigidBody* body = car->Add<RigidBody>();
  body->useGravity = false;
  car->Add<Listener>();
  PlaceBox("front", {0, 0, 1}, {1, 1, 1}, false, car);
  PlaceBox("back", {0, 0, -1}, {1, 1, 1}, false, car);
  car->SetActive(true);
  body->SetVelocity({0, 0, 10});
  app.Run(1.1f);
  EXPECT_EQ(TakeEvents(), "+front +gate -front -gate +back +gate -back -gate ");
  app.Run(1);
  EXPECT_EQ(TakeEvents(), "hit wall at 10 ");

  car->transform->SetPosition({0, 0, 4});
  app.Step();
  EXPECT_EQ(TakeEvents(), "+front +gate ");
  gate->object->SetActive(false);  // raises the exit events at once, while the gate is still valid
  EXPECT_EQ(TakeEvents(), "-front -gate ");
}

TEST(Physics, ATriggerExitIsReportedOnlyAfterItsEnter) {
  TestApp app;
  PlaceBox("first", vec3(0), vec3(2), true)->object->Add<Listener>()->deactivates = true;
  PlaceBox("second", vec3(0), vec3(2), true)->object->Add<Listener>();
  PlaceBox("crate", vec3(0), vec3(1))->object->Add<RigidBody>();
  app.Step();
  EXPECT_EQ(TakeEvents(), "+crate -crate ");
}

TEST(Physics, QueriesFindCollidersAtTheirCurrentPosition) {
  TestApp app;
  Collider* near = PlaceBox("near", {0, 0, 5}, {2, 2, 2});
  Collider* far = PlaceBox("far", {0, 0, 15}, {2, 2, 2});
  Collider* trigger = PlaceBox("trigger", {0, 0, 10}, {2, 2, 2}, true);
  Hit hits[4];
  EXPECT_EQ(Physics::RayAll({0, 0, 0}, {0, 0, 1}, 100, hits), 2);
  EXPECT_NEAR(hits[0].distance, 4, 0.01f);
  EXPECT_EQ(hits[1].collider, far);
  EXPECT_EQ(Physics::RayAll({0, 0, 0}, {0, 0, 1}, 100, hits, ~0u, true), 3);
  near->transform->SetPosition({0, 0, 30});
  EXPECT_EQ(Physics::Ray({0, 0, 0}, {0, 0, 1}).collider, far);
  EXPECT_FALSE(Physics::Ray({0, 0, 0}, {0, 0, 1}, 13));

  const Hit sweep = Physics::Sphere({0, 1.5f, 0}, 1, {0, 0, 1}, 100);  // grazes the top edge
  EXPECT_EQ(sweep.collider, far);
  EXPECT_GT(sweep.distance, 13);
  EXPECT_EQ(Physics::Sphere({0, 0, 14.5f}, 1, {0, 0, 1}, 100).collider, near);  // starts inside `far`, which is ignored
  Collider* found[4];
  EXPECT_EQ(Physics::OverlapSphere({0, 0, 12}, 2.1f, found), 1);
  EXPECT_EQ(Physics::OverlapSphere({0, 0, 12}, 1.9f, found), 0);
  EXPECT_EQ(Physics::OverlapBox({0, 0, 12}, {1, 1, 1.5f}, {1, 0, 0, 0}, found, ~0u, true), 1);
  EXPECT_EQ(found[0], trigger);
  EXPECT_NEAR(far->ClosestPoint({0, 0, 0}).z, 14, 0.01f);

  SceneObject* large = new SceneObject("large");
  large->SetActive(false);
  large->transform->SetScale(vec3(2));
  BoxCollider* box = large->Add<BoxCollider>();
  box->centre = {20, 0, 0};
  large->SetActive(true);
  EXPECT_NEAR(box->ClosestPoint({0, 0, 0}).x, 39, 0.01f);
}

TEST(Physics, ABodyBrushesTheCornerOfAWallThatContinues) {
  constexpr float pace = 15;  // m/s
  TestApp app;
  BoxCollider* wall = PlaceBox("wall", {1.3f, 0, 10}, {0.5f, 2, 0.6f});  // 3 cm in the body's way
  wall->transform->SetAngles({0, 40, 0});
  wall->continues = true;
  RigidBody* body = PlaceBox("car", vec3(0), {1.9f, 1, 4.5f})->object->Add<RigidBody>();
  body->useGravity = false;
  app.Step();
  body->SetVelocity({0, 0, pace});
  app.Run(1);
  EXPECT_GT(body->Velocity().z, 0.95f * pace);
}

TEST(Physics, ABodyFliesCloselyOverTheEdgeOfAMesh) {
  constexpr float pace = 40, above = 0.03f;  // m/s, metres
  TestApp app;
  const MeshData ground = MeshData::Parse(Content::ReadOrThrow("meshes/city/ground.mesh"));
  const auto slope = std::ranges::find_if(
      ground.parts, [](const MeshPart& p) { return p.material.starts_with("Road_") && p.bounds.Size().y > 1; });
  ASSERT_NE(slope, ground.parts.end());
  SceneObject* road = new SceneObject("road");
  road->SetActive(false);
  road->Add<MeshCollider>()->mesh = "city/ground#" + slope->material;
  road->SetActive(true);
  const auto corner = [&](uint32_t i) { return ground.vertices[ground.indices[slope->first + i]].position; };
  const vec3 edge = (corner(0) + corner(1)) * 0.5f, ahead = glm::normalize(corner(2) - corner(1));
  const quat heading = LookRotation(ahead);
  RigidBody* body = PlaceBox("plank", vec3(0), {0.4f, 1, 5})->object->Add<RigidBody>();
  body->useGravity = false;
  for (float from = 3.4f; from < 3.4f + pace * Time::fixedStep; from += 0.01f) {
    body->transform->SetWorldPose(edge - ahead * from + heading * vec3(0, 0.5f + above, 0), heading);
    body->Halt();
    body->SetVelocity(ahead * pace);
    app.Run(0.08f);
    ASSERT_GT(glm::dot(body->Velocity(), ahead), 0.95f * pace) << "from " << from;
  }
}
