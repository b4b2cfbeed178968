#include "engine/platform/Input.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/gameplay/PaceDriver.h"
#include "game/driving/missions/rivals/PitySystem.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/tutorial/TutorialManager.h"
#include "game/driving/tutorial/TutorialMissionOne.h"
#include "game/driving/tutorial/TutorialMissionOneNew.h"
#include "game/driving/tutorial/TutorialMissionTwo.h"
#include "game/driving/tutorial/TutorialRaces.h"
#include "tests/StepUntil.h"
#include "tests/game/driving/gameplay/RaceFixture.h"
#include "tests/game/driving/missions/Catalogue.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

// The tutorial as a new player gets it, with the city loaded.
struct TheFirstSteps : PlayerFixture {
  GameplayManager* game = nullptr;

  void SetUp() override {
    PlayerFixture::SetUp();
    GameplayManager::playFirstSteps = true;
    FillCatalogue();
    CopyObject(Template::Load("ui/canvas"));
    game = GameplayManager::Instance();
    game->tutorialGameObject = Template::Load("tutorial/first_steps");
    StepUntil(app, [] { return LevelManager::Instance()->isLevelLoaded; });  // for the first drive
  }

  TutorialManager& Steps() { return *game->tutorialManager; }
  template <class T>
  T* Now() {
    return dynamic_cast<T*>(Steps().currentMissionObject.Get());
  }
  void BeginMission(int number, MissionMarkerType marker = MissionMarkerType::Tutorial) {
    const auto& missions = MissionDataManager::Instance()->GetMissionData(0).at(marker).missions;
    game->currentMissionData = missions.at(size_t(number));
    game->ChangeState(GameState::GAME_BEGIN);
    app.Run(0.1f);
  }
  void DriveToFirstBend() {  // until slow motion begins
    BeginMission(0);
    app.Run(10);
    CanvasManager::Instance()->popupMessage->okButton->Press();
    app.Run(0.2f);
    Input::SetKey("W", true);
    for (int i = 0; i < 60 * 10 && Time::scale == 1; ++i) app.Step();
    EXPECT_FLOAT_EQ(Time::scale, 0.4f);
  }
  void ExpectRoundTheCorner(vec3 before) {  // `before`: the car's direction before the bend
    const VKX_CarControllerV3& car = *game->currentCar;
    float slowest = INFINITY;
    for (int i = 0; i < 60 * 3; ++i) {
      app.Step();
      slowest = std::min(slowest, car.speed);
    }
    EXPECT_LT(glm::dot(car.transform->Forward(), before), 0.2f);
    EXPECT_GT(slowest, 60) << "the car has hit a wall";
  }
  bool Drive();
  static bool IsDark() { return CanvasManager::Instance()->screenOverlay->Active(); }
  static void ExpectHighlight(Ref<SceneObject> DrivingHUD::* control) {
    CanvasManager& canvas = *CanvasManager::Instance();
    const vec3 there = (canvas.DrivingHUD()->*control)->transform->WorldPosition();
    EXPECT_TRUE(IsDark());
    EXPECT_LT(glm::distance(canvas.highlightUnmask->WorldPosition(), there), 1) << "another control is highlighted";
  }
  void Gas() {
    ExpectHighlight(&DrivingHUD::gasImage);
    Input::SetKey("W", true);
    app.Run(0.3f);
    Input::SetKey("W", false);
    EXPECT_FALSE(IsDark()) << "the highlight ends when the player drives off";
  }
};

TEST_F(TheFirstSteps, StartWithABorrowedCarThatWaitsForTheThrottle) {
  EXPECT_EQ(game->currentMissionData->MissionNumber, 1);
  BeginMission(0);
  auto* drive = Now<TutorialMissionOneNew>();
  ASSERT_TRUE(drive);
  using Stages = TutorialMissionOneNew::TutorialStages;
  EXPECT_EQ(drive->tutorialStages, Stages::Intro);
  app.Run(10);
  EXPECT_EQ(drive->tutorialStages, Stages::Intro) << "nothing happens until the message is closed";
  CanvasManager::Instance()->popupMessage->okButton->Press();
  app.Run(0.2f);
  EXPECT_EQ(drive->tutorialStages, Stages::TakeGasInput);
  EXPECT_NE(game->gameState, GameState::IN_PLAYING);
  game->PauseTimer();
  for (const bool held : {true, false}) {
    Input::SetKey("Pad RT", held);
    for (int i = 0; i < 3; ++i) app.Step();
  }
  game->ResumeTimer();
  EXPECT_EQ(drive->tutorialStages, Stages::TakeGasInput) << "the game was paused";
  Gas();
  EXPECT_EQ(drive->tutorialStages, Stages::TrackGasInput);
  EXPECT_EQ(game->gameState, GameState::IN_PLAYING);

  Steps().OnTutorialMilestone(0);
  EXPECT_FLOAT_EQ(Time::scale, 0.4f);
  ExpectHighlight(&DrivingHUD::steeringLeft);
  game->currentCar->steerInput = 1;
  game->PauseTimer();
  drive->OnUpdate();
  game->ResumeTimer();
  EXPECT_FLOAT_EQ(Time::scale, 0.4f) << "the game was paused";
  drive->OnUpdate();
  EXPECT_FLOAT_EQ(Time::scale, 1) << "slow motion ends once the player steers";
  EXPECT_FALSE(IsDark());
  EXPECT_EQ(drive->guideTitleText->Words(), "Tutorial");
  Steps().OnTutorialMilestone(0);
  EXPECT_FLOAT_EQ(Time::scale, 1) << "the same milestone must not slow down time again";
  Steps().OnTutorialMilestone(2);
  EXPECT_EQ(drive->guideTitleText->Words(), "GOAL");

  game->TutorialMissionComplete();
  EXPECT_EQ(player->PlayerTutorialLevel(), FirstSteps::FirstFare);
  EXPECT_EQ(player->CurrentCarId(), -1) << "the car was borrowed";
  EXPECT_EQ(player->Coin(), 1500);
}

TEST_F(TheFirstSteps, OneTapOnTheArrowIsEnoughForTheFirstBend) {
  DriveToFirstBend();
  const vec3 before = game->currentCar->transform->Forward();
  constexpr float readingTime = 1.5f, tapTime = 0.1f;  // seconds
  app.Run(readingTime);
  EXPECT_FLOAT_EQ(Time::scale, 0.4f) << "slow motion lasts until the player steers";
  const auto tap = [&](const char* key) {
    Input::SetKey(key, true);
    app.Run(tapTime);
    Input::SetKey(key, false);
  };
  tap("Left");
  Input::SetKey("W", false);
  tap("S");  // brakes for a moment
  Input::SetKey("W", true);
  ExpectRoundTheCorner(before);
}

TEST_F(TheFirstSteps, HoldingTheArrowSteersRoundTheFirstBend) {
  DriveToFirstBend();
  const VKX_CarControllerV3& car = *game->currentCar;
  const vec3 before = car.transform->Forward(), right = car.transform->Right();
  app.Run(0.8f);  // early, while the bend is still far away
  Input::SetKey("Left", true);
  app.Run(0.4f);
  EXPECT_LT(glm::dot(car.transform->Forward(), right), -0.05f) << "the car has to react at once";
  ExpectRoundTheCorner(before);
}

TEST_F(TheFirstSteps, SlowMotionEndsWhenTheCarHitsAWall) {
  DriveToFirstBend();
  const VKX_CarControllerV3& car = *game->currentCar;
  const float before = car.speed;
  for (int i = 0; i < 60 * 10 && car.speed > before - 5; ++i) app.Step();
  EXPECT_FLOAT_EQ(Time::scale, 1);
  EXPECT_FALSE(IsDark());
}

TEST_F(TheFirstSteps, SlowMotionEndsWithItsMission) {
  player->userData->playerTutorialLevel = FirstSteps::FirstFare;
  Steps().UpdateMissionObject();
  auto* ride = Now<TutorialMissionTwo>();
  ASSERT_TRUE(ride);
  player->GrantFreeCar({0});
  player->SetCurrentCarId(0);
  const std::pair<const char*, std::function<void()>> ends[] = {
      {"failure", [&] { Steps().OnMissionFailed(); }},
      {"restart", [&] { Steps().Reset(); }},
      {"deactivated", [&] { ride->object->SetActive(false); }}};
  for (const auto& [what, end] : ends) {
    SCOPED_TRACE(what);
    ride->object->SetActive(true);
    BeginMission(1);
    ride->tutorialStages = TutorialMissionTwo::TutorialStages::TakeBrakeInput;
    game->currentCar->speed = 50;
    ride->OnUpdate();
    EXPECT_FLOAT_EQ(Time::scale, 0.4f);
    ExpectHighlight(&DrivingHUD::brakeImage);
    TimeHold pause;
    pause.Hold();
    ride->OnUpdate();
    EXPECT_FLOAT_EQ(Time::scale, 0);
    pause.Release();
    end();
    EXPECT_FLOAT_EQ(Time::scale, 1);
    ride->Reset();
  }
}

TEST_F(TheFirstSteps, TheEngineUpgradeEndsTheLostRaceAndIsPaidOnce) {
  using Stages = TutorialMissionThree::TutorialStages;
  constexpr int fastCar = 20;
  ASSERT_GT(CarDataManager::Instance()->GetCarData(fastCar)->StatInfo.at(0).MaxSpeed, 180)
      << "this car is too slow for the test";
  player->GrantFreeCar({fastCar});
  player->SetCurrentCarId(fastCar);
  const struct {
    const char* how;
    bool won;
    std::function<void()> end;
  } cases[] = {{"won", true, [&] { game->TutorialMissionComplete(); }},
               {"engine", false,
                [&] {
                  Steps().ChangeState(Stages::Upgraded);
                  Steps().OnMissionComplete();
                }},
               {"engine, then quit", false, [&] {
                  Steps().ChangeState(Stages::Upgraded);
                  Steps().OnQuit();
                }}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.how);
    player->userData->playerTutorialLevel = FirstSteps::FirstStar;
    player->ResetMissionProgress(0, MissionMarkerType::Tutorial);
    Steps().UpdateMissionObject();
    auto* race = Now<TutorialMissionThree>();
    ASSERT_TRUE(race);
    race->tutorialStages = Stages::None;
    race->Reset();
    BeginMission(2);
    EXPECT_LE(game->currentCar->maxspeed, 180) << "the car has to be limited, or it outruns the rival";
    const int before = player->Coin();
    if (!c.won) {
      game->OnTutorialMissionFail(GameEndReason::OpponentWon, 0, 0, 0);
      EXPECT_EQ(race->tutorialStages, Stages::MissionFailed);
      race->OnGarageOpened();
      app.Step();
      EXPECT_TRUE(race->guidePanel->Active()) << "the guide says what to do in the garage";
    }
    c.end();
    EXPECT_EQ(player->PlayerTutorialLevel(), FirstSteps::Revenge);
    EXPECT_EQ(player->Coin() - before, 1500);
  }
}

// Drives the mission like a decent player in a first car. Returns whether it was won.
bool TheFirstSteps::Drive() {
  constexpr float pace = 0.85f;  // fraction of what the tyres allow
  Gas();
  VKX_CarControllerV3& me = *game->currentCar;
  PaceDriver driver(me, PaceDriver::Course(*game->CurrentTrack(), me), pace);
  const int before = player->PlayerTutorialLevel();
  for (int i = 0; i < 60 * 150 && game->gameState == GameState::IN_PLAYING; ++i) {
    driver.Drive(Time::fixedStep).Press(me);
    app.Step();
  }
  return player->PlayerTutorialLevel() > before;
}

// A player who drives well doesn't need a better engine.
TEST_F(TheFirstSteps, CanBeWonWithoutAnEngineUpgrade) {
  player->GrantFreeCar({0});
  player->SetCurrentCarId(0);
  for (const int level : {FirstSteps::FirstStar, FirstSteps::Revenge}) {
    SCOPED_TRACE(level);
    player->userData->playerTutorialLevel = level;
    Steps().UpdateMissionObject();
    BeginMission(level);
    EXPECT_TRUE(Drive());
    game->ChangeState(GameState::GAME_END, GameStateData::ToMap());
    app.Run(1);
  }
}

// The game may be closed at any time, without warning.
TEST_F(TheFirstSteps, ContinueAfterARestart) {
  using namespace FirstSteps;
  const struct {
    const char* when;
    int level, lastPlayed;  // lastPlayed: mission number, from 1; 0 = none
    bool lost, car;
    int stars, levelThen, paid;
    GameState then;
  } cases[] = {{"before the first drive", FirstDrive, 0, false, false, 0, FirstDrive, 0, GameState::GAME_LOADING},
               {"after the first drive", FirstFare, 1, false, false, 0, FirstFare, 0, GameState::IN_MISSION_SCREEN},
               {"with the player's own car", FirstFare, 1, false, true, 0, FirstFare, 0, GameState::IN_MISSION_SCREEN},
               {"after the ride", FirstStar, 2, false, true, 0, FirstStar, 0, GameState::IN_MISSION_SCREEN},
               {"in the middle of the race", FirstStar, 3, false, true, 0, FirstStar, 0, GameState::IN_MISSION_SCREEN},
               {"after the lost race", FirstStar, 3, true, true, 0, FirstStar, 0, GameState::IN_GARAGE},
               {"with a better engine", FirstStar, 3, false, true, 1, Revenge, 1500, GameState::IN_MISSION_SCREEN},
               {"before the rematch", Revenge, 3, false, true, 0, Revenge, 0, GameState::IN_MISSION_SCREEN},
               {"before the boss", Boss, 4, false, true, 0, Boss, 0, GameState::IN_MISSION_SCREEN}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.when);
    player->userData->playerTutorialLevel = c.level;
    player->userData->lastPlayedMissionNumber = c.lastPlayed;
    if (c.car && !player->OwnsAnyCar()) player->GrantFreeCar({0});
    player->SetCurrentCarId(c.car ? 0 : -1);
    for (int i = 0; i < c.stars; ++i) player->UpgradeCarPart(0, "Engine", true);
    if (c.lost) {
      Steps().UpdateMissionObject();
      Steps().OnMissionFailed();
    }
    const int before = player->Coin();
    Destroy(game->tutorialManager->object);
    game->gameState = GameState::PRE_LOADING;
    game->StartFirstSteps();
    EXPECT_EQ(player->PlayerTutorialLevel(), c.levelThen);
    EXPECT_EQ(player->Coin() - before, c.paid);
    EXPECT_EQ(game->gameState, c.then);
  }
}

TEST_F(TheFirstSteps, EndWithTheBoss) {
  player->userData->playerTutorialLevel = FirstSteps::Boss;
  player->GrantFreeCar({0});
  player->SetCurrentCarId(0);
  Steps().UpdateMissionObject();
  ASSERT_TRUE(Now<TutorialMissionBoss>());
  BeginMission(0, MissionMarkerType::TutorialBoss);
  EXPECT_FALSE(GameplayManager::IsTutorialShown());
  game->OnTutorialMissionFail(GameEndReason::OpponentWon, 0, 0, 0);
  EXPECT_TRUE(PitySystem::IsPityActive(*game->currentMissionData)) << "the boss has to get easier after a loss";
  BeginMission(0, MissionMarkerType::TutorialBoss);
  game->TutorialMissionComplete();
  EXPECT_TRUE(GameplayManager::IsTutorialShown());
  EXPECT_TRUE(game->IsShowRateUsDialog());
  EXPECT_EQ(player->PlayerTutorialBossLevel(), 1);
}

}  // namespace
