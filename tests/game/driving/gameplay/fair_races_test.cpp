// A race is fair if a good player usually wins it, a weak one rarely does, and everybody has company on the road.
// `bench/run fairness` measures all races.
#include <gtest/gtest.h>

#include "tests/game/driving/gameplay/RaceMeter.h"

namespace {

struct FairRaces : testing::Test, RaceMeter {
  void SetUp() override { StartUp(); }
};

TEST_F(FairRaces, GoodPlayersWinAndSlowOnesRarelyDo) {
  app.Run(2);  // the game starts in the garage
  const struct {
    int zone;
    MissionMarkerType kind;
    size_t track;
  } samples[] = {
      {0, MissionMarkerType::Story, 12}, {1, MissionMarkerType::Boss, 23}, {1, MissionMarkerType::Story, 21}};
  for (const auto& sample : samples) {
    SharedMission mission;
    for (const SharedMission& race : Races(sample.zone))
      if (!mission && race->markerType == sample.kind &&
          size_t(race->Condition(ConditionType::TrackId)) == sample.track)
        mission = race;
    ASSERT_TRUE(mission);
    TakeCar(*mission);
    int slowWins = 0;
    std::set<std::tuple<float, float, float>> courses;
    for (const uint32_t seed : {1u, 2u, 3u}) {
      const Outcome good = Measure(mission, seed, 1), slow = Measure(mission, seed, 0.8f);
      EXPECT_EQ(good.place, 1) << mission->titleText << " " << seed;
      EXPECT_LT(good.ahead, 8) << mission->titleText << " " << seed;
      slowWins += slow.place == 1;
      for (const Outcome& outcome : {good, slow}) {
        courses.insert({outcome.ahead, outcome.spread, outcome.stood});
        EXPECT_GT(outcome.company, 0.66f) << mission->titleText << " " << seed;
        EXPECT_LT(outcome.stood, 5) << mission->titleText << " " << seed;
        EXPECT_LT(outcome.hidden, 1) << mission->titleText << " " << seed;
      }
    }
    constexpr float late = 4.5f;  // seconds
    if (sample.kind == MissionMarkerType::Boss)
      EXPECT_LT(Measure(mission, 1, 1, late).hidden, 1) << "after a late start";
    EXPECT_LE(slowWins, 1) << mission->titleText;
    EXPECT_EQ(courses.size(), 6u) << "every race should be different";
  }
}

TEST_F(FairRaces, RivalsAreFastAtTheEndOfADragRace) {
  app.Run(2);  // the game starts in the garage
  int strips = 0;
  for (const SharedMission& race : Races(0))
    if (RacingTrack::IsDragLevel(int(race->Condition(ConditionType::TrackId)))) {
      ++strips;
      TakeCar(*race);
      EXPECT_GT(Measure(race, 1, 1).fastest, 165);  // its car is like the player's, who drives flat out
    }
  EXPECT_GT(strips, 0);
}

TEST_F(FairRaces, TheLeadKeepsChangingInADuel) {
  app.Run(2);  // the game starts in the garage
  const SharedMission duel = Races(0)[0];
  TakeCar(*duel);
  for (const float pace : {0.8f, 1.f}) EXPECT_GE(Measure(duel, 1, pace).changes, 10) << pace;
}

TEST_F(FairRaces, ABossForgivesOnlyAShortDelayAtTheStart) {
  app.Run(2);  // the game starts in the garage
  const SharedMission boss = Races(0)[2];
  TakeCar(*boss);
  const auto wins = [&](float late) {  // seconds
    int won = 0;
    for (const uint32_t seed : {4u, 5u, 6u}) won += Measure(boss, seed, 1, late).place == 1;
    return won;
  };
  EXPECT_GT(wins(2), 0);
  EXPECT_EQ(wins(6), 0);
}

// A player who has crashed while leading doesn't hold up the rivals behind.
TEST_F(FairRaces, RivalsOvertakeAStoppedPlayer) {
  constexpr float drivingTime = 10, timeout = 150;  // seconds
  app.Run(2);                                       // the game starts in the garage
  for (const SharedMission& mission : {Races(0)[1], Races(2)[2]}) {
    TakeCar(*mission);
    Random::Seed(1);
    Begin(mission);
    OpenZones();
    GoalLine::raceFinishProcessing = true;  // so that no finish ends the race
    VKX_CarControllerV3& me = *Player();
    PaceDriver driver(me, PaceDriver::Course(*track, me), 1);
    const int rivals = int(track->carAIControllers.size());
    const double started = Time::now;
    const auto now = [&] { return float(Time::now - started); };
    while (track->FinishedCount() < rivals && now() < timeout) {
      const PaceDriver::Pedals stopping{0, 0, float(me.speed > 5)};
      (now() < drivingTime ? driver.Drive(Time::fixedStep) : stopping).Press(me);
      game->gameTime = 60;  // seconds left, so that time never runs out
      app.Step();
    }
    EXPECT_EQ(track->FinishedCount(), rivals) << mission->titleText;
    GoalLine::raceFinishProcessing = false;
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

TEST_F(FairRaces, RivalsDoNotKeepPushingAStoppedPlayer) {
  constexpr float longest = 2.2f, standingTime = 10;  // seconds
  constexpr float touchDistance = 5.2f;               // metres ahead, from middle to middle
  constexpr float aside = 1.9f;                       // metres to the side
  constexpr float slow = 20;                          // km/h
  app.Run(2);                                         // the game starts in the garage
  for (const auto& [race, drivingTime] : {std::pair{2, 9.f}, {3, 9.f}}) {
    const SharedMission mission = Races(0)[race];
    TakeCar(*mission);
    Random::Seed(uint32_t(drivingTime));
    Begin(mission);
    OpenZones();
    GoalLine::raceFinishProcessing = true;  // so that no finish ends the race
    VKX_CarControllerV3& me = *Player();
    PaceDriver driver(me, PaceDriver::Course(*track, me), 0.9f);
    const double started = Time::now;
    std::map<const VKX_AICarController*, float> pushes;  // seconds
    for (float now = 0; now < drivingTime + standingTime; now = float(Time::now - started)) {
      const PaceDriver::Pedals stopping{0, 0, float(me.speed > 5)};
      (now < drivingTime ? driver.Drive(Time::fixedStep) : stopping).Press(me);
      game->gameTime = 60;  // seconds left, so that time never runs out
      app.Step();
      for (const auto& rival : track->carAIControllers) {
        const vec3 ahead = rival->transform->FromWorld(me.transform->WorldPosition());
        const VKX_CarControllerV3& car = *rival->carController;
        const bool pushing = now > drivingTime && ahead.z > 0 && ahead.z < touchDistance && std::abs(ahead.x) < aside &&
                             car.speed < slow && car.direction == 1;
        float& seconds = pushes[rival.Get()];
        seconds = pushing ? seconds + Time::fixedStep : 0;
        ASSERT_LT(seconds, longest) << mission->titleText;
      }
    }
    GoalLine::raceFinishProcessing = false;
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

// The rivals drive on after a crash, but the player can catch up with the nearest one again, even after a second crash.
TEST_F(FairRaces, APlayerCanCatchUpAfterACrash) {
  constexpr float crashes[] = {15, 45}, standingTime = 5, backWithin = 25;  // seconds
  app.Run(2);                                                               // the game starts in the garage
  const SharedMission mission = Races(0)[4];
  TakeCar(*mission);
  Random::Seed(1);
  Begin(mission);
  OpenZones();
  VKX_CarControllerV3& me = *Player();
  PaceDriver driver(me, PaceDriver::Course(*track, me), 0.9f);
  const double started = Time::now;
  const auto metresTo = [&](const auto& rival) {
    return glm::distance(rival->transform->WorldPosition(), me.transform->WorldPosition());
  };
  const auto nearest = [&] { return std::ranges::min(track->carAIControllers | std::views::transform(metresTo)); };
  const auto behindFirst = [&] {
    for (const auto& rival : track->carAIControllers)
      if (rival->Get<VKX_AIRacingEnhancements>()->currentRacePosition == 1) return metresTo(rival);
    return 0.f;
  };
  for (const float crash : crashes) {
    float farthest = 0, now = 0;
    while ((now = float(Time::now - started)) < crash + standingTime + backWithin) {
      const PaceDriver::Pedals stopping{0, 0, float(me.speed > 5)};
      (now > crash && now < crash + standingTime ? stopping : driver.Drive(Time::fixedStep)).Press(me);
      game->gameTime = 60;  // seconds left, so that time never runs out
      app.Step();
      if (now > crash) farthest = std::max(farthest, behindFirst());
      if (now > crash + standingTime && farthest > 1.5f * inSight && nearest() < inSight) break;
    }
    EXPECT_GT(farthest, 1.5f * inSight) << crash;
    EXPECT_LT(nearest(), inSight) << crash;
  }
  game->ChangeState(GameState::GAME_END);
  app.Step();
}

}  // namespace
