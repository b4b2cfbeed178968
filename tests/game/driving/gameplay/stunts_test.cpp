// Missions that are not races: each is won and lost by driving.
#include "engine/draw/View.h"
#include "game/driving/missions/DistanceJumpMode.h"
#include "game/driving/missions/FloorJumpMode.h"
#include "game/driving/missions/ObstacleMode.h"
#include "game/driving/missions/SpeedCameraMode.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/props/ThisGoesFlyingWhenHit.h"
#include "game/driving/missions/track/Gate.h"
#include "game/driving/missions/track/SpeedCamera.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/hud/FadeOutText.h"
#include "game/driving/screens/hud/FastEffect.h"
#include "tests/game/driving/gameplay/RaceFixture.h"

namespace {

using Condition = ConditionType;

struct Stunts : RaceFixture {
  CanvasManager* canvas = nullptr;

  void SetUp() override {
    RaceFixture::SetUp();
    canvas = CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
    GameplayManager::Instance();
    app.Run(1);  // the game starts in the garage, with its own light and car
  }
  void BeginStunt(MissionType type, int trackId, std::initializer_list<std::pair<Condition, float>> more = {},
                  const char* light = "") {
    auto mission = Mission(trackId, more);
    mission->light = light;
    mission->mType = type;
    mission->npcCarIds.clear();
    game = GameplayManager::Instance();
    app.Step();
    StartMission(mission);
    ASSERT_EQ(game->gameState, GameState::IN_PLAYING);
    completed = failed = 0;
    EXPECT_EQ(MapController::Instance()->mapDisplay->Active(), IsOneOf(type, {MissionType::Race, MissionType::Speed}));
    smiled = flashed = showsSpeed = lifted = false;
  }
  // Drives straight on at `speed` (km/h) between two points, in metres after the start, then at full throttle until the
  // mission is over.
  void Race(RacingTrack* on, float speed, float from, float until) {
    const quat heading = on->startingPoint->WorldRotation();
    const vec3 ahead = heading * vec3(0, 0, 1);
    while (Player()->IsLaunching()) {
      Player()->gasInput = 1;
      Player()->rigid->SetVelocity(vec3(0));
      app.Step();
    }
    Player()->transform->SetWorldPose(on->startingPoint->WorldPosition() + ahead * from + vec3(0, 0.45f, 0), heading);
    app.Step();
    Player()->rigid->SetVelocity(ahead * (speed / 3.6f));
    for (int i = 0; i < 60 * 25 && !completed && !failed; ++i) {
      const float along = glm::dot(Player()->transform->WorldPosition() - on->startingPoint->WorldPosition(), ahead);
      if (along < until) Player()->rigid->SetVelocity(ahead * (speed / 3.6f));
      Player()->gasInput = !Player()->isCarAirborne();
      app.Step();
      const VKX_Camera* view = Find<VKX_Camera>();
      if (view && Player()->isCarAirborne()) lifted |= view->TPSHeight > 2.5f;
      for (const SpeedCamera* camera : FindAll<SpeedCamera>()) {
        smiled = camera->smile->Active();
        flashed |= camera->shutter->Playing() && FindByName("CameraFlash");
        const auto& segments = camera->digits.back()->Children();
        showsSpeed |= std::ranges::any_of(segments, [](const SceneObject* segment) { return segment->ActiveSelf(); });
      }
    }
  }
  static constexpr float ramp = 258;  // metres from the start to just before the ramp
  bool smiled = false;                // the speed camera, at the end
  bool flashed = false;               // the speed camera, at any time
  bool showsSpeed = false;            // the speed camera, at any time
  bool lifted = false;                // the view, during a jump
};

TEST_F(Stunts, SpeedCamerasRequireTheirSpeed) {
  Begin(Mission(11));  // a race with two laps, which must not count afterwards
  game->ChangeState(GameState::GAME_END);
  app.Run(0.5f);
  for (const auto& [speed, wins] : {std::pair(140.f, false), {166.f, true}}) {  // 95 mph are 152.9 km/h
    const int before = player->Coin();
    BeginStunt(MissionType::Speed, 0, {{Condition::Speed, 95}});
    const SpeedCamera* camera = Find<SpeedCamera>();
    ASSERT_TRUE(camera);
    EXPECT_FALSE(camera->smile->Active());
    EXPECT_NE(canvas->DrivingHUD()->objectiveText->Words().find("95"), std::string::npos);
    EXPECT_EQ(game->CurrentMode()->Judge(GameEndReason::Success).reason, GameEndReason::LowSpeed)
        << "a car that isn't moving is too slow";
    Race(game->speedCameraMode->currentTrack.Get(), speed, 380, 421);
    EXPECT_EQ(smiled, wins) << "the camera smiles only at fast cars";
    EXPECT_EQ(camera->frown->ActiveSelf(), !wins);
    EXPECT_TRUE(flashed);
    app.Run(0.2f);
    EXPECT_TRUE(camera->shutter->Playing()) << "the sound must not be cut off";
    app.Run(1);
    EXPECT_FALSE(FindByName("CameraFlash")) << "the flash is over";
    EXPECT_TRUE(showsSpeed) << speed;
    EXPECT_EQ(completed, wins) << speed;
    EXPECT_EQ(failed, !wins) << speed;
    EXPECT_EQ(player->Coin() - before, wins ? 1000 : 0);
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }

  BeginStunt(MissionType::Speed, 0, {{Condition::Speed, 95}});
  const SpeedCamera* camera = Find<SpeedCamera>();
  const Transform& start = *game->CurrentTrack()->startingPoint;
  Player()->transform->SetWorldPosition(start.WorldPosition() + start.Forward() * 380.f + vec3(0, 0.45f, 0));
  for (int i = 0; i < 60 * 5 && !completed && !failed; ++i) {
    Player()->rigid->SetVelocity(start.Forward() * (camera->shutter->Playing() ? 43.f : 42.f));  // 95 mph are 42.5 m/s
    app.Step();
  }
  EXPECT_TRUE(completed);
  EXPECT_TRUE(camera->smile->Active()) << "the car became fast enough just after the picture, before it was judged";
}

TEST_F(Stunts, MissionsCanTakePlaceAtNight) {
  BeginStunt(MissionType::Speed, 0, {{Condition::Speed, 95}}, "night");
  EXPECT_EQ(View::environment.name, "night");
}

TEST_F(Stunts, ObstacleGatesAreCounted) {
  for (const char* when : {"first", "again"}) {
    SCOPED_TRACE(when);
    BeginStunt(MissionType::Obstacle, 1);
    const auto& gates = game->CurrentTrack()->wayPointsContainer->waypoints;
    for (size_t passed = 0;; ++passed) {
      app.Run(0.1f);
      EXPECT_TRUE(canvas->DrivingHUD()->waypointTracking->Active());
      EXPECT_EQ(canvas->DrivingHUD()->waypointCheckpointsText->Words(), fmt::format("{} / {}", passed, gates.size()));
      if (passed == 3) break;
      for (float ahead = -5; ahead <= 5; ahead += 0.5f) {
        const Transform& gate = *gates[passed]->transform;
        Player()->transform->SetWorldPose(gate.ToWorld({0, 0, ahead}), gate.WorldRotation());
        app.Step();
      }
    }
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

// Each speed reaches the gate that is meant for it. A car that jumps too short falls, and none jumps too far. What an
// earlier jump reached, such as the first one here, doesn't count for a later one.
TEST_F(Stunts, JumpDistanceDependsOnSpeed) {
  VKX_Camera& view = *(new SceneObject("Rig"))->Add<VKX_Camera>();
  view.object->Add<FastEffect>();
  for (const int jump : {11, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9}) {
    const int gate = std::min(jump, 9);
    BeginStunt(MissionType::DistanceJump, 0, {{Condition::Distance, 3}});
    RacingTrack* bridge = game->distanceJumpMode->currentTrack.Get();
    Race(bridge, jump ? 92.f + 12 * float(jump) : 74, 245, ramp);
    EXPECT_EQ(bridge->ClosestUnactivatedGate(), gate ? gate : -1);
    EXPECT_EQ(completed, gate >= 3) << gate;
    EXPECT_EQ(failed, gate < 3) << gate;
    EXPECT_TRUE(lifted) << "the camera rises to show the landing";
    game->ChangeState(GameState::GAME_END);
    app.Step();
    EXPECT_LT(view.TPSHeight, 2.2f) << "the camera is back at its normal height";
    EXPECT_EQ(view.TPSPitchAngle, 12) << "the camera is back at its normal tilt";
  }
}

// The same for the floors of a building.
TEST_F(Stunts, ReachedFloorDependsOnSpeed) {
  for (const int jump : {11, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9}) {
    const int floor = std::min(jump, 9);
    BeginStunt(MissionType::FloorJump, 0, {{Condition::Floor, 3}});
    RacingTrack* tower = game->floorJumpMode->currentTrack.Get();
    ASSERT_TRUE(tower);
    Race(tower, jump ? 90.f + 12 * float(jump) : 88, 245, ramp);
    EXPECT_EQ(tower->FurthestActivatedGate(), floor ? floor : -1);
    EXPECT_EQ(completed, floor >= 3) << floor;
    EXPECT_EQ(failed, floor < 3) << floor << ": cars that are too slow fall";
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

// The odd frame length keeps frames from ending together with the seconds of the countdown.
TEST_F(Stunts, ARewindUndoesAJumpAndKeepsTheSpeed) {
  for (const MissionType type : {MissionType::DistanceJump, MissionType::FloorJump}) {
    BeginStunt(type, 0, {{Condition::Distance, 3}, {Condition::Floor, 3}});
    constexpr float pace = 40;  // m/s
    Player()->rigid->SetVelocity(Player()->transform->Forward() * pace);
    CarManager::Instance()->TrackCarPosition();
    Gate& gate = *game->CurrentTrack()->floorGates.front();
    gate.Activated = true;
    app.Step();
    game->RewindGame();
    app.Run(3.2f, 0.021f);
    EXPECT_EQ(game->gameState, GameState::IN_PLAYING);
    EXPECT_EQ(game->CurrentTrack()->FurthestActivatedGate(), -1) << NameOf(type);
    EXPECT_GT(glm::length(Player()->rigid->Velocity()), 0.95f * pace);
    EXPECT_FALSE(Player()->IsLaunching()) << "the car must not get the push of a race start";
    gate.Activated = true;
    app.Step();
    EXPECT_EQ(canvas->countDownText->textElement->Words(), MissionData::ConvertDistanceToTier(gate.Value));
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

// A player who stops after landing is judged as if they had driven on to the finish line.
TEST_F(Stunts, AFinishedJumpCountsWhenTimeRunsOut) {
  const struct {
    MissionType type;
    Condition asked;
    int landed;
    bool wins;
    GameEndReason atLine;
  } cases[] = {{MissionType::DistanceJump, Condition::Distance, 4, true, GameEndReason::Success},
               {MissionType::DistanceJump, Condition::Distance, 2, false, GameEndReason::DistanceFail},
               {MissionType::DistanceJump, Condition::Distance, 0, false, GameEndReason::DistanceFail},
               {MissionType::FloorJump, Condition::Floor, 3, true, GameEndReason::Success},
               {MissionType::FloorJump, Condition::Floor, 2, false, GameEndReason::FloorFail},
               {MissionType::Speed, Condition::Speed, 0, false, GameEndReason::Success}};
  for (const auto& c : cases) {
    SCOPED_TRACE(fmt::format("{} {}", NameOf(c.type), c.landed));
    BeginStunt(c.type, 0, {{c.asked, 3}});
    const RacingTrack& course = *game->CurrentTrack();
    for (const auto& gate : course.floorGates) gate->Activated = gate->Value == c.landed;
    Player()->rigid->SetVelocity(Player()->transform->Forward() * 30.f);  // fast enough for any camera
    app.Step();
    const MissionEnd end = game->CurrentMode()->Judge(GameEndReason::Success);
    EXPECT_EQ(end.reason, c.atLine);
    EXPECT_EQ(end.distance + end.floor, c.landed) << "the result has to show the gate that was announced";
    game->gameTime = 0.01f;
    app.Run(0.1f);
    EXPECT_TRUE(course.object->Active()) << "the car would fall through the bridge";
    EXPECT_EQ(completed, c.wins);
    EXPECT_EQ(failed, !c.wins);
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

TEST_F(Stunts, HitObstaclesFlyAheadAndReturn) {
  BeginStunt(MissionType::Obstacle, 1);
  const std::vector<ThisGoesFlyingWhenHit*> things = FindAll<ThisGoesFlyingWhenHit>();
  ASSERT_GT(things.size(), 100u);
  std::vector<vec3> positions;
  for (const auto* thing : things) positions.push_back(thing->transform->WorldPosition());
  const auto moved = [&] {
    size_t count = 0;
    for (size_t i = 0; i < things.size(); ++i)
      count += glm::distance(things[i]->transform->WorldPosition(), positions[i]) > 0.01f;
    return count;
  };
  app.Run(1);
  EXPECT_EQ(moved(), 0u);
  RacingTrack* course = game->obstacleMode->currentTrack.Get();
  const vec3 ahead = course->startingPoint->Forward();
  const auto standAt = [&](float metres) {
    Player()->transform->SetWorldPose(course->startingPoint->WorldPosition() + ahead * metres + vec3(0, 0.45f, 0),
                                      course->startingPoint->WorldRotation());
    app.Step();
  };
  standAt(35);
  for (int i = 0; i < 60 && moved() == 0; ++i) {
    Player()->rigid->SetVelocity(ahead * 25.f);
    app.Step();
  }
  EXPECT_GE(moved(), 1u);
  EXPECT_TRUE(std::ranges::any_of(things, [](const auto* thing) { return thing->hitSound->Playing(); }));
  standAt(0);
  Player()->rigid->SetVelocity(vec3(0));
  app.Run(0.5f);
  for (size_t i = 0; i < things.size(); ++i) {
    const vec3 way = things[i]->transform->WorldPosition() - positions[i];
    if (glm::length(way) > 0.01f) EXPECT_GT(glm::dot(way, ahead), 12) << "obstacles have to fly ahead of the car";
  }
  app.Run(6);
  EXPECT_EQ(moved(), 0u) << "all obstacles are back in place";
  for (const auto* thing : things) EXPECT_GT(thing->transform->Scale().x, 0) << "all obstacles are visible again";
}

}  // namespace
