#include "engine/motion/Animator.h"
#include "engine/sound/SoundSource.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/missions/props/Floater.h"
#include "game/driving/missions/track/CheckpointSystem.h"
#include "game/driving/missions/track/WaypointPassed.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "tests/game/driving/gameplay/RaceFixture.h"

// What a car meets on the road, and where it respawns.
namespace {

TEST_F(RaceFixture, AFallenCarRespawnsWhereItWasLastStable) {
  app.Run(2);
  Begin(Mission(10));
  VKX_CarControllerV3& car = *Player();
  auto& checkpoints = *car.Get<CheckpointSystem>();
  const quat heading = car.transform->WorldRotation();
  const vec3 grid = car.transform->WorldPosition();
  const auto put = [&](vec3 position, quat rotation) {
    car.transform->SetWorldPose(position, rotation);
    car.rigid->SetVelocity(vec3(0));
    car.rigid->SetAngularVelocity(vec3(0));
  };
  const auto away = [&](vec3 from) {
    checkpoints.RespawnAtLastCheckpoint();
    app.Run(1.5f);
    return glm::distance(car.transform->WorldPosition(), from);
  };

  const vec3 behind = grid + heading * vec3(0, 0.3f, -12);  // a rival stands ahead
  put(behind, heading);
  app.Run(3);
  put(behind + vec3(0, 60, 0), heading);  // too high to find any ground below
  app.Run(0.5f);
  EXPECT_LT(away(behind), 1.5f) << "the car was stable there for a second";
  EXPECT_GT(car.transform->Up().y, 0.98f);

  put(grid + vec3(0, 1.5f, 0), heading * FromEuler({0, 0, 180}));
  app.Run(0.2f);
  EXPECT_FALSE(checkpoints.IsCarStable());
  EXPECT_LT(away(behind), 1.5f) << "a car on its roof isn't stable";
  EXPECT_TRUE(car.canControl) << "the player can drive on";
}

TEST_F(RaceFixture, TheWrongWaySignAppearsWithinASecond) {
  auto* canvas = CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
  app.Run(2);
  const GuideArrowControl& arrow = *(new SceneObject("Arrow"))->Add<GuideArrowControl>();
  Begin(Mission(10));
  EXPECT_TRUE(arrow.useWrongWayEffect);
  Transform& car = *Player()->transform;
  const auto wrongWayShown = [&](float yaw) {
    car.SetWorldPose(car.WorldPosition(), car.WorldRotation() * FromEuler({0, yaw, 0}));
    app.Run(1);
    return canvas->DrivingHUD()->wrongWaySign->Active();
  };
  EXPECT_FALSE(wrongWayShown(0));
  for (const char* time : {"first", "again"}) {
    EXPECT_TRUE(wrongWayShown(180)) << time;
    EXPECT_EQ(Sound::CountPlaying("wrong_way"), 1) << time;
    EXPECT_FALSE(wrongWayShown(180)) << time;
  }
}

TEST_F(RaceFixture, WaypointMarkersReactOnlyToThePlayer) {
  app.Run(2);
  Begin(Mission(10));
  SceneObject* marker = new SceneObject("Marker");
  auto* trigger = marker->Add<SphereCollider>();
  trigger->isTrigger = true;
  auto* passed = marker->Add<WaypointPassed>();
  passed->waypointAnim = passed->waypointAnimMaterial = marker->Add<Animator>();
  app.Step();
  const auto touch = [&](VKX_CarControllerV3* car) {
    for (Collider* part : car->object->AllInChildren<Collider>()) passed->OnTriggerEnter(*part);
    return !trigger->Enabled();
  };
  Player()->speed = 125;
  EXPECT_FALSE(touch(Rival(0)));
  EXPECT_TRUE(touch(Player()));
  EXPECT_FLOAT_EQ(passed->waypointAnim->speed, 0.5f) << "the clip plays at normal speed at 250 km/h";
  passed->resetWaypoint();
  EXPECT_TRUE(trigger->Enabled());
}

TEST(Floaters, SwingAroundTheirPosition) {
  TestApp app;
  SceneObject* coin = new SceneObject;
  coin->transform->SetPosition({1, 2, 3});
  auto* floater = coin->Add<Floater>();
  floater->useRandomOffset = false;
  floater->timeScaleDivide = 1;  // one cycle takes two seconds
  floater->useX = true;
  float lowest = 100, highest = -100;
  for (int i = 0; i < 130; ++i) {
    app.Step();
    const vec3 away = coin->transform->Position() - vec3(1, 2, 3);
    lowest = std::min(lowest, away.y);
    highest = std::max(highest, away.y);
    EXPECT_NEAR(away.x, away.y, 1e-5f);
    EXPECT_EQ(away.z, 0);
  }
  EXPECT_NEAR(lowest, -5, 0.1f);
  EXPECT_NEAR(highest, 5, 0.1f);
}

}  // namespace
