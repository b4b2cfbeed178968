#include "engine/draw/View.h"
#include "engine/interface/Canvas.h"
#include "engine/motion/Animator.h"
#include "engine/platform/Input.h"
#include "engine/sound/EngineSound.h"
#include "game/driving/missions/rivals/AITelemetry.h"
#include "game/driving/screens/hud/controls/VKX_MobileButtons.h"
#include "game/driving/screens/hud/controls/VKX_UIController.h"
#include "game/driving/screens/hud/controls/VKX_UIJoystick.h"
#include "game/driving/screens/hud/controls/VKX_UISteeringWheelController.h"
#include "tests/StepUntil.h"
#include "tests/game/driving/gameplay/RaceFixture.h"

namespace {

using Condition = ConditionType;

TEST_F(RaceFixture, ARaceEndsOnceAndPaysByPlace) {
  const auto three = {std::pair(Condition::PositionRewardsEnabled, 1.f)};  // the first three are paid
  const struct {
    const char* name;
    bool placesPay;
    int rivalsBefore;
    bool skipped;
    GameState state;
    int coins;
  } cases[] = {
      {"first", true, 0, false, GameState::MISSION_SUCCESS, 1000},
      {"second", true, 1, false, GameState::MISSION_SUCCESS, 750},
      {"third", true, 2, false, GameState::MISSION_SUCCESS, 500},
      {"last", true, 3, false, GameState::MISSION_FAIL, 0},
      {"only the winner is paid", false, 1, false, GameState::MISSION_FAIL, 0},
      {"a street skipped", true, 0, true, GameState::MISSION_FAIL, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    completed = failed = 0;
    const int before = player->Coin();
    Begin(c.placesPay ? Mission(10, three) : Mission(10));
    ASSERT_EQ(game->gameState, GameState::IN_PLAYING);
    for (int i = 0; i < c.rivalsBefore; ++i) Cross(Rival(size_t(i)));
    if (!c.skipped) PassWaypoints();
    if (!GoalLine::raceFinishProcessing) Cross(Player());
    Cross(Player());  // crossing it again changes nothing
    app.Run(1);
    EXPECT_EQ(game->gameState, c.state);
    EXPECT_EQ(player->Coin() - before, c.coins);
    EXPECT_EQ(completed, c.coins > 0);
    EXPECT_EQ(failed, c.coins == 0);
    EXPECT_FALSE(GoalLine::raceFinishProcessing);
    EXPECT_FALSE(AITelemetry::Instance()->isRaceActive);
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

// In drag races, rivals count no waypoints.
TEST_F(RaceFixture, TheWinnerOfADragRaceSeesTheirLead) {
  app.Run(2);  // the game starts in the garage
  Begin(Mission(6));
  app.Run(12);
  PassWaypoints();
  EXPECT_GT(game->Judge(GameEndReason::Success).gap, 0);
}

TEST_F(RaceFixture, SomeCoursesAreDrivenAtNight) {
  app.Run(1);  // the game starts in the garage, which has its own light
  const std::string before = View::environment.name;
  for (const auto& [course, light] : {std::pair(13, "night"), {10, "day"}}) {
    Begin(Mission(course));
    EXPECT_EQ(View::environment.name, light) << course;
    game->ChangeState(GameState::GAME_END);
    app.Run(0.5f);
    EXPECT_EQ(View::environment.name, before) << "after course " << course;
  }
}

// Without diamonds the nitro button does nothing, but it works again as soon as the player has some.
TEST_F(RaceFixture, NitroOnlyWorksIfPaidFor) {
  const auto* controls = Canvas::Show(Template::Load("ui/race_controls"))->GetInChildren<VKX_MobileButtons>();
  const auto burns = [&] {
    for (const bool down : {true, false}) {
      Input::SetKey("F", down);
      app.Run(0.1f);
    }
    const bool lit = Player()->boostInput > 1;
    app.Run(15);  // the nitro tank refills
    return lit;
  };
  app.Run(1);  // the game starts in the garage
  player->SetDiamond(player->NosCost(0));
  player->PurchaseNos(0);
  Begin(Mission(10, {{Condition::AllowNOS, 1}}));
  app.Run(1);
  EXPECT_TRUE(burns());
  EXPECT_FALSE(burns());
  player->SetDiamond(100);
  EXPECT_TRUE(burns());
  player->PurchaseNos(0);
  for (const bool allowed : {true, false}) {
    game->ChangeState(GameState::GAME_END);
    app.Run(0.5f);
    Begin(Mission(10, {{Condition::AllowNOS, float(allowed)}}));
    app.Run(0.5f);
    EXPECT_EQ(controls->NOSButton->object->Active(), allowed);
  }
}

struct TouchControls : RaceFixture {
  VKX_MobileButtons* controls = nullptr;

  void SetUp() override {
    RaceFixture::SetUp();
    controls = Canvas::Show(Template::Load("ui/race_controls"))->GetInChildren<VKX_MobileButtons>();
    app.Run(1);  // the game starts in the garage
    Begin(Mission(10));
    app.Run(1);
  }
  void Touch(const Component* part, vec2 aside, bool held) {  // `aside`: pixels from its middle
    vec3 corners[4];
    Rect::Of(part->object)->Corners(corners);
    const vec2 middle = controls->object->GetInParents<Canvas>()->ToPixels(vec2(corners[0] + corners[2]) * 0.5f);
    Input::SetPointer(0, middle + aside, held);
    app.Run(held ? 0.4f : 1);
  }
};

// On a phone, with each way to steer that the player can choose.
TEST_F(TouchControls, DriveTheCar) {
  const VKX_CarControllerV3& car = *Player();
  using enum MobileController;
  const struct {
    const char* what;
    MobileController scheme;
    const Component* part;
    vec2 from, to;  // pixels from the middle of the control
    const float* input;
    float least;  // value that it has to reach; negative = to the left
  } cases[] = {{"gas", TouchScreen, controls->gasButton.Get(), {}, {}, &car.gasInput, 0.9f},
               {"brake", TouchScreen, controls->brakeButton.Get(), {}, {}, &car.brakeInput, 0.9f},
               {"drift", TouchScreen, controls->handbrakeButton.Get(), {}, {}, &car.handbrakeInput, 0.9f},
               {"right", TouchScreen, controls->rightButton.Get(), {}, {}, &car.steerInput, 0.9f},
               {"left", TouchScreen, controls->leftButton.Get(), {}, {}, &car.steerInput, -0.9f},
               {"wheel", SteeringWheel, controls->steeringWheel.Get(), {0, 50}, {50, 0}, &car.steerInput, 0.3f},
               {"stick", Joystick, controls->joystick.Get(), {}, {-40, 0}, &car.steerInput, -0.3f}};
  for (const auto& c : cases) {
    VKX_Settings::Instance().mobileController = c.scheme;
    app.Run(0.1f);
    const vec2 position = Rect::Of(c.part->object)->Middle();
    Touch(c.part, c.from, true);
    Touch(c.part, c.to, true);
    EXPECT_LT(glm::distance(Rect::Of(c.part->object)->Middle(), position), 1) << c.what << " has moved away";
    EXPECT_GT(*c.input / c.least, 1) << c.what << " " << *c.input;
    const Animator* pedal = c.part->Get<Animator>();
    if (pedal) EXPECT_EQ(pedal->State(), "Down") << c.what;
    Touch(c.part, c.to, false);
    EXPECT_EQ(*c.input, 0) << c.what;
    if (pedal) EXPECT_EQ(pedal->State(), "Up") << c.what;
  }
  VKX_Settings::Instance().mobileController = SteeringWheel;
  Input::SetKey("Right", true);
  app.Run(0.3f);
  EXPECT_GT(car.steerInput, 0.5f) << "keys also steer while the steering wheel is selected";
  Input::SetKey("Right", false);
  VKX_Settings::Instance().mobileController = Gyro;
  Input::SetAxis("Tilt", 0.3f);
  app.Run(0.1f);
  EXPECT_GT(car.steerInput, 0.3f) << "tilting the phone steers";
  Input::SetAxis("Tilt", 0);
}

TEST_F(TouchControls, AreHiddenWhileThePlayerUsesKeys) {
  Input::SetKey("W", true);
  app.Run(0.5f);
  Input::SetKey("W", false);
  EXPECT_EQ(controls->Get<Group>()->alpha, 0);
  Touch(controls->gasButton.Get(), {}, true);
  EXPECT_EQ(controls->Get<Group>()->alpha, 1);
}

TEST_F(TouchControls, AreReleasedWhenTheRaceEnds) {
  Touch(controls->gasButton.Get(), {}, true);
  controls->object->SetActive(false);
  Touch(controls->gasButton.Get(), {}, false);
  controls->object->SetActive(true);
  app.Run(0.1f);
  EXPECT_EQ(controls->gasButton->Get<Animator>()->State(), "Up");
}

TEST_F(RaceFixture, TelemetryCoversOnlyTheCurrentRace) {
  for (int race = 0; race < 2; ++race) {
    Begin(Mission(10));
    EXPECT_EQ(AITelemetry::Instance()->aiData.size(), 3u);
    game->ChangeState(GameState::GAME_END);
    app.Run(0.5f);
  }
}

TEST_F(RaceFixture, DistanceQuestsCountEachMetreOnce) {
  float told = 0;
  player->OnDistanceTravelledUpdated.Add([&](float metres) { told += metres; });
  GameplayManager::Instance();
  app.Run(1);  // the game starts in the garage
  Begin(Mission(10));
  app.Run(5);  // until the car may go
  Player()->gasInput = 1;
  app.Run(10);
  EXPECT_GT(told, 50);
  EXPECT_LE(told, Player()->distanceTravelled + 1);
}

TEST_F(RaceFixture, TheNearestRivalsAreLoudest) {
  for (int race = 0; race < 2; ++race) {
    Begin(Mission(10));
    app.Run(4);
    for (const auto& rival : CarManager::Instance()->npcCars) {
      const EngineSound& engine = *rival->object->GetInChildren<EngineSound>();
      const auto plays = [](const SoundSource* loop) { return loop->Playing() && loop->volume > 0; };
      EXPECT_TRUE(std::ranges::any_of(engine.object->AllInChildren<SoundSource>(), plays));
      EXPECT_GT(engine.rpm, 2000) << "the rival's engine has to rev";
    }
    const auto twoAreLoud = [&] {
      std::vector<std::pair<float, float>> heard;  // metres away, volume
      for (const auto& rival : CarManager::Instance()->npcCars)
        heard.emplace_back(glm::distance(rival->transform->WorldPosition(), Player()->transform->WorldPosition()),
                           rival->object->GetInChildren<EngineSound>()->masterVolume);
      std::ranges::sort(heard);
      const float loudest = heard[0].second;
      return std::abs(heard[1].second - loudest) < 0.05f && std::abs(heard[2].second - loudest / 2) < 0.05f;
    };
    EXPECT_TRUE(StepUntil(app, twoAreLoud, 5)) << race;  // after an overtake, the volumes need a moment
    game->ChangeState(GameState::GAME_END);
    app.Run(0.5f);
  }
}

TEST_F(RaceFixture, MissionsOfTypeBossAreRaces) {
  const auto mission = Mission(10);
  mission->mType = MissionType::Boss;
  Begin(mission);
  app.Run(3);
  EXPECT_GT(Rival(0)->speed, 5);
  game->gameTime = 0.1f;
  app.Run(1);
  EXPECT_EQ(game->gameState, GameState::MISSION_FAIL);
  EXPECT_FALSE(AITelemetry::Instance()->isRaceActive);
  EXPECT_LT(Rival(0)->speed, 1) << "the rival stops, too";
}

TEST_F(RaceFixture, NothingEndsARaceTwice) {
  Begin(Mission(10));
  PassWaypoints();
  game->gameTime = 0.3f;  // seconds; they run out while the finish is shown
  Cross(Player());
  game->PauseTimer();
  app.Run(2);
  EXPECT_EQ(game->gameState, GameState::MISSION_SUCCESS);
  EXPECT_EQ(completed, 1);
  EXPECT_EQ(failed, 0);
}

TEST_F(RaceFixture, RunningOutOfTimeEndsTheRace) {
  Begin(Mission(10));
  EXPECT_NEAR(game->gameTime, 70, 0.5f) << "the time limit comes from the mission";
  game->gameTime = 0.2f;
  app.Run(1);
  EXPECT_EQ(game->gameState, GameState::MISSION_FAIL);
  EXPECT_EQ(failed, 1);
}

TEST_F(RaceFixture, LapsCountOnceAndRivalsWaitForTheStart) {
  for (int race = 0; race < 2; ++race) {  // the second race, on the same course, starts from scratch
    SCOPED_TRACE(race);
    completed = 0;
    Begin(Mission(11));  // two laps
    EXPECT_LT(Rival(0)->speed, 5);
    EXPECT_EQ(track->FinishedCount(), 0);
    PassWaypoints();
    Cross(Player());
    EXPECT_EQ(track->playerCurrentLap, 1);
    EXPECT_FALSE(GoalLine::raceFinishProcessing);
    app.Run(3);
    PassWaypoints();
    Cross(Player());
    EXPECT_EQ(track->playerCurrentLap, 2);
    app.Run(1);
    EXPECT_EQ(game->gameState, GameState::MISSION_SUCCESS);
    EXPECT_EQ(completed, 1);
    game->ChangeState(GameState::GAME_END);
    app.Run(0.5f);
  }
}

}  // namespace
