// What keeps a race close: rivals that wait or catch up, slipstream, easier bosses; and which laps count.
#include "engine/draw/TrailRenderer.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "game/driving/missions/rivals/AITelemetry.h"
#include "game/driving/missions/rivals/PitySystem.h"
#include "game/driving/missions/rivals/SlipstreamController.h"
#include "game/driving/missions/rivals/SlipstreamVFX.h"
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/game/driving/gameplay/RaceFixture.h"

namespace {

using Layer = VKX_AIRacingEnhancements;
using State = Layer::CatchUpState;
using Condition = ConditionType;

// A race that is under way. Tests place the cars and call the layer directly.
struct RaceLayer : RaceFixture {
  Layer* rival = nullptr;

  void Start(const std::shared_ptr<MissionData>& mission) {
    app.Run(2);
    Begin(mission);
    rival = Rival(0)->Get<Layer>();
    for (int i = 0; i < 1000 && !rival->IsRacing(); ++i) app.Step();
    rival->raceStartTime = Time::now - 60;  // the launch is over
  }
  // Places a car by its distance to the right of the player and ahead, in metres.
  void Place(VKX_CarControllerV3* car, float right, float ahead) {
    Transform& player = *Player()->transform;
    car->transform->SetWorldPose(player.ToWorld({right, 0, ahead}), player.WorldRotation());
  }
  // Waypoints decide who leads, so that places on the grid don't matter.
  void Lead(bool rivalLeads) {
    rival->playerWaypointsPassed = rivalLeads ? 0 : 50;
    Rival(0)->Get<VKX_AICarController>()->totalWaypointPassed = rivalLeads ? 50 : 0;
  }
  float SettledValue(float& value) {  // once it has reached its target
    for (int i = 0; i < 500; ++i) rival->OnLateUpdate();
    return value;
  }
};

TEST_F(RaceLayer, RivalsCatchUpFasterTheFartherTheyAreBehind) {
  Start(Mission(10, {{Condition::AISpeedMod, 1.f}}));
  rival->enableSlipstream = rival->enableSmartBoost = false;
  rival->catchUpLightDistance = 20;
  rival->catchUpModerateDistance = 40;
  rival->maxCatchUpSpeedMult = 1.2f;
  rival->catchUpModerateIntensity = 0.5f;
  const float own = rival->originalMaxSpeed;
  Lead(false);
  // The level changes by one per frame. Each level starts at its distance, and ends below three quarters of that.
  const struct {
    float behind;
    State state;
    float speed;
  } steps[] = {{50, State::Light, 1.05f},   {50, State::Moderate, 1.1f}, {50, State::Moderate, 1.1f},
               {31, State::Moderate, 1.1f}, {29, State::Light, 1.05f},   {14, State::None, 1},
               {500, State::Light, 1.05f}};
  for (const auto& step : steps) {
    Place(Rival(0), 0, -step.behind);
    rival->OnLateUpdate();
    EXPECT_EQ(rival->currentCatchUpState, step.state) << step.behind;
    EXPECT_NEAR(rival->targetSpeedMult, step.speed, 1e-4f) << step.behind;
  }
  EXPECT_NEAR(SettledValue(Rival(0)->maxspeed), own * 1.2f, 0.1f) << "500 m behind, the rival gets the full boost";

  Lead(true);
  EXPECT_NEAR(SettledValue(Rival(0)->maxspeed), own * std::min(145 / own, 1.f), 0.1f)
      << "a leading rival waits, but not below 145 km/h";
  EXPECT_EQ(rival->currentCatchUpState, State::None);
  rival->StopRacing();
  EXPECT_EQ(Rival(0)->maxspeed, own);
}

TEST_F(RaceLayer, RivalsAreFasterIfThePlayersCarIsTooWeak) {
  const struct {
    int tier, upgrade, deficit;
    float speed, handicap;
  } cases[] = {{0, 0, 0, 1, 0.65f}, {0, 3, 3, 1.26f, 0.94f}, {1, 0, 8, 1.4f, 1}};
  for (const auto& c : cases) {
    const auto mission = Mission(10, {{Condition::AIRaceStartHandicap, 0.65f}, {Condition::AISpeedMod, 1.f}});
    mission->npcAIConfigs[1] = {{Condition::AISpeedMod, 1.2f}};
    mission->requires_ = {{UpgradeType::Tier, c.tier}, {UpgradeType::Upgrade, c.upgrade}};
    Start(mission);
    EXPECT_EQ(rival->playerUpgradeDeficit, c.deficit);
    EXPECT_NEAR(rival->upgradeDifficultySpeedScale, c.speed, 1e-4f);
    EXPECT_NEAR(rival->raceStartHandicap, c.handicap, 1e-4f);
    EXPECT_NEAR(Rival(1)->Get<Layer>()->baseSpeedMultiplier / rival->baseSpeedMultiplier, 1.2f, 1e-4f)
        << "the rival's own setting still counts";
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

TEST_F(RaceLayer, RivalsDriveOnWithoutThePlayersCar) {
  Start(Mission(10));
  rival->OnLateUpdate();
  Destroy(Player()->object);
  rival->OnLateUpdate();
  EXPECT_GT(Rival(0)->Get<VKX_AICarController>()->pace, 0);
}

TEST_F(RaceLayer, RivalsDefendOnlyAgainstCarsBehindThem) {
  Start(Mission(10));
  Lead(true);
  Place(Rival(0), 0, 200);
  Place(Rival(2), 0, -200);
  for (const bool behind : {true, false}) {
    Place(Rival(1), 2, behind ? 180 : 220);
    Rival(1)->Get<VKX_AICarController>()->totalWaypointPassed = behind ? 10 : 90;
    Rival(1)->Get<Layer>()->OnLateUpdate();
    rival->lastDefendingCheckTime = -1;
    rival->targetLaneOffset = 0;
    rival->OnLateUpdate();
    EXPECT_EQ(rival->isDefending, behind);
    if (behind)
      EXPECT_FLOAT_EQ(rival->targetLaneOffset, 1.4f) << "2 m to the side, but no farther than the rival's lane";
  }
}

TEST_F(RaceLayer, TheSlipstreamOfACarAheadRaisesTheTopSpeed) {
  Preferences::SetInt("experiment-ENABLESLIPSTREAMVFX-lastValue", 1);
  QvGameManager* settings = (new SceneObject("Start"))->Add<QvGameManager>();
  settings->SetEnabled(false);
  settings->IsOfflineMode = true;
  Start(Mission(10));
  auto* slipstream = Player()->Get<SlipstreamController>();
  ASSERT_TRUE(slipstream);
  const struct {
    const char* where;
    float right, ahead, speed;
    bool turned;
    float strength;
  } cases[] = {{"in front", 0, 38.5f, 90, false, 0.5f},
               {"in front, nearly standing", 0, 38.5f, 4, false, 0},
               {"too near", 0, 1, 90, false, 0},
               {"too far", 0, 80, 90, false, 0},
               {"coming towards the player", 0, 38.5f, 90, true, 0},
               {"behind", 0, -20, 90, false, 0},
               {"beside", 20, 5, 90, false, 0}};
  for (const auto& c : cases) {
    Place(Rival(0), c.right, c.ahead);
    if (c.turned) Rival(0)->transform->SetWorldRotation(LookRotation(-Player()->transform->Forward()));
    Rival(0)->speed = c.speed;
    EXPECT_NEAR(slipstream->GetSlipstreamStrengthBehind(*Rival(0)), c.strength, 0.01f) << c.where;
  }

  const float own = Player()->maxspeed;
  slipstream->SetTargets({Player(), Rival(0)});
  Player()->speed = Rival(0)->speed = 90;
  const auto drive = [&](float ahead) {
    Place(Rival(0), 0, ahead);
    for (int i = 0; i < 500; ++i) slipstream->OnLateUpdate();
    return Player()->maxspeed;
  };
  const auto trails = [&] {
    return std::ranges::count_if(Rival(0)->object->AllInChildren<TrailRenderer>(),
                                 [](const TrailRenderer* trail) { return trail->emitting; });
  };
  EXPECT_NEAR(drive(38.5f), own * 1.375f, 1);
  EXPECT_EQ(trails(), 2) << "trails behind the lamps of the car ahead";
  const ParticleSystem& air = *Player()->object->GetInChildren<SlipstreamVFX>()->speedLinesParticle;
  EXPECT_TRUE(air.emitting);
  EXPECT_NEAR(drive(200), own, 0.1f) << "without a car ahead, the top speed is normal again";
  EXPECT_EQ(trails(), 0);
  EXPECT_FALSE(air.emitting);
}

// Compares two seconds on the drag strip, 15 metres behind another car, with the same two seconds alone.
TEST_F(RaceLayer, ASlipstreamNeverCostsSpeed) {
  Start(Mission(6));
  VKX_CarControllerV3& me = *Player();
  auto* slipstream = me.Get<SlipstreamController>();
  const vec3 from = me.transform->WorldPosition();
  const quat heading = me.transform->WorldRotation();
  const float own = me.maxspeed;
  const auto speedAfter = [&](float share, bool towed) {  // km/h
    slipstream->SetEnabled(towed);
    me.transform->SetWorldPose(from, heading);
    me.rigid->SetAngularVelocity(vec3(0));
    me.rigid->SetVelocity(heading * vec3(0, 0, share * own / 3.6f));
    me.currentGear = std::min(int(share * float(me.totalGears)), me.totalGears - 1);
    for (int i = 0; i < 100; ++i) {
      me.gasInput = 1;
      me.steerInput = 0;
      Place(Rival(0), 0, 15);
      Rival(0)->rigid->SetVelocity(me.rigid->Velocity());
      app.Step();
    }
    return me.speed;
  };
  speedAfter(0.3f, false);  // the first run includes the push off the line
  for (const float share : {0.3f, 0.5f, 0.7f, 0.9f}) {
    const float alone = speedAfter(share, false), towed = speedAfter(share, true);
    EXPECT_GE(towed - alone, share == 0.9f ? 5.f : -0.3f) << share << ": " << alone << " alone";
  }
  slipstream->SetEnabled(false);
  EXPECT_EQ(me.maxspeed, own);
}

TEST_F(RaceLayer, RivalsDoNotPushAPlayerAtTheStart) {
  app.Run(2);
  for (int start = 0; start < 10; ++start) {
    Random::Seed(uint64_t(start) + 1);
    Begin(Mission(10));
    Transform& car = *Player()->transform;
    const vec3 from = car.WorldPosition(), right = car.Right();
    float aside = 0;
    for (int i = 0; i < 190; ++i) {  // up to the first bend
      Player()->gasInput = 1;
      app.Step();
      aside = std::max(aside, std::abs(glm::dot(car.WorldPosition() - from, right)));
      if (i == 150) EXPECT_GT(Player()->speed, 30);
    }
    EXPECT_LT(aside, 1) << "pushed by a rival, start " << start;
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

TEST_F(RaceLayer, ARivalsLapCountsOnce) {
  Start(Mission(11));
  auto* driver = Rival(0)->Get<VKX_AICarController>();
  const int waypoints = int(track->wayPointsContainer->waypoints.size());
  for (const auto& [passed, laps] : {std::pair(waypoints, 1), {waypoints + 1, 1}, {2 * waypoints, 2}}) {
    driver->totalWaypointPassed = passed;
    track->OnAICrossedFinishLine(driver);
    EXPECT_EQ(track->GetAICurrentLap(driver), laps) << passed;
  }
}

TEST_F(RaceLayer, ARespawnBeforeTheLineGainsNoLap) {
  Start(Mission(11));
  auto* tracker = Player()->Get<WayPointTracker>();
  const int waypoints = tracker->MaxWayPoints();
  const auto passedAt = [&](int waypoint) {
    tracker->SetCurrentWaypoint(waypoint);
    rival->OnLateUpdate();
    return rival->playerWaypointsPassed;
  };
  const float before = passedAt(5);
  EXPECT_EQ(passedAt(3), before - 2);
  passedAt(waypoints - 1);
  track->OnPlayerCrossedFinishLine(tracker);
  EXPECT_EQ(passedAt(0), before - 5 + float(waypoints)) << "over the line";
  track->SetPlayerLaps(0);
  EXPECT_EQ(passedAt(waypoints - 1), before - 6 + float(waypoints)) << "put back to before the line";
}

TEST_F(RaceLayer, ThePlayersLapCountsOnlyIfDriven) {
  Start(Mission(11));
  auto* tracker = Player()->Get<WayPointTracker>();
  const int waypoints = tracker->MaxWayPoints();
  const struct {
    const char* what;
    int waypoint, laps;  // the next waypoint at the line, and the laps afterwards
  } cases[] = {{"back over the line from the grid", 0, 0},
               {"turned round in the first bend", 1, 0},
               {"a full lap", waypoints - 1, 1},
               {"spun on the line after a lap", 0, 1}};
  for (const auto& c : cases) {
    tracker->SetCurrentWaypoint(c.waypoint);
    EXPECT_FALSE(track->OnPlayerCrossedFinishLine(tracker)) << c.what;
    EXPECT_EQ(track->playerCurrentLap, c.laps) << c.what;
  }

  // A player who is put back to before the line has to finish that lap again, but already has all its waypoints.
  CarManager& cars = *CarManager::Instance();
  cars.CancelCarPositionTracking();
  track->SetPlayerLaps(0);
  tracker->SetCurrentWaypoint(waypoints - 1);
  cars.RecordCarPosition();
  EXPECT_FALSE(track->OnPlayerCrossedFinishLine(tracker));
  cars.SetCarToRewindPoint();
  app.Run(4);
  EXPECT_EQ(track->playerCurrentLap, 0);
  EXPECT_EQ(tracker->currentWaypoint(), waypoints - 1);
}

TEST_F(RaceFixture, RepeatedLossesMakeABossEasierUntilItIsBeaten) {
  const auto boss = Mission(10, {{Condition::PityEnabled, 1.f}});
  boss->markerType = MissionMarkerType::Boss;
  boss->MissionNumber = 3;
  const auto speed = [&](const MissionData& mission) {
    AIDifficultyConfig config;
    config.speedMultiplier = 1;
    PitySystem::ApplyPityReduction(mission, config);
    return config.speedMultiplier;
  };
  for (int lost = 0; lost < 3; ++lost) {
    EXPECT_EQ(speed(*boss), 1) << lost;
    PitySystem::OnBossRaceFailed(*boss);
  }
  EXPECT_FLOAT_EQ(speed(*boss), 0.65f);

  const struct {
    const char* what;
    Condition key;
    float value, speed;
  } cases[] = {{"disabled", Condition::PityEnabled, 0, 1},
               {"not lost often enough", Condition::PityFailThreshold, 4, 1},
               {"any threshold below 1 means after the first loss", Condition::PityFailThreshold, -2, 0.65f},
               {"the speed is never negative", Condition::PityDifficultyReduction, 1.5f, 0}};
  for (const auto& c : cases) {
    MissionData other = *boss;
    other.conditions[c.key] = c.value;
    EXPECT_FLOAT_EQ(speed(other), c.speed) << c.what;
  }

  MissionData story = *boss;
  story.markerType = MissionMarkerType::Story;
  PitySystem::OnBossRaceFailed(story);
  EXPECT_EQ(PitySystem::GetCurrentFailCount(story), 0);
  PitySystem::OnBossRaceWon(*boss);
  EXPECT_EQ(speed(*boss), 1);
}

TEST(Telemetry, KeepsAndExportsOneRecordPerCar) {
  TestApp app;
  auto* telemetry = (new SceneObject)->Add<AITelemetry>();
  (new SceneObject)->Add<AITelemetry>();
  app.Step();
  EXPECT_EQ(FindAll<AITelemetry>().size(), 1u) << "a second instance removes itself";
  for (const char* car : {"B", "A", "B"}) AITelemetry::Instance()->RegisterAI(car);
  EXPECT_EQ(telemetry->GetAIData("B")->currentPosition, 1);
  EXPECT_EQ(telemetry->GetAIData("A")->currentPosition, 2);

  telemetry->StartRace();
  std::vector<std::string> said;
  const int hook = AddLogHook([&](LogLevel, const std::string& text, const std::string&) { said.push_back(text); });
  telemetry->EndRace();
  RemoveLogHook(hook);
  ASSERT_EQ(said.size(), 4u);
  EXPECT_EQ(said[2],
            "[AITelemetry] P0 B: Boosts=0, Overtakes=0/0, Teleports=0, Collisions=0, PositionChanges=0, "
            "SlipstreamTime=0.0s");
  telemetry->ExportToJson("race.json");
  const Json written = Files::ReadJson(Files::DataFolder() / "AITelemetry/race.json");
  EXPECT_EQ(written.at("aiData").at(1).at("carName"), "A");
}

}  // namespace
