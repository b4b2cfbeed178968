// On every race course, the rivals of its missions reach the finish in good time and stay on the road.
#include "engine/navigation/Navigation.h"
#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/gameplay/PaceDriver.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "game/driving/vehicles/ai/RoadProbes.h"
#include "tests/game/driving/gameplay/RaceFixture.h"
#include "tests/game/driving/missions/Catalogue.h"

namespace {

struct Courses : RaceFixture, testing::WithParamInterface<int> {
  static SharedMission FirstMission(int course) {
    for (const int zone : {0, 1, 2, 3, 4, 5, -1})  // −1: the events
      for (const SharedMission& mission : MissionsOf(zone))
        if (mission->mType == MissionType::Race && int(mission->Condition(ConditionType::TrackId)) == course)
          return mission;
    return nullptr;
  }
};

TEST_P(Courses, RivalsFinishInGoodTime) {
  // Metres from the navigation mesh, which ends a metre inside the kerbs. Cars that are pushed wide use the pavement.
  constexpr float besideRoad = 5;
  const SharedMission mission = FirstMission(GetParam());
  ASSERT_TRUE(mission) << "no mission uses this course";
  auto race = std::make_shared<MissionData>(*mission);
  if (race->npcCarIds.empty()) race->npcCarIds = {73};  // the first drive has no rivals
  race->markerType = MissionMarkerType::Boss;           // gives all races the same grid, with the first rival in front
  race->requires_.clear();  // otherwise the rivals are stronger, because the player only has the first car
  race->recommends.clear();
  race->npcAIConfigs.clear();  // all of them as fast as the fastest
  race->conditions[ConditionType::Time] = 1000;
  race->conditions[ConditionType::PositionRewardsEnabled] = 1;
  race->conditions[ConditionType::PositionProgressThreshold] = 99;  // goes on until the last rival has finished
  Begin(race);
  ASSERT_EQ(game->gameState, GameState::IN_PLAYING);
  EXPECT_EQ(line->object->Child("FinishGate") != nullptr, track->requiredLaps == 1)
      << "a finish this close to the start has no gate of its own";
  OpenZones();
  constexpr float narrowest = 30;  // metres, from house to house
  for (const BoxCollider* boards : FindAll<BoxCollider>()) {
    const std::string& name = boards->object->name;
    if (!(RoadProbes::CourseWalls() >> boards->object->layer & 1)) continue;
    EXPECT_TRUE(RoadProbes::IsRealWallCollider(boards, {1, 0, 0})) << name << ": rivals ignore this wall";
    if (name.starts_with("RoadBlocker_"))
      EXPECT_GT(boards->size.x, narrowest) << "cars get caught between short pieces of wall";
  }
  for (const auto& car : CarManager::Instance()->npcCars) {
    auto* layer = car->Get<VKX_AIRacingEnhancements>();
    layer->enableSlipstream = false;
    layer->enableRubberBanding = false;  // otherwise rivals wait for the player, who never moves
    layer->raceStartEqualAccel = 0;      // no rival holds back at the start
    car->Get<VKX_AICarController>()->archetype.mistakeProbability = 0;  // all rivals have the same personality
    car->Get<VKX_AICarController>()->archetype.cornerSpeedMultiplier = 0.9f;
  }
  Player()->transform->SetWorldPose({0, 0, 0}, quat(1, 0, 0, 0));
  Player()->rigid->SetKinematic(true);

  const double started = Time::now;
  const size_t rivals = track->carAIControllers.size();
  std::vector<double> times(rivals);
  float worst = 0;
  vec3 where{0};
  while (size_t(track->FinishedCount()) < rivals && Time::now - started < 200) {
    app.Step();
    for (size_t i = 0; i < rivals; ++i) {
      if (times[i] > 0) continue;
      const vec3 car = Rival(i)->transform->WorldPosition();
      const auto road = Navigation::Nearest(car, 20);
      const float off = road ? RoadProbes::HorizontalDist(*road, car) : 99;
      if (off > worst) {
        worst = off;
        where = car;
      }
      if (track->HasAICompletedRace(track->carAIControllers[i].Get())) times[i] = Time::now - started;
    }
  }
  const float limit = mission->Condition(ConditionType::Time);
  std::sort(times.begin(), times.end());
  EXPECT_GT(times.front(), 0) << "not all rivals have finished";
  if (GetParam() > 10 && !track->IsDragTrack()) {  // first races are easy, and drag races short
    EXPECT_GT(times.front(), 0.55 * double(limit));
    EXPECT_LT(times[rivals / 2], 0.8 * double(limit));
    EXPECT_LT(times.back(), 0.9 * double(limit)) << "even the last rival has to finish in time";
  }
  EXPECT_LT(worst, besideRoad) << "at " << where.x << ' ' << where.z;
  game->ChangeState(GameState::GAME_END);
  app.Step();
}

// A player who drives on the pavement all the way also passes each waypoint, and sees no "wrong way" sign.
struct Waypoints : Courses {};
TEST_P(Waypoints, CountAcrossTheWholeStreet) {
  constexpr float widest = 12, pavement = 1.5f;  // metres
  constexpr float pace = 25;                     // m/s
  auto alone = Mission(GetParam(), {{ConditionType::Time, 1000}});
  app.Run(2);  // the game starts in the garage
  Begin(alone);
  for (const auto& rival : CarManager::Instance()->npcCars) rival->object->SetActive(false);
  VKX_CarControllerV3& car = *Player();
  auto& tracker = *car.Get<WayPointTracker>();
  const Spline middle = PaceDriver::Course(*track, car).line;
  car.rigid->SetKinematic(true);
  for (const float side : {-1.f, 1.f}) {
    tracker.SetCurrentWaypoint(0);
    float wrong = 0, longest = 0;  // seconds
    int reached = 0;
    for (float at = 0; at < middle.Length() - 15; at += pace * Time::fixedStep) {
      const vec3 way = middle.Direction(at), right = glm::normalize(vec3(way.z, 0, -way.x));
      const float kerb = Navigation::DistanceToEdge(middle.At(at), widest);
      car.transform->SetWorldPose(middle.At(at) + right * (side * (kerb + pavement)) + vec3(0, 0.5f, 0),
                                  LookRotation(vec3(way.x, 0, way.z)));
      app.Step();
      wrong = tracker.wrongWay ? wrong + Time::fixedStep : 0;
      longest = std::max(longest, wrong);
      reached = std::max(reached, tracker.currentWaypoint());
    }
    EXPECT_EQ(reached, tracker.MaxWayPoints() - 1) << side;
    EXPECT_LT(longest, 0.6f) << side;
  }
}

// Each course lies in areas that are open to the players of its missions: the tens digit of its number is their zone,
// counted from 1. Live races are open to everybody.
TEST_F(RaceFixture, CoursesStayInOpenAreas) {
  MissionDataManager::Instance()->missionData.assign(MissionDataManager::MaxZoneCount, {});
  app.Step();
  for (const TrackData& course : TrackData::All()) {
    const bool live = Contains(VKX_PhotonNetwork::LiveRaceTrackId, course.number);
    player->userData->currentZoneId = live ? 0 : std::max(course.number / 10 - 1, 0);
    const uint32_t open = uint32_t(NavMeshController::Instance()->GetAreaMask(-1));
    for (const vec3& position : course.waypoints)
      EXPECT_TRUE(Navigation::Nearest(position, 1, open)) << course.number << " at " << position.x << ' ' << position.z;
  }
}

TEST(CourseNumbers, DragRacesAreExactlyTheStraightCourses) {
  TestApp app;
  for (const TrackData& course : TrackData::All()) {
    float way = 0;
    vec3 from = course.start;
    for (const vec3& position : course.waypoints) way += glm::distance(std::exchange(from, position), position);
    const bool straight = way < 1.01f * glm::distance(course.start, from);
    EXPECT_EQ(RacingTrack::IsDragLevel(course.number), straight) << course.number;
  }
}

constexpr int courses[] = {1,  2,  3,  4,  6,  10, 11, 12, 13, 20, 21, 22, 23, 30, 31,
                           32, 33, 38, 40, 41, 42, 43, 50, 51, 52, 53, 60, 61, 62, 63};
INSTANTIATE_TEST_SUITE_P(All, Courses, testing::ValuesIn(courses));
INSTANTIATE_TEST_SUITE_P(All, Waypoints, testing::ValuesIn(courses));
INSTANTIATE_TEST_SUITE_P(Live, Waypoints, testing::ValuesIn(VKX_PhotonNetwork::LiveRaceTrackId));

TEST(CourseNumbers, EveryCourseIsTestedOrAListedLiveRace) {
  TestApp app;
  constexpr int firstOfLiveRaces = 70, end = 100;
  for (int number = 1; number < end; ++number) {
    const auto listed = number < firstOfLiveRaces ? std::ranges::count(courses, number)
                                                  : std::ranges::count(VKX_PhotonNetwork::LiveRaceTrackId, number);
    EXPECT_EQ(listed, TrackData::ByNumber(number) ? 1 : 0)
        << number << " in " << (number < firstOfLiveRaces ? "`courses`" : "LiveRaceTrackId");
  }
}

}  // namespace
