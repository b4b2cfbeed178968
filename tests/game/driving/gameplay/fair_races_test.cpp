// Races are fair when a good player wins most of them, a weak one few, and everybody sees somebody ahead or behind.
// bench/races tells how they are now.
#include "game/driving/gameplay/PaceDriver.h"
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "tests/game/driving/gameplay/RaceFixture.h"
#include "tests/game/driving/missions/Catalogue.h"

namespace {

constexpr float inSight = 60;  // metres
constexpr float settled = 25;  // seconds after the start: the boss and the player are by themselves

// One race of a player at a share of what his tyres allow.
struct Outcome {
  float seconds = 0;           // until he reached the goal; 0: never
  float ahead = 0;             // seconds before the best rival; negative: behind him
  float spread = 0;            // seconds from the first to the last rival
  float company = 0;           // share of the race with a rival in sight
  float stood = 0;             // seconds that a rival stood still at most
  float hidden = 0;            // seconds of the later race with somebody between him and a boss
  int place = 0, changes = 0;  // his places: the last one, and how often it changed
  int winner = 0;              // the best rival, by his place on the grid
  float mistakes = 0;          // of a rival in three minutes
  float fastest = 0;           // km/h of the best rival at the line
};

// The races of a zone, from 0.
std::vector<SharedMission> Races(int zone) {
  std::vector<SharedMission> races = MissionsOf(zone);
  std::erase_if(races, [](const SharedMission& mission) {
    return mission->mType != MissionType::Race || mission->npcCarIds.empty();
  });
  return races;
}

struct FairRaces : RaceFixture {
  Outcome Measure(const SharedMission& mission, uint32_t seed, float pace, float late = 0) {
    Random::Seed(seed);
    Begin(mission);
    OpenZones();
    GoalLine::raceFinishProcessing = true;  // everybody drives to the end
    VKX_CarControllerV3& me = *Player();
    PaceDriver driver(me, PaceDriver::Course(*track, me), pace);
    const double started = Time::now;
    const size_t rivals = track->carAIControllers.size();
    std::vector<float> in(rivals), still(rivals);
    Outcome outcome;
    float seen = 0, before = 0;
    int place = 0;
    const auto now = [&] { return float(Time::now - started); };
    const auto rivalsIn = [&] { return std::all_of(in.begin(), in.end(), [](float seconds) { return seconds > 0; }); };
    constexpr float longest = 400;       // seconds for a race
    constexpr float forStragglers = 20;  // seconds that the rivals have left once he is there
    while (now() < longest && !(outcome.seconds > 0 && (rivalsIn() || now() > outcome.seconds + forStragglers))) {
      if (now() >= late) driver.Drive(Time::fixedStep).Press(me);
      game->gameTime = 60;  // seconds left: they never run out
      app.Step();

      float nearest = 1000;
      for (size_t i = 0; i < rivals; ++i) {
        VKX_AICarController& rival = *track->carAIControllers[i];
        nearest = std::min(nearest, glm::distance(rival.transform->WorldPosition(), me.transform->WorldPosition()));
        if (in[i] > 0) continue;
        still[i] = rival.carController->speed < 5 ? still[i] + Time::fixedStep : 0;
        outcome.stood = std::max(outcome.stood, still[i]);
        if (!track->HasAICompletedRace(&rival)) continue;
        in[i] = now();
        outcome.mistakes += float(rival.mistakes) * 180 / in[i] / float(rivals);
        if (track->FinishedCount() > 1) continue;
        outcome.winner = int(i);
        outcome.fastest = rival.carController->speed;
      }
      if (outcome.seconds > 0) continue;
      seen += nearest < inSight ? Time::fixedStep : 0;
      const auto* layer = track->carAIControllers[0]->Get<VKX_AIRacingEnhancements>();
      if (layer->playerRacePosition != std::exchange(place, layer->playerRacePosition)) ++outcome.changes;
      if (layer->isBoss && now() > settled && std::abs(layer->currentRacePosition - place) > 1)
        outcome.hidden += Time::fixedStep;
      const vec3 beyond = track->goalPoint->FromWorld(me.transform->WorldPosition());
      const bool over = before < 0 && beyond.z >= 0 && glm::length(beyond) < 25;
      before = beyond.z;
      if (track->requiredLaps > 1 ? track->playerCurrentLap < track->requiredLaps : !over) continue;
      outcome.seconds = now();
      outcome.company = seen / now();
      outcome.place = 1 + track->FinishedCount();
    }
    float first = now(), last = 0;
    for (float& seconds : in) {
      if (seconds == 0) seconds = now();
      first = std::min(first, seconds);
      last = std::max(last, seconds);
    }
    outcome.ahead = first - outcome.seconds;
    outcome.spread = last - first;
    GoalLine::raceFinishProcessing = false;
    game->ChangeState(GameState::GAME_END);
    app.Step();
    return outcome;
  }
};

// Only a few of all races: bench/races measures the rest.
TEST_F(FairRaces, TheBestWinAndTheSlowLoseInCompany) {
  app.Run(2);  // through the garage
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
    EXPECT_EQ(courses.size(), 6u) << "no two races are alike";
  }
}

TEST_F(FairRaces, OnTheDragStripTheRivalIsFastAtTheLine) {
  app.Run(2);  // through the garage
  int strips = 0;
  for (const SharedMission& race : Races(0))
    if (RacingTrack::IsDragLevel(int(race->Condition(ConditionType::TrackId)))) {
      ++strips;
      TakeCar(*race);
      EXPECT_GT(Measure(race, 1, 1).fastest, 165);  // his car is like that of the player, who holds nothing back
    }
  EXPECT_GT(strips, 0);
}

TEST_F(FairRaces, ASingleRivalAndThePlayerPassEachOtherAgainAndAgain) {
  app.Run(2);  // through the garage
  const SharedMission duel = Races(0)[0];
  TakeCar(*duel);
  for (const float pace : {0.8f, 1.f}) EXPECT_GE(Measure(duel, 1, pace).changes, 10) << pace;
}

TEST_F(FairRaces, ABossWaitsForALateStartAndNotForWhoSleepsOnTheGrid) {
  app.Run(2);  // through the garage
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

// Whoever has crashed in the lead does not hold up the others behind him.
TEST_F(FairRaces, RivalsPassAPlayerWhoStands) {
  constexpr float drives = 10, patience = 150;  // seconds
  app.Run(2);                                   // through the garage
  for (const SharedMission& mission : {Races(0)[1], Races(2)[2]}) {
    TakeCar(*mission);
    Random::Seed(1);
    Begin(mission);
    OpenZones();
    GoalLine::raceFinishProcessing = true;  // everybody drives to the end
    VKX_CarControllerV3& me = *Player();
    PaceDriver driver(me, PaceDriver::Course(*track, me), 1);
    const int rivals = int(track->carAIControllers.size());
    const double started = Time::now;
    const auto now = [&] { return float(Time::now - started); };
    while (track->FinishedCount() < rivals && now() < patience) {
      const PaceDriver::Pedals stopping{0, 0, float(me.speed > 5)};
      (now() < drives ? driver.Drive(Time::fixedStep) : stopping).Press(me);
      game->gameTime = 60;  // seconds left: they never run out
      app.Step();
    }
    EXPECT_EQ(track->FinishedCount(), rivals) << mission->titleText;
    GoalLine::raceFinishProcessing = false;
    game->ChangeState(GameState::GAME_END);
    app.Step();
  }
}

TEST_F(FairRaces, ARivalBacksOutOfAPlayerWhoStandsAmongThem) {
  constexpr float longest = 2.2f, stands = 10;              // seconds
  constexpr float touches = 5.2f, aside = 1.9f, slow = 20;  // metres from middle to middle, and to the side; km/h
  app.Run(2);                                               // through the garage
  for (const auto& [race, drives] : {std::pair{2, 9.f}, {3, 9.f}}) {
    const SharedMission mission = Races(0)[size_t(race)];
    TakeCar(*mission);
    Random::Seed(uint32_t(drives));
    Begin(mission);
    OpenZones();
    GoalLine::raceFinishProcessing = true;  // everybody drives to the end
    VKX_CarControllerV3& me = *Player();
    PaceDriver driver(me, PaceDriver::Course(*track, me), 0.9f);
    const double started = Time::now;
    std::map<const VKX_AICarController*, float> pushes;  // seconds
    for (float now = 0; now < drives + stands; now = float(Time::now - started)) {
      const PaceDriver::Pedals stopping{0, 0, float(me.speed > 5)};
      (now < drives ? driver.Drive(Time::fixedStep) : stopping).Press(me);
      game->gameTime = 60;  // seconds left: they never run out
      app.Step();
      for (const auto& rival : track->carAIControllers) {
        const vec3 ahead = rival->transform->FromWorld(me.transform->WorldPosition());
        const VKX_CarControllerV3& car = *rival->carController;
        const bool pushing = now > drives && ahead.z > 0 && ahead.z < touches && std::abs(ahead.x) < aside &&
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

// They drive on, and the next of them can be caught again, also after another crash.
TEST_F(FairRaces, ACrashCostsAGapThatCanBeDrivenBack) {
  constexpr float crashes[] = {15, 45}, stands = 5, backWithin = 25;  // seconds
  app.Run(2);                                                         // through the garage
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
    while ((now = float(Time::now - started)) < crash + stands + backWithin) {
      const PaceDriver::Pedals stopping{0, 0, float(me.speed > 5)};
      (now > crash && now < crash + stands ? stopping : driver.Drive(Time::fixedStep)).Press(me);
      game->gameTime = 60;  // seconds left: they never run out
      app.Step();
      if (now > crash) farthest = std::max(farthest, behindFirst());
      if (now > crash + stands && farthest > 1.5f * inSight && nearest() < inSight) break;
    }
    EXPECT_GT(farthest, 1.5f * inSight) << crash;
    EXPECT_LT(nearest(), inSight) << crash;
  }
  game->ChangeState(GameState::GAME_END);
  app.Step();
}

// For bench/races: tells how one race of a zone goes, a line for each seed. It reads the numbers by their place.
TEST_F(FairRaces, Tell) {
  const char* which = std::getenv("RACE");
  int zone = 0, number = 0, seeds = 0, first = 0;
  float pace = 0;
  if (!which || std::sscanf(which, "%d %d %f %d %d", &zone, &number, &pace, &seeds, &first) != 5) return;
  const char* car = std::getenv("CAR");
  const std::vector<SharedMission> races = Races(zone);
  if (number >= int(races.size())) return;
  const SharedMission& mission = races[size_t(number)];
  app.Run(2);  // through the garage
  TakeCar(*mission, car ? std::optional(std::atoi(car)) : std::nullopt);
  for (int seed = first; seed < first + seeds; ++seed) {
    const Outcome o = Measure(mission, uint32_t(seed), pace);
    std::printf("race %d_%s_%d_%d %.0f %d %.2f %d %.2f %.2f %.2f %.2f %d %d %.2f %.0f %.2f\n", zone + 1,
                std::string(NameOf(mission->markerType)).c_str(), mission->MissionNumber,
                int(mission->Condition(ConditionType::TrackId)), double(pace * 100), seed, double(o.seconds), o.place,
                double(o.ahead), double(o.spread), double(o.company), double(o.stood), o.changes, o.winner,
                double(o.mistakes), double(o.fastest), double(mission->Condition(ConditionType::Time)));
  }
}

}  // namespace
