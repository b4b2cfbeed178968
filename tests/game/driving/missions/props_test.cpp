#include "engine/assets/Content.h"
#include "engine/sound/SoundSource.h"
#include "game/driving/missions/props/Ball.h"
#include "game/driving/missions/props/Goal.h"
#include "services/rooms/NetView.h"
#include "tests/game/driving/gameplay/RaceFixture.h"

namespace {

RigidBody* LooseBox(vec3 at, vec3 size, quat turn = {1, 0, 0, 0}) {
  SceneObject* thing = new SceneObject("Loose");
  thing->SetActive(false);
  thing->transform->SetWorldPose(at, turn);
  RigidBody* body = thing->Add<RigidBody>();
  body->mass = 20;
  thing->Add<BoxCollider>()->size = size;
  thing->SetActive(true);
  return body;
}

TEST_F(RaceFixture, LooseObjectsDoNotSinkIntoTheRoad) {
  app.Run(2);
  Begin(Mission(10));
  const vec3 road = FindByTag("startPoint")->transform->WorldPosition();
  const float surface = ParseJson(Content::ReadOrThrow("city/streets.json"), "streets.json").at("ground");
  constexpr int ofEach = 40;
  std::vector<std::pair<RigidBody*, float>> things;
  for (const vec3 size : {vec3(2, 0.9f, 0.4f), vec3(0.4f, 0.7f, 0.4f), vec3(1)})
    for (int i = 0; i < ofEach; ++i) {
      const vec3 at(Random::Range(-3.f, 3.f), Random::Range(1.5f, 8.f), Random::Range(-20.f, 20.f));
      RigidBody* body = LooseBox(road + at, size, FromEuler({Random::Range(0.f, 360.f), Random::Range(0.f, 360.f), 0}));
      body->SetVelocity({Random::Range(-6.f, 6.f), Random::Range(-12.f, 2.f), Random::Range(-6.f, 6.f)});
      things.emplace_back(body, std::min({size.x, size.y, size.z}) / 2);
    }
  app.Run(45);
  int sunk = 0, moving = 0;
  for (const auto& [body, half] : things) {
    const float above = body->transform->WorldPosition().y - surface;
    sunk += above < half - 0.06f;
    moving += glm::length(body->Velocity()) > 0.1f;
  }
  EXPECT_EQ(sunk, 0);
  EXPECT_EQ(moving, 0);
}

struct BallGame : RaceFixture {
  Ball* ball = nullptr;
  Goal* goal = nullptr;
  vec3 before, towards;  // where the ball lies at first, and the direction of the goal

  void SetUp() override {
    RaceFixture::SetUp();
    app.Run(2);
    game = GameplayManager::Instance();
    StartMission(FreeRide());
    ball = Find<Ball>();
    goal = Find<Goal>();
    ASSERT_TRUE(ball && goal);
    app.Run(2);
    before = ball->transform->WorldPosition();
    towards = glm::normalize((goal->transform->WorldPosition() - before) * vec3(1, 0, 1));
  }
  void PutBallIntoGoal() { ball->transform->SetWorldPosition(goal->transform->WorldPosition() + vec3(0, 1.2f, 0)); }
};

// A shot into the goal brings fireworks and a moment of slow motion. Then everything is as before.
TEST_F(BallGame, TheBallCanBeShotIntoTheGoal) {
  EXPECT_LT(glm::length(ball->rb->Velocity()), 0.2f) << "the ball lies still at first";
  Player()->transform->SetWorldPose(before - towards * 6.f + vec3(0, -0.5f, 0), LookRotation(towards));
  app.Step();
  float slowest = 1;
  float highest = 0;
  bool fireworks = false;
  int bells = 0;
  for (int i = 0; i < 60 * 12; ++i) {
    if (i < 40) Player()->rigid->SetVelocity(towards * 16.f);
    app.Step();
    slowest = std::min(slowest, Time::scale);
    highest = std::max(highest, ball->transform->WorldPosition().y - before.y);
    fireworks |= goal->goalFireworksCenter->Active();
    bells = std::max(bells, Sound::CountPlaying("reward"));
  }
  EXPECT_TRUE(fireworks);
  EXPECT_EQ(bells, 1) << "the three fireworks have one sound";
  EXPECT_GT(highest, 2) << "the ball has to fly up";
  EXPECT_FLOAT_EQ(slowest, goal->minTimeScale);
  EXPECT_FLOAT_EQ(Time::scale, 1);

  game->ChangeState(GameState::GAME_END);
  app.Run(0.5f);
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::LevelLoaded);
  game->ChangeState(GameState::GAME_BEGIN);
  app.Run(2);
  ASSERT_EQ(FindAll<Ball>().size(), 1u);
  ball = Find<Ball>();
  EXPECT_LT(glm::distance(ball->transform->WorldPosition(), before), 1) << "the ball is back for the next drive";
}

TEST_F(BallGame, OnlyAPlayerNearTheGoalSeesSlowMotion) {
  Player()->transform->SetWorldPose(FindAllByTag("startPoint").back()->transform->WorldPosition(), quat(1, 0, 0, 0));
  PutBallIntoGoal();
  app.Run(0.2f);
  EXPECT_TRUE(goal->goalFireworksCenter->Active());
  app.Run(1);
  EXPECT_EQ(Time::scale, 1) << "somebody else has scored, in another part of an online city";

  Player()->transform->SetWorldPosition(before - towards * 6.f);
  ball->transform->SetWorldPosition(before);
  app.Run(0.1f);
  PutBallIntoGoal();
  app.Run(1);
  EXPECT_EQ(Time::scale, goal->minTimeScale);
  constexpr int liveTrack = 75;
  Player()->liveRaceTrackId = liveTrack;
  game->racingMode->object->SetActive(true);
  game->racingMode->SetTrackLevel(liveTrack);
  app.Step();
  EXPECT_EQ(Time::scale, 1) << "the opponent in a live race would start earlier";
}

TEST_F(BallGame, ImpossibleMessagesAreIgnored) {
  ball->object->Add<services::rooms::NetView>();  // now it follows the ball of another player
  const Json position = ToJson(before), still = ToJson(vec3(0)), upright = ToJson(vec4(0, 0, 0, 1));
  for (const Json& sent : {Json::array({position, {0, 0, 0, 1e39}, still}),
                           Json::array({position, upright, {1e39, 0, 0}}), Json::array({position, upright, still})}) {
    ball->ReadStream(sent, 0);
    app.Run(0.1f);
  }
  EXPECT_LT(glm::distance(ball->transform->WorldPosition(), before), 1) << "one impossible message must not be enough";
  EXPECT_NEAR(glm::length(ball->transform->WorldRotation()), 1, 0.01f);
}

}  // namespace
