#pragma once
#include "engine/base/Spline.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/sound/AIAudioPriorityManager.h"

// Tracks how far a car has come on a course, by counting the waypoints that it passes in order.
struct Laps {
  int passed = 0;  // waypoints, over all laps

  void Follow(const TrackData& track, vec3 position);
  int Lap(const TrackData& track) const { return passed / int(track.waypoints.size()); }  // finished laps
  vec3 Last(const TrackData& track) const;  // the waypoint that was passed last
};

// Returns the position of a waypoint. After the last one comes the first again, or the finish of a sprint.
inline vec3 Waypoint(const TrackData& track, int number) {
  const size_t count = track.waypoints.size();
  return !track.Circuit() && size_t(number) >= count ? track.goal : track.waypoints[size_t(number) % count];
}

// Returns how far a car has come between two waypoints: 0 at `from`, 1 at the next one.
inline float Along(const TrackData& track, int from, vec3 position) {
  const vec3 way = Waypoint(track, from + 1) - Waypoint(track, from);
  return glm::dot(position - Waypoint(track, from), way) / std::max(glm::dot(way, way), 0.01f);
}

constexpr float farFromCourse = 30;  // metres; farther away, no waypoint counts

inline void Laps::Follow(const TrackData& track, vec3 position) {
  while (Along(track, passed, position) >= 1 && glm::distance(position, Waypoint(track, passed + 1)) < farFromCourse)
    ++passed;
}

inline vec3 Laps::Last(const TrackData& track) const { return Waypoint(track, passed); }

// A race without UI and rewards, for measurements: the player's car on the grid of a course, with rivals beside it.
class BareRace : public Component {
 public:
  int carId = 20;
  std::vector<int> rivals{110, 112, 111, 120};
  int track = 11;
  int laps = 0;          // 0 = as many as the course has
  float topSpeed = 115;  // of the fastest rival, km/h

  struct Racer {
    Ref<VKX_CarControllerV3> car;
    Ref<VKX_AICarController> driver;  // null for the player
    Laps laps;
    double finished = 0;  // seconds after the start; 0 = not yet
  };
  std::vector<Racer> racers;  // the player is the last one
  const TrackData* course = nullptr;
  Ref<RacingTrack> raceTrack;  // the course's track in the city
  Spline way;                  // along the course
  double started = 0;          // game time; 0 = not yet

  static BareRace* Create();  // loads the city and adds a race to it

  void OnStart() override;
  void OnFixedUpdate() override;
  MEMBERS(BareRace, Component, carId, rivals, track, laps, topSpeed)

 private:
  Routine Begin();
  void LayCourse();
  void PlaceCars();
  void Go();
};

inline void BareRace::OnStart() { Run(Begin()); }

inline Routine BareRace::Begin() {
  co_await NextFrame();
  course = TrackData::ByNumber(track);
  LayCourse();
  PlaceCars();
  co_await Seconds(1);
  Go();
}

inline void BareRace::LayCourse() {
  for (RacingTrack* one : FindAll<RacingTrack>(Inactive::Include))
    if (one->level == course->number) raceTrack = one;
  raceTrack->object->SetActive(true);
  way = Spline(course->waypoints, course->Circuit());
}

inline void BareRace::PlaceCars() {
  CarManager* cars = CarManager::Instance();
  cars->PrepareSpawnPoints();
  std::vector<int> ids = rivals;
  ids.push_back(carId);
  for (size_t i = 0; i < ids.size(); ++i) {
    const bool rival = i < rivals.size();
    const vec3 aboveRoad(0, 0.05f, 0);
    VKX_CarControllerV3* car =
        cars->ReplaceCar(ids[i], course->GridPosition(int(i)) + aboveRoad, course->GridRotation(), {.isRival = rival});
    if (!car) continue;  // its model is missing, as the log says
    car->SetCanControl(false);
    Racer racer{car};
    if (rival) {
      VKX_AICarController* driver = car->object->Add<VKX_AICarController>();
      driver->isCircuitLoop = course->Circuit();
      driver->isDragRace = raceTrack->IsDragTrack();  // each car keeps the lane that it starts in
      if (driver->isDragRace) driver->finishGoalTransform = raceTrack->goalPoint->object;
      driver->cornerSpeedGripFactor = 1 - 0.04f * float(i);
      // Rivals differ by more than the variation from bend to bend
      driver->archetype.cornerSpeedMultiplier = 0.92f - 0.08f * float(i);
      driver->archetype.mistakeProbability = 0;          // drivers only differ in what is set here
      driver->lateralLaneOffset = i % 2 ? -1.1f : 1.1f;  // in a single line they push each other off the road in bends
      car->maxspeed = topSpeed - 10 * float(i);          // cars in front are faster
      racer.driver = driver;
    }
    racers.push_back(racer);
  }
}

inline void BareRace::Go() {
  started = Time::now;
  std::vector<VKX_AICarController*> drivers;
  for (const Racer& racer : racers) drivers.push_back(racer.driver.Get());
  SceneObject* player = racers.back().car ? racers.back().car->object : nullptr;
  (new SceneObject("AIAudioPriorityManager"))->Add<AIAudioPriorityManager>()->Initialize(player, drivers);
  for (Racer& racer : racers)
    if (racer.driver)
      racer.driver->StartFollowingWayPoints();
    else if (racer.car) {
      racer.car->SetCanControl(true);
      racer.car->nosEnabled = racer.car->unlimitedNos = racer.car->useNOS = true;
    }
}

inline void BareRace::OnFixedUpdate() {
  if (!started) return;
  for (Racer& racer : racers) {
    if (!racer.car || racer.finished > 0) continue;
    racer.laps.Follow(*course, racer.car->transform->WorldPosition());
    if (racer.laps.Lap(*course) >= (laps ? laps : course->laps)) racer.finished = Time::now - started;
  }
}

inline BareRace* BareRace::Create() {
  Scene::LoadNow("game_newroadnetwork");
  GameplayManager::Instance()->SetEnabled(false);  // otherwise the game starts in the garage
  CopyObject(Template::Load("vehicles/race_camera"));
  return (new SceneObject("Race"))->Add<BareRace>();
}
