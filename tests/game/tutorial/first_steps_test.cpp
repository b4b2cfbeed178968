#include "engine/platform/Input.h"
#include "game/screens/CanvasManager.h"
#include "game/tutorial/TutorialManager.h"
#include "game/tutorial/TutorialMissionOne.h"
#include "game/tutorial/TutorialMissionOneNew.h"
#include "game/tutorial/TutorialMissionTwo.h"
#include "game/tutorial/TutorialRaces.h"
#include "tests/game/gameplay/RaceFixture.h"

namespace {

// The first steps as the game offers them, from an empty data folder, with the city there.
struct FirstSteps : PlayerFixture {
  GameplayManager* game = nullptr;

  void SetUp() override {
    PlayerFixture::SetUp();
    GameplayManager::playFirstSteps = true;
    FillCatalogue();
    CopyObject(Template::Load("ui/canvas"));
    game = GameplayManager::Instance();
    game->tutorialGameObject = Template::Load("tutorial/first_steps");
    Scene::LoadNow("game_newroadnetwork", true);
    app.Step();
    Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::LevelLoaded);
  }

  // The five missions, as far as their guides care.
  static void FillCatalogue() {
    constexpr float time = 150;
    ZoneMissions zone;
    for (int track = 1; track <= 4; ++track) {
      auto mission = std::make_shared<MissionData>();
      mission->zoneId = 0;
      mission->MissionNumber = track;
      mission->mType = track == 2 ? MissionType::PickUp : MissionType::Race;
      mission->markerType = MissionMarkerType::Tutorial;
      mission->conditions = {{ConditionType::Time, time},
                             {ConditionType::TrackId, float(track == 1 ? 1 : track - 1)},
                             {ConditionType::Passengers, 1}};
      if (track == 1) mission->conditions[ConditionType::PlayerCarId] = 0;
      mission->rewards[ResourceType::Coin] = 1500;
      zone[mission->markerType].missions.push_back(mission);
    }
    auto boss = std::make_shared<MissionData>(*zone[MissionMarkerType::Tutorial].missions.back());
    boss->MissionNumber = 1;
    boss->markerType = MissionMarkerType::TutorialBoss;
    zone[boss->markerType].missions.push_back(boss);
    MissionDataManager::Instance()->missionData = {zone};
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
  void Gas() {
    Input::SetKey("W", true);
    app.Run(0.3f);
    Input::SetKey("W", false);
  }
};

TEST_F(FirstSteps, BeginWithABorrowedCarThatWaitsForTheFirstGas) {
  EXPECT_EQ(game->currentMissionData->MissionNumber, 1);
  BeginMission(0);
  auto* drive = Now<TutorialMissionOneNew>();
  ASSERT_TRUE(drive);
  using Stages = TutorialMissionOneNew::TutorialStages;
  EXPECT_EQ(drive->tutorialStages, Stages::Intro);
  app.Run(10);
  EXPECT_EQ(drive->tutorialStages, Stages::Intro) << "he is still reading";
  CanvasManager::Instance()->popupMessage->okButton->Press();
  app.Run(0.2f);
  EXPECT_EQ(drive->tutorialStages, Stages::TakeGasInput);
  EXPECT_NE(game->gameState, GameState::IN_PLAYING);
  Gas();
  EXPECT_EQ(drive->tutorialStages, Stages::TrackGasInput);
  EXPECT_EQ(game->gameState, GameState::IN_PLAYING);

  Steps().OnTutorialMilestone(0);
  EXPECT_FLOAT_EQ(Time::scale, 0.4f);
  game->currentCar->steerInput = 1;
  drive->OnUpdate();
  EXPECT_FLOAT_EQ(Time::scale, 0.4f) << "the bend goes to the left";
  game->currentCar->steerInput = -1;
  drive->OnUpdate();
  EXPECT_FLOAT_EQ(Time::scale, 1);
  EXPECT_EQ(drive->guideTitleText->Words(), "Tutorial");
  Steps().OnTutorialMilestone(0);
  EXPECT_FLOAT_EQ(Time::scale, 1) << "the same one again";
  Steps().OnTutorialMilestone(2);
  EXPECT_EQ(drive->guideTitleText->Words(), "GOAL");

  game->TutorialMissionComplete();
  EXPECT_EQ(player->PlayerTutorialLevel(), 1);
  EXPECT_EQ(player->CurrentCarId(), -1) << "the car was borrowed";
  EXPECT_EQ(player->Coin(), 1500);
}

TEST_F(FirstSteps, SlowMotionEndsWithWhateverBeganIt) {
  player->userData->playerTutorialLevel = 1;
  Steps().UpdateMissionObject();
  auto* ride = Now<TutorialMissionTwo>();
  ASSERT_TRUE(ride);
  player->GrantFreeCar({0});
  player->SetCurrentCarId(0);
  const std::pair<const char*, std::function<void()>> ends[] = {
      {"failure", [&] { Steps().OnMissionFailed(); }},
      {"restart", [&] { Steps().Reset(); }},
      {"switched off", [&] { ride->object->SetActive(false); }}};
  for (const auto& [what, end] : ends) {
    SCOPED_TRACE(what);
    ride->object->SetActive(true);
    BeginMission(1);
    ride->tutorialStages = TutorialMissionTwo::TutorialStages::TakeBrakeInput;
    game->currentCar->speed = 50;
    ride->OnUpdate();
    EXPECT_FLOAT_EQ(Time::scale, 0.4f);
    Time::scale = 0;  // a pause
    ride->OnUpdate();
    EXPECT_FLOAT_EQ(Time::scale, 0);
    Time::scale = 0.4f;
    end();
    EXPECT_FLOAT_EQ(Time::scale, 1);
    ride->Reset();
  }
}

TEST_F(FirstSteps, TheEngineEndsTheLostRaceAndIsPaidOnce) {
  using Stages = TutorialMissionThree::TutorialStages;
  player->GrantFreeCar({0});
  player->SetCurrentCarId(0);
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
    player->userData->playerTutorialLevel = 2;
    player->ResetMissionProgress(0, MissionMarkerType::Tutorial);
    Steps().UpdateMissionObject();
    auto* race = Now<TutorialMissionThree>();
    ASSERT_TRUE(race);
    race->tutorialStages = Stages::None;
    race->Reset();
    BeginMission(2);
    EXPECT_LE(game->currentCar->maxspeed, 180);
    const int before = player->Coin();
    if (!c.won) {
      game->OnTutorialMissionFail(GameEndReason::OpponentWon, 0, 0, 0);
      EXPECT_EQ(race->tutorialStages, Stages::MissionFailed);
    }
    c.end();
    EXPECT_EQ(player->PlayerTutorialLevel(), 3);
    EXPECT_EQ(player->Coin() - before, 1500);
  }
}

TEST_F(FirstSteps, EndWithTheBoss) {
  player->userData->playerTutorialLevel = 4;
  player->GrantFreeCar({0});
  player->SetCurrentCarId(0);
  Steps().UpdateMissionObject();
  ASSERT_TRUE(Now<TutorialMissionBoss>());
  BeginMission(0, MissionMarkerType::TutorialBoss);
  EXPECT_FALSE(GameplayManager::IsTutorialShown());
  game->TutorialMissionComplete();
  EXPECT_TRUE(GameplayManager::IsTutorialShown());
  EXPECT_TRUE(game->IsShowRateUsDialog());
  EXPECT_EQ(player->PlayerTutorialBossLevel(), 1);
}

}  // namespace
