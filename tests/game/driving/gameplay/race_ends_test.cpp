// However a race ends, it ends only once, with one result, the right window and the right pay.
#include "engine/base/Format.h"
#include "engine/draw/LineRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/platform/Input.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/Screen.h"
#include "engine/sound/SoundSource.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/gameplay/PaceDriver.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/missions/rivals/PitySystem.h"
#include "game/driving/screens/BossCard.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/screens/hud/CarAndroidBBHandler.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/hud/FadeOutText.h"
#include "game/driving/screens/hud/PauseMenu.h"
#include "game/driving/screens/hud/RaceMusic.h"
#include "game/driving/screens/hud/RacePrompts.h"
#include "game/driving/screens/hud/controls/VKX_MobileButtons.h"
#include "game/driving/screens/map/EntryPanel.h"
#include "game/driving/screens/map/MissionInfoPanel.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/screens/results/RewardsPanel.h"
#include "game/driving/vehicles/SetUsernameDisplay.h"
#include "game/shared/startup/NotificationsManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/game/driving/gameplay/RaceFixture.h"
#include "tests/game/driving/missions/Catalogue.h"

namespace {

struct RaceEnds : RaceFixture {
  CanvasManager* canvas = nullptr;
  int reports = 0;

  void SetUp() override {
    RaceFixture::SetUp();
    FillCatalogue();
    (new SceneObject)->Add<CarAndroidBBHandler>();
    canvas = CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
    StandardModule::PlayerStat::OnEventSent.Add(
        canvas, [this](const std::string& name) { reports += name == "Level Complete"; });
    app.Run(1);  // the game starts in the garage
    LevelManager& levels = *LevelManager::Instance();
    levels.currentLevelName = LevelManager::citySceneName;
    levels.isLevelLoaded = true;
    levels.LoadLevel(0);  // otherwise the garage unloads the city after a while
  }

  SharedMission Stage(MissionMarkerType kind) { return MissionDataManager::Instance()->GetMissionData(0, kind, 0); }

  // All colliders of the car touch the line in one frame.
  void CrossAtOnce(VKX_CarControllerV3* car) {
    car->transform->SetWorldPose(line->transform->WorldPosition(), line->transform->WorldRotation());
    for (Collider* part : car->object->AllInChildren<Collider>()) line->OnTriggerEnter(*part);
  }
  PopupMissionEnd* Shown() const {
    PopupMissionEnd* shown = nullptr;
    for (PopupMissionEnd* popup : FindAll<PopupMissionEnd>()) {
      EXPECT_FALSE(shown) << "two results at once";
      shown = popup;
    }
    return shown;
  }
  bool Fireworks() const { return std::ranges::any_of(line->goalParticleContainer->Children(), &SceneObject::Active); }
  void Leave() {
    game->ChangeState(GameState::GAME_END);
    app.Run(0.5f);
    EXPECT_FALSE(Shown());
  }
};

TEST_F(RaceEnds, ResultsDependOnPlaceRouteAndTime) {
  const struct {
    const char* name;
    MissionMarkerType kind;
    int rivalsBefore;
    bool skipped, late;
    const char* place;  // as displayed; empty = none
    int coins;
    const char* why;  // why the player got less, or nothing
    bool crashed = false;
  } cases[] = {
      {"first", MissionMarkerType::Story, 0, false, false, "1st", 1700, ""},
      {"second", MissionMarkerType::Story, 1, false, false, "2nd", 1275, "2nd place: 75% of 1,700"},
      {"third", MissionMarkerType::Story, 2, false, false, "3rd", 850, "3rd place: 50% of 1,700"},
      {"behind all rivals", MissionMarkerType::Story, 3, false, false, "4th", 0, "FAILED. A better car makes it"},
      {"after a crash", MissionMarkerType::Story, 3, false, false, "4th", 0, "FAILED. The crash cost you time.", true},
      {"last behind a boss", MissionMarkerType::Boss, 1, false, false, "3rd", 0, "FAILED. Only first place counts."},
      {"a street skipped", MissionMarkerType::Story, 0, true, false, "", 0, "OFF ROUTE. You left the route."},
      {"out of time", MissionMarkerType::Story, 0, false, true, "", 0, "FAILED. A better car makes it"},
  };
  Preferences::SetInt("experiment-USEGUIDELINE-lastValue", 1);
  QvGameManager* start = (new SceneObject("Start"))->Add<QvGameManager>();
  start->SetEnabled(false);
  start->IsOfflineMode = true;
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    player->ResetMissionProgress(0, c.kind);
    completed = failed = reports = 0;
    const int before = player->Coin();
    Begin(Stage(c.kind));
    ASSERT_EQ(game->gameState, GameState::IN_PLAYING);
    const LineRenderer& guideLine = *Player()->object->GetInChildren<LineRenderer>();
    EXPECT_FALSE(guideLine.Points().empty());
    canvas->DrivingHUD()->crashed = c.crashed;
    for (int i = 0; i < c.rivalsBefore; ++i) CrossAtOnce(Rival(size_t(i)));
    if (!c.skipped) PassWaypoints();
    // A rival that is about to finish counts the line as a waypoint before it crosses it.
    const int counted = int(track->wayPointsContainer->waypoints.size()) + 1;
    for (const auto& rival : track->carAIControllers) rival->totalWaypointPassed = counted;
    canvas->ShowCountDownText("A", 60, Colour());  // as if the player had just landed on a floor
    if (c.late)
      game->gameTime = 0.01f;
    else
      CrossAtOnce(Player());
    const bool won = c.coins > 0;
    const auto isHeard = [this](const char* clip, float seconds) {
      bool heard = false;
      for (float t = 0; t < seconds; t += 0.1f) {
        app.Run(0.1f);
        const int times = Sound::CountPlaying(clip);
        EXPECT_LE(times, 1) << clip;
        heard |= times > 0;
      }
      return heard;
    };
    EXPECT_TRUE(isHeard(won ? "reward" : "lost", won ? 2 : 4)) << "the sound of the result is missing";

    const PopupMissionEnd* popup = Shown();
    ASSERT_TRUE(popup);
    EXPECT_TRUE(guideLine.Points().empty());
    EXPECT_FALSE(canvas->countDownText->IsShowingText());
    EXPECT_EQ(popup,
              won ? static_cast<PopupMissionEnd*>(canvas->missionCompletePopUp.Get()) : canvas->missionFailPopUp.Get());
    EXPECT_EQ(popup->positionPanel->Active() ? popup->positionText->Words() : "", c.place);
    EXPECT_EQ(Fireworks(), std::string_view(c.place) == "1st");
    if (c.kind == MissionMarkerType::Boss)
      EXPECT_EQ(PitySystem::GetCurrentFailCount(*Stage(c.kind)), 1) << "repeated losses make the next race easier";
    if (won) {
      EXPECT_LT(std::stof(popup->resultContent1->Words()), 5) << "the player's time in seconds";
      EXPECT_TRUE(isHeard("counting", 4)) << "the sound of the coins is missing";
      EXPECT_EQ(canvas->missionCompletePopUp->rewardsPanel->coinAmount->Words(), Format("{0:N0}", c.coins));
      EXPECT_EQ(canvas->missionCompletePopUp->placeShare->Words(), c.why);
      EXPECT_TRUE(canvas->missionCompletePopUp->missionProgressText->Words().starts_with("1/"));
    } else {
      const PopupMissionFail& lost = *canvas->missionFailPopUp;
      const std::string says = lost.titleText->Words() + ". " + lost.tipText->Get<Text>()->Words();
      EXPECT_TRUE(says.starts_with(c.why)) << says;
      EXPECT_TRUE(lost.upgradeButton->Active() && !lost.mainMenuButton->Active());
      EXPECT_EQ(canvas->missionFailPopUp->playerTimePanel->Active(), c.skipped)
          << "only a player who left the route sees their time";
    }
    EXPECT_EQ(player->Coin() - before, c.coins);
    EXPECT_EQ(completed, won);
    EXPECT_EQ(failed, !won);
    EXPECT_EQ(reports, 1);
    Leave();
  }
}

// A restart uses the same car, even if the player has bought a new one meanwhile. The new one waits in the garage.
TEST_F(RaceEnds, ARestartCostsGasOnceAndKeepsTheCar) {
  const SharedMission mission = Stage(MissionMarkerType::Story);
  constexpr int boughtFirst = 64, boughtLast = 12;  // ids of cars
  LevelManager::Instance()->UnloadGarage();         // otherwise it displays these cars
  Begin(mission);
  const vec3 grid = Player()->transform->WorldPosition();
  for (const bool paused : {true, false}) {
    const int gas = player->Energy(), car = Player()->carId;
    PassWaypoints();
    player->AddReward(ResourceType::Car, paused ? boughtFirst : boughtLast);
    if (paused) {
      game->PauseTimer();
      PauseMenu& menu = *canvas->object->GetInChildren<PauseMenu>(Inactive::Include);
      menu.UpdateSetActive(true);
      menu.RestartMission();
      EXPECT_FALSE(menu.Active());
    } else {
      for (size_t i = 0; i < 3; ++i) CrossAtOnce(Rival(i));
      app.Run(4);
      ASSERT_TRUE(Shown());
      Shown()->OnRetyButtonClick();
    }
    for (int i = 0; i < 400 && game->gameState != GameState::IN_PLAYING; ++i) app.Step(0.05f);
    EXPECT_EQ(game->gameState, GameState::IN_PLAYING);
    EXPECT_FALSE(Shown());
    EXPECT_EQ(gas - player->Energy(), mission->cost.value);
    EXPECT_EQ(Player()->carId, car);
    EXPECT_EQ(player->CurrentCarId(), car) << "other players and the result screen name this car";
    EXPECT_LT(glm::distance(Player()->transform->WorldPosition(), grid), 3);
    EXPECT_EQ(Time::scale, 1);
    track = game->racingMode->currentTrack.Get();
    line = track->goalPoint->Get<GoalLine>();
  }
  EXPECT_EQ(player->Coin(), 0);
  Leave();
  EXPECT_EQ(player->CurrentCarId(), boughtLast);
}

// Once the player is over the line, neither the back key nor the clock changes the result, in whatever frame they come.
TEST_F(RaceEnds, NothingChangesTheResultAfterTheFinish) {
  for (int frames = 0; frames < 14; ++frames) {
    SCOPED_TRACE(frames);
    completed = failed = reports = 0;
    Begin(Mission(10));
    PassWaypoints();
    CrossAtOnce(Player());
    Player()->rigid->SetVelocity(Player()->transform->Forward() * 20.f);
    for (int i = 0; i < frames; ++i) app.Step();
    const bool asked = Shown();
    if (!asked) Input::back.Raise();
    game->gameTime = 0;
    app.Run(2);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(failed, 0);
    EXPECT_EQ(reports, 1);
    EXPECT_EQ(Time::scale, 1);
    EXPECT_TRUE(Shown());
    EXPECT_TRUE(Fireworks()) << "there are fireworks after every win";
    EXPECT_FALSE(canvas->DrivingHUD()->object->Active()) << "the HUD must not cover the result";
    EXPECT_LT(glm::length(Player()->rigid->Velocity()), 0.5f) << "the car has to stop";
    Leave();
  }
}

// Presses the back key in ten or eleven successive frames, whatever window is open. The race clock stops only while the
// pause menu is open.
TEST_F(RaceEnds, RepeatedBackPressesDoNotFreezeTheClock) {
  const struct {
    const char* name;
    std::function<void()> open;
  } cases[] = {
      {"driving", [] {}},
      {"paused", [&] { canvas->DrivingHUD()->PauseGame(); }},
      {"rewind prompt", [&] { canvas->ShowRewindPopup(); }},
      {"nitro prompt", [&] { canvas->ShowNosPopup(); }},
      {"gas prompt", [&] { canvas->ShowAdRewardPopup(false); }},
      {"message over a prompt",
       [&] {
         canvas->ShowNosPopup();
         canvas->ShowOKMessagePopup("Hello");
       }},
      {"settings", [&] { canvas->ShowSettingsPopup(); }},
  };
  const auto press = [&](int times) {
    for (int i = 0; i < times; ++i) {
      Input::back.Raise();
      app.Step();
    }
  };
  const PauseMenu& pause = *canvas->object->GetInChildren<PauseMenu>(Inactive::Include);
  for (const auto& c : cases)
    for (const int times : {10, 11}) {
      SCOPED_TRACE(fmt::format("{}, {} presses", c.name, times));
      Begin(Mission(10));
      c.open();
      app.Step();
      press(times);
      app.Run(0.5f);
      EXPECT_EQ(Time::scale, pause.object->Active() ? 0 : 1);
      if (pause.object->Active()) press(1);
      const float clock = game->gameTime;
      app.Run(1);
      EXPECT_LT(game->gameTime, clock);
      Leave();
    }
}

TEST_F(RaceEnds, ARacePausesWhenTheWindowLosesFocus) {
  Begin(Mission(10));
  App::SetFocused(false);
  App::SetFocused(true);
  const float clock = game->gameTime;
  app.Run(1);
  EXPECT_EQ(game->gameState, GameState::GAME_PAUSE);
  EXPECT_EQ(game->gameTime, clock);
}

// A pause during the countdown, at the start or after a rewind, leads back into the countdown.
TEST_F(RaceEnds, TheClockStopsDuringTheCountdown) {
  Begin(Mission(10));
  app.Run(2);
  const std::function<void()> again = [&] { game->ChangeState(GameState::GAME_BEGIN); };
  const std::function<void()> rewind = [&] { game->RewindGame(); };
  for (const auto& begin : {again, rewind}) {
    begin();
    for (int i = 0; i < 600 && !game->countdownStarted; ++i) app.Step();
    app.Run(0.5f);
    const float clock = game->gameTime;
    canvas->DrivingHUD()->PauseGame();
    app.Run(0.5f);
    EXPECT_EQ(game->gameState, GameState::GAME_PAUSE);
    canvas->object->GetInChildren<PauseMenu>(Inactive::Include)->ResumeGame();
    std::set<std::string> counted;
    for (int i = 0; i < 600 && !Player()->canControl; ++i) {
      EXPECT_EQ(game->gameTime, clock);
      app.Step();
      counted.insert(canvas->countDownText->textElement->Words());
    }
    EXPECT_TRUE(counted.contains("2") && counted.contains("1"));
    EXPECT_GT(canvas->DrivingHUD()->timeText->colour.value.g, 0.5f);
    EXPECT_EQ(game->gameState, GameState::IN_PLAYING);
    app.Run(1);
    EXPECT_LT(game->gameTime, clock);
  }
}

// The rivals keep driving while the player waits for the car to be put back.
TEST_F(RaceEnds, ALossDuringARewindIsFinal) {
  Begin(Mission(10, {{ConditionType::Time, 4}}));
  app.Run(2);
  Collision hit;
  hit.relativeVelocity = {0, 0, -14};
  hit.count = 1;
  const auto isRewindOffered = [&] {
    Player()->rigid->SetVelocity(Player()->transform->Forward() * 20.f);
    app.Step();
    VKX_CarControllerV3::OnVKXPlayerCollision.Raise(Player(), hit);
    Player()->rigid->SetVelocity(vec3(0));
    app.Run(0.6f);
    return canvas->DrivingHUD()->rewindButton->Active();
  };
  EXPECT_TRUE(isRewindOffered()) << "after a hard hit";
  const float left = game->gameTime;
  EXPECT_EQ(canvas->DrivingHUD()->timeText->colour.value.g, 0) << "the last seconds are red";
  Player()->rigid->SetVelocity(Player()->transform->Forward() * 30.f);
  CarManager::Instance()->TrackCarPosition();  // the rewind leads to here
  game->RewindGame();
  EXPECT_NEAR(game->gameTime, left + 5, 0.01f) << "a rewind adds five seconds";
  app.Run(0.5f);
  CrossAtOnce(Rival(0));
  app.Run(2.7f);
  EXPECT_LT(glm::length(Player()->rigid->Velocity()), 0.5f) << "the car drives off behind the result";
  app.Run(9.3f);  // longer than the countdown and the remaining time together
  EXPECT_EQ(game->gameState, GameState::MISSION_FAIL);
  EXPECT_EQ(failed, 1);
  EXPECT_EQ(reports, 1);
  EXPECT_FALSE(Player()->canControl);
  EXPECT_LT(glm::length(Player()->rigid->Velocity()), 0.5f);
  game->RewindGame();
  EXPECT_EQ(game->gameState, GameState::MISSION_FAIL) << "a rewind from an ad that ends late changes nothing";
  Leave();
  Begin(Mission(10));
  EXPECT_EQ(game->gameState, GameState::IN_PLAYING) << "the next race isn't affected";
  EXPECT_TRUE(isRewindOffered()) << "also soon after the offer in the last race";
}

// Starts the story and boss races of the first two zones one after the other.
TEST_F(RaceEnds, EveryRaceCanBeStartedFromTheMap) {
  game = GameplayManager::Instance();
  const VKX_Camera& camera = *(new SceneObject("Rig"))->Add<VKX_Camera>();
  const MissionScreen& map = *canvas->missionScreenUI;
  for (const int zone : {0, 1}) {
    player->userData->currentZoneId = zone;
    for (const MissionMarkerType kind : {MissionMarkerType::Story, MissionMarkerType::Boss})
      for (const SharedMission& mission : MissionDataManager::Instance()->GetMissionsByType(kind, zone)) {
        SCOPED_TRACE(mission->titleText);
        const Finally next([&] { player->MissionComplete(zone, *mission, 1); });
        if (mission->mType != MissionType::Race) continue;
        TakeCar(*mission);
        player->SetEnergy(PlayerInfo::maxEnergy);
        game->ChangeState(GameState::IN_MISSION_SCREEN);
        app.Step();
        canvas->missionScreenUI->SelectMission(kind);
        EXPECT_EQ(map.currentMission, mission);
        for (int i = 0; i < 200 && !map.missionInfoPanel->acceptButton->interactable; ++i) app.Step();
        map.missionInfoPanel->acceptButton->Press();
        bool courseShown = false;  // the camera flew over the course
        bool wheelShown = false;   // the camera was beside a wheel during the countdown
        for (int i = 0; i < 400 && game->gameState != GameState::IN_PLAYING; ++i) {
          app.Step(0.05f);
          wheelShown |= camera.cameraMode == CameraMode::WHEEL;
          const RacingTrack* course = game->CurrentTrack();
          courseShown |= course && course->IntroCam->Active();
        }
        EXPECT_EQ(courseShown, kind == MissionMarkerType::Boss);
        EXPECT_EQ(wheelShown, !courseShown);
        EXPECT_TRUE(camera.isRendering) << "the driving camera has to be active again";
        for (const auto& rival : CarManager::Instance()->npcCars)
          if (const vec3 way = rival->transform->WorldPosition() - Rival(0)->transform->WorldPosition(); courseShown)
            EXPECT_LT(glm::dot(way, Player()->transform->Forward()), 1) << "the boss starts from the front";
        EXPECT_EQ(game->gameState, GameState::IN_PLAYING);
        EXPECT_EQ(game->currentMissionData, mission);
        EXPECT_EQ(Player()->carId, player->CurrentCarId());
        const auto* name = Rival(0)->object->GetInChildren<SetUsernameDisplay>();
        EXPECT_EQ(name ? name->usernameText->Words() : "", kind == MissionMarkerType::Boss ? "BOSS" : "");
        Leave();
      }
  }
}

// One message arrives before the start, the other during the race. A window that is due then waits for both.
TEST_F(RaceEnds, MessagesWaitUntilTheRaceIsLeft) {
  const char* const messages[] = {"Your tank is full", "A crate is free"};
  const auto send = [](const char* title) {
    Notification message;
    message.title = title;
    NotificationsManager::LocalNotificationDelivered.Raise(message);
  };
  App::Run([=]() -> Routine {
    co_await Until([] { return GameplayManager::IsIn(GameState::GAME_BEGIN); });
    send(messages[0]);
  });
  Begin(Mission(12));
  app.Run(2.5f);  // until "Let's Go" is gone, which holds back all notices
  send(messages[1]);
  bool opened = false;
  ScreenQueue::OpenWhenFree(ScreenQueue::NewSeason, [&] { opened = true; });
  const GenericInfoMessage& notice = *canvas->genericInfoManager->genericTextMessage;
  for (const bool paused : {false, true}) {
    if (paused) game->PauseTimer();
    app.Run(0.5f);
    EXPECT_FALSE(notice.object->Active()) << paused;
  }
  game->ResumeTimer();
  Leave();
  for (const char* title : messages) {
    EXPECT_TRUE(notice.object->Active());
    EXPECT_EQ(notice.titleText->Words(), title);
    EXPECT_FALSE(opened);
    TimeHold pause;
    pause.Hold();  // a notice also disappears in front of a paused race
    app.Run(3.5f);
  }
  app.Run(1);
  EXPECT_TRUE(opened);
}

TEST_F(RaceEnds, ABossIsIntroducedOnlyInItsOwnRace) {
  Screen::ShowDevice("phone", ScreenOrientation::Portrait);
  Begin(Stage(MissionMarkerType::Boss));
  canvas->IntroduceBoss(*game->currentMissionData);
  app.Run(1);
  const DrivingHUD& hud = *canvas->DrivingHUD();
  const SceneObject& card = *hud.bossCard->object;
  EXPECT_TRUE(card.Active());
  const auto height = [](const SceneObject& part, float share) {
    const Rect& rect = *Rect::Of(&part);
    return rect.ToWorld(vec3(0, rect.Low().y + share * rect.Extent().y, 0)).y;
  };
  EXPECT_GT(height(card, 0), height(*hud.gasImage, 1)) << "the boss card has to be above the pedals";
  Leave();  // while the camera still shows the boss
  Begin(Stage(MissionMarkerType::Story));
  EXPECT_FALSE(card.Active());
}

// A quest may ask for the event of the day before the player has the stars that make its marker appear.
TEST_F(RaceEnds, AHiddenMarkerCannotBePlayed) {
  game = GameplayManager::Instance();
  game->ChangeState(GameState::IN_MISSION_SCREEN);
  app.Run(0.5f);
  MissionScreen& map = *canvas->missionScreenUI;
  map.SelectMission(MissionMarkerType::Event);
  ASSERT_TRUE(map.currentMission);
  EXPECT_NE(map.currentMission->markerType, MissionMarkerType::Event);
}

TEST_F(RaceEnds, TheAcceptButtonShowsWhatIsMissing) {
  using enum MissionMarkerType;
  game = GameplayManager::Instance();
  const Button& accept = *canvas->missionScreenUI->missionInfoPanel->acceptButton;
  const struct {
    MissionMarkerType kind;
    int stars, gas;
    bool tried;
    const char* lacks;
  } cases[] = {{Boss, 0, 10, false, "<sprite=star> 0/3"},
               {Story, 0, 0, false, "<sprite=gas> 0/1"},
               {Story, 0, 1, false, ""},
               {Event, 3, 0, false, ""},
               {Event, 3, 0, true, "<sprite=attempt> 0/1"}};
  for (const auto& c : cases) {
    while (player->GetCarLevel(0) < c.stars) player->UpgradeCarPart(0, player->CheapestPartName(0), true);
    player->SetEnergy(c.gas);
    if (c.tried) player->PlayMission(canvas->missionScreenUI->currentMission, MissionPlayableReason::FreePlayable);
    game->ChangeState(GameState::IN_MISSION_SCREEN);
    canvas->missionScreenUI->SelectMission(c.kind);
    for (int i = 0; i < 200 && !accept.interactable; ++i) app.Step();
    EXPECT_EQ(accept.aside, c.lacks);
    EXPECT_EQ(accept.look, *c.lacks ? "normal" : "next") << c.lacks;
  }
}

// If two cars are less than ten metres apart, the player can't tell which one is ahead, so either place is right.
TEST_F(RaceEnds, TheShownPlaceMatchesTheRoad) {
  constexpr float level = 10;                      // metres
  constexpr int sprint = 10, laps = 11, drag = 6;  // courses
  app.Run(2);                                      // the game starts in the garage
  for (const int course : {sprint, laps, drag}) {
    SCOPED_TRACE(course);
    Begin(Mission(course));
    ASSERT_EQ(game->gameState, GameState::IN_PLAYING);
    VKX_CarControllerV3& me = *Player();
    const PaceDriver::Path way = PaceDriver::Course(*track, me);
    PaceDriver driver(me, way, 0.85f);
    app.Run(3);  // the others start first, so the player has to overtake them
    const auto ahead = [&](const VKX_CarControllerV3& rival) {
      const float apart =
          way.line.Nearest(rival.transform->WorldPosition()) - way.line.Nearest(me.transform->WorldPosition());
      return course == laps ? std::remainder(apart, way.line.Length()) : apart;
    };
    int best = 1, worst = 1;
    for (int step = 1; game->gameState == GameState::IN_PLAYING && !GoalLine::raceFinishProcessing; ++step) {
      driver.Drive(Time::fixedStep).Press(me);
      app.Step();
      if (step % 10 != 0) continue;
      best = worst = 1;
      for (const auto& rival : CarManager::Instance()->npcCars) {
        best += ahead(*rival) > level;
        worst += ahead(*rival) > -level;
      }
      const int shown = std::stoi(canvas->DrivingHUD()->racePositionText->Words());
      EXPECT_GE(shown, best) << game->gameTime;
      EXPECT_LE(shown, worst) << game->gameTime;
      const Colour& colour = canvas->DrivingHUD()->racePositionText->colour.value;
      EXPECT_EQ(colour.b < 0.5f, shown == 1) << "only first place is gold";
    }
    EXPECT_GE(game->playerFinishPosition, best) << "the result";
    EXPECT_LE(game->playerFinishPosition, worst) << "the result";
    app.Run(1);
  }
}

// On every course with two laps, a player gains no lap by reversing over the line, by spinning on it, or by paying for
// a rewind to before it, and wins after two full laps.
TEST_F(RaceEnds, EachLapCountsOnce) {
  int courses = 0;
  for (const TrackData& course : TrackData::All()) {
    if (course.laps != 2) continue;
    ++courses;
    SCOPED_TRACE(course.number);
    completed = failed = 0;
    player->SetDiamond(100);
    Begin(Mission(course.number, {{ConditionType::Time, 200}}));
    ASSERT_EQ(track->requiredLaps, 2);
    const auto crossAt = [&](int lap, const char* when) {
      constexpr float before = 30;  // metres
      CrossAtOnce(Player());
      EXPECT_EQ(track->playerCurrentLap, lap) << when;
      EXPECT_TRUE(canvas->DrivingHUD()->lapCounterText->object->Active());
      EXPECT_EQ(canvas->DrivingHUD()->lapCounterText->Words(), fmt::format("LAP {}/2", std::min(lap + 1, 2))) << when;
      const quat heading = line->transform->WorldRotation();
      Player()->transform->SetWorldPose(line->transform->WorldPosition() + heading * vec3(0, 0.6f, -before), heading);
      app.Run(3);
    };
    crossAt(0, "backwards from the grid");
    PassWaypoints();
    app.Run(6);
    crossAt(1, "first lap");
    canvas->ShowRewindPopup();
    canvas->popupAskRewind->Get<RacePrompt>()->Purchase();
    EXPECT_EQ(player->Diamond(), 100 - canvas->popupAskRewind->Get<RacePrompt>()->cost);
    canvas->popupMessage->okButton->Press();
    app.Run(8);
    EXPECT_EQ(track->playerCurrentLap, 0) << "the rewind leads back to before the line";
    EXPECT_EQ(canvas->DrivingHUD()->lapCounterText->Words(), "LAP 1/2");
    crossAt(1, "first lap once more");
    crossAt(1, "a spin on the line");
    EXPECT_EQ(completed + failed, 0);
    PassWaypoints();
    crossAt(2, "second lap");
    app.Run(2);
    EXPECT_EQ(completed, 1);
    Leave();
  }
  EXPECT_GT(courses, 0);
  Begin(Mission(10));
  EXPECT_FALSE(canvas->DrivingHUD()->lapTracking->Active()) << "a sprint has no lap counter";
}

TEST_F(RaceEnds, TheLastBossLeadsToTheNextZone) {
  const std::vector<SharedMission> bosses =
      MissionDataManager::Instance()->GetMissionsByType(MissionMarkerType::Boss, 0);
  for (size_t i = 0; i + 2 < bosses.size(); ++i) player->MissionComplete(0, *bosses[i], 1);
  for (const bool last : {false, true}) {
    Begin(bosses[bosses.size() - (last ? 1 : 2)]);
    for (int lap = track->requiredLaps; lap > 0; --lap) {
      PassWaypoints();
      CrossAtOnce(Player());
      app.Run(6);  // until the result can be closed
    }
    ASSERT_EQ(Shown(), canvas->missionCompletePopUp.Get());
    EXPECT_EQ(canvas->missionCompletePopUp->rewardsPanel->keyAmount->Words(), last ? "+10" : "+60") << "keys";
    canvas->missionCompletePopUp->OnNextButtonClick();
    app.Run(0.5f);
    EXPECT_EQ(game->gameState, last ? GameState::IN_MISSION_SCREEN : GameState::IN_GARAGE);
    EXPECT_EQ(canvas->popupMessage->object->Active(), last) << "a message announces the next zone";
  }
  canvas->popupMessage->okButton->Press();
  EXPECT_EQ(player->CurrentZoneId(), 1);
}

// The game was closed on the result of the last boss, and the player goes back to restart a race.
TEST_F(RaceEnds, TheMessageAboutAZoneWaitsForTheMap) {
  for (const SharedMission& boss : MissionDataManager::Instance()->GetMissionsByType(MissionMarkerType::Boss, 0))
    player->MissionComplete(0, *boss, 1);
  GameplayManager::Instance()->ChangeState(GameState::IN_MISSION_SCREEN);
  canvas->missionScreenUI->OnPreviousZoneClick();
  Begin(Stage(MissionMarkerType::Story));
  for (const GameState end : {GameState::MISSION_RESTART, GameState::GAME_END}) {
    game->ChangeState(end, GameStateData::ToMap());
    EXPECT_EQ(canvas->popupMessage->object->Active(), end == GameState::GAME_END) << "a restart would close it unseen";
  }
}

// Runs two races, because the buttons also have to work in the second one.
TEST_F(RaceEnds, HudButtonsWork) {
  const VKX_Camera& view = *(new SceneObject("Rig"))->Add<VKX_Camera>();
  const DrivingHUD& display = *canvas->DrivingHUD();
  PauseMenu& pause = *canvas->object->GetInChildren<PauseMenu>(Inactive::Include);
  const auto press = [&](const char* name) {
    Button& button = *display.object->Child(name)->Get<Button>();
    EXPECT_TRUE(button.object->Active()) << name;
    button.Press();
    app.Run(0.1f);
  };
  const auto burn = [&] {
    Input::SetKey("F", true);
    app.Run(0.2f);
    Input::SetKey("F", false);
  };
  for (int race = 0; race < 2; ++race) {
    SCOPED_TRACE(race);
    player->SetDiamond(player->NosCost(0));
    player->PurchaseNos(0);
    Begin(Stage(MissionMarkerType::Story));
    app.Run(0.5f);
    EXPECT_FALSE(display.rewindButton->Active());
    EXPECT_EQ(view.cameraMode, CameraMode::TPS);
    press("View");
    EXPECT_EQ(view.cameraMode, CameraMode::FPS) << "the View button switches to the hood camera";
    Player()->transform->SetWorldRotation(Player()->transform->WorldRotation() * FromEuler({0, 0, 90}));
    press("Reset");
    EXPECT_GT(Player()->transform->Up().y, 0.98f) << "the car is back on its wheels";

    burn();
    app.Run(1);
    EXPECT_LT(display.nosBar->Value(), 0.8f) << "the nitro tank empties";
    for (const bool taken : {false, true}) {
      canvas->ShowRewindButton();
      app.Run(0.5f);
      if (taken) press("Rewind");
      EXPECT_EQ(canvas->popupAskRewind->Active(), taken);
      app.Run(4);
      EXPECT_FALSE(display.rewindButton->Active()) << "a rewind is offered only for a moment";
    }
    canvas->popupAskRewind->Get<RacePrompt>()->OnCloseButton();
    app.Run(12);  // the nitro tank refills
    const Text& price = *display.object->GetInChildren<VKX_MobileButtons>()->nosText;
    EXPECT_TRUE(price.object->Active() && price.Words().ends_with(std::to_string(player->NosCost(0))));
    burn();
    EXPECT_EQ(canvas->genericInfoManager->genericTextMessage->titleText->Words(), "Not Enough Diamonds!");

    canvas->ShowRewindButton();
    canvas->ShowCountDownText("2", 1, Colour());
    press("Pause");
    EXPECT_TRUE(pause.object->Active());
    EXPECT_FALSE(display.rewindButton->Active() || canvas->countDownText->IsShowingText() ||
                 canvas->genericInfoManager->genericTextMessage->object->Active())
        << "nothing may cover the pause menu";
    EXPECT_EQ(pause.retryCost->gasAmount->Words(), std::to_string(game->currentMissionData->cost.value));
    pause.ResumeGame();
    app.Run(4);
    canvas->ShowRewindButton();
    app.Run(0.5f);
    EXPECT_EQ(display.rewindButton->Get<Group>()->alpha, 1) << "also after an offer that was taken or hidden";
    for (const bool shown : {false, true}) display.object->SetActive(shown);
    EXPECT_FALSE(display.rewindButton->Active()) << "its time can't run out while the HUD is hidden";
    Leave();
  }
}

TEST_F(RaceEnds, NitroBoughtInARaceWithoutNitroWorks) {
  player->SetDiamond(20);
  Begin(Mission(12));
  VKX_CarControllerV3& car = *Player();
  EXPECT_FALSE(car.nosEnabled) << "the race has to start without nitro";
  PopupAskNos::OfferNitro();
  EXPECT_FALSE(canvas->popupAskNos->Active()) << "only a notice says that there is no nitro";
  canvas->ShowNosPopup();
  canvas->popupAskNos->Get<RacePrompt>()->Purchase();
  canvas->popupMessage->okButton->Press();
  app.Run(0.2f);
  Input::SetKey("F", true);
  app.Run(0.2f);
  Input::SetKey("F", false);
  EXPECT_TRUE(car.IsNitroBurning());
  EXPECT_EQ(player->Diamond(), 0);
}

TEST_F(RaceEnds, DrivingKeysNeverBuyNitro) {
  player->SetDiamond(20);
  Begin(Mission(12, {{ConditionType::AllowNOS, 1}}));
  VKX_CarControllerV3& car = *Player();
  car.nosEnabled = car.useNOS = false;
  const SceneObject& offer = *canvas->popupAskNos;
  const auto press = [&](const char* key) {
    for (const bool down : {true, false}) {
      Input::SetKey(key, down);
      app.Step();
    }
  };
  car.rigid->SetVelocity(car.transform->Forward() * 30.f);
  app.Run(0.1f);
  PopupAskNos::OfferNitro();
  EXPECT_FALSE(offer.Active()) << "nothing is offered while the car is moving";
  car.rigid->Halt();
  PauseMenu& pause = *canvas->DrivingHUD()->pauseMenu;
  for (const bool paused : {true, false}) {
    pause.UpdateSetActive(paused);
    app.Run(0.1f);
    PopupAskNos::OfferNitro();
    ASSERT_NE(offer.Active(), paused);
  }
  for (const char* key : {"Return", "Space", "Return", "Pad A"}) press(key);
  app.Run(1);
  for (const char* key : {"Space", "W", "Left", "F", "Space"}) {
    press(key);
    app.Run(0.3f);
  }
  EXPECT_EQ(player->Diamond(), 20);
  for (const char* key : {"Down", "Return", "Return"}) {
    press(key);
    app.Run(0.5f);
  }
  EXPECT_EQ(player->Diamond(), 0) << "the arrow key has moved the focus to the button";
}

TEST_F(RaceEnds, ABeatenPlayerStillCrossesTheFinishLine) {
  Begin(Stage(MissionMarkerType::Boss));
  PassWaypoints();
  VKX_CarControllerV3& car = *Player();
  const quat heading = track->goalPoint->WorldRotation();
  const vec3 goal = track->goalPoint->WorldPosition(), ahead = heading * vec3(0, 0, 1);
  const auto left = [&] { return glm::dot(goal - car.transform->WorldPosition(), ahead); };  // metres
  car.transform->SetWorldPose(goal + heading * vec3(4, 0.6f, -25), heading);
  car.rigid->SetVelocity(ahead * 22.f);
  app.Step();
  CrossAtOnce(Rival(0));
  for (int i = 0; i < 200 && car.canControl; ++i) app.Step();
  EXPECT_FALSE(car.canControl);
  EXPECT_LT(left(), 1);
  EXPECT_GT(left(), -10);
}

TEST_F(RaceEnds, ACarThatLosesWhileReversingStops) {
  Begin(Stage(MissionMarkerType::Story));
  VKX_CarControllerV3& me = *Player();
  Input::SetKey("S", true);
  app.Run(3);
  ASSERT_EQ(me.direction, -1);
  for (size_t i = 0; i < track->carAIControllers.size(); ++i) CrossAtOnce(Rival(i));
  app.Run(2.5f);
  EXPECT_LT(me.speed, 5);
}

// There is also music when the same race is driven again, and it stops when the player leaves.
TEST_F(RaceEnds, EachRaceHasSuitableMusic) {
  CopyObject(Template::Load("audio_manager"));
  const RaceMusic& music = *canvas->DrivingHUD()->Get<RaceMusic>();
  const struct {
    const char* what;
    SharedMission mission;
    std::vector<std::string> pieces;
  } cases[] = {{"by day", Mission(10), music.day},
               {"again", Mission(10), music.day},
               {"by night", Mission(13), music.night},
               {"a boss", Stage(MissionMarkerType::Boss), music.boss},
               {"a ride without rivals", FreeRide(), music.ride}};
  const auto heard = [](const std::vector<std::string>& pieces) {
    int count = 0;
    for (const std::string& piece : pieces) count += Sound::CountPlaying(piece);
    return count;
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Begin(c.mission);
    EXPECT_EQ(heard(c.pieces), 1);
    EXPECT_EQ(heard(music.day) + heard(music.night) + heard(music.boss) + heard(music.ride), 1);
    ShowPart(canvas->inGameUI, false);  // as behind the result of a live race
    EXPECT_EQ(heard(c.pieces), 0);
    canvas->SwitchToGameplay();
    EXPECT_EQ(heard(c.pieces), 1) << "the music returns when the player drives on";
    game->ChangeState(GameState::GAME_END, GameStateData::ToMap());
    app.Run(0.5f);
    EXPECT_EQ(heard(c.pieces), 0);
  }
}

}  // namespace
