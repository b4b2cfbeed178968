#include "game/driving/gameplay/PaceDriver.h"

#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ParkedCars.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

// Where he looks
constexpr float looksAhead = 5, secondsAhead = 0.35f;  // metres; seconds of his speed more
constexpr float reacts = 0.15f;                        // seconds from what he sees to what the car does
constexpr float steersHarder = 1.6f;                   // times the angle to where he looks

constexpr float besideCar = 2.7f;                   // metres from the middle of the one he passes
constexpr float changesLane = 4.5f;                 // metres in a second
constexpr float passesFrom = 22, passedAt = -4.5f;  // metres ahead of him
constexpr float seesComing = 1.8f;   // seconds before he would meet a slower car, or one that comes towards him
constexpr float touches = 0.7f;      // metres of overlap that count as touching a car
constexpr float keepsBehind = 9;     // metres, where there is no way past
constexpr float widestLane = 3.2f;   // metres from the middle of his way
constexpr float toKerb = 1.2f;       // metres to the right of it in a street
constexpr float bendWithin = 15;     // metres ahead of him
constexpr float slowBend = 24;       // m/s: a bend that he takes more slowly
constexpr float laneInBends = 0.3f;  // share of his distance from the middle that he keeps there
constexpr float stuckAfter = 2, backsFor = 2.2f;       // seconds
constexpr float turningRound = 6;                      // m/s at most, while the place where he looks lies behind him
constexpr int patience = 3;                            // times that he backs out of the same trouble
constexpr float tooFast = 0.7f, muchTooFast = 3;       // m/s: he brakes; as hard as he can
constexpr float leastBrake = 0.2f, mostBrake = 0.89f;  // of the pedal: all of it at a standstill reverses

constexpr float apartOnWay = 3;              // metres between two points that make the line
constexpr float strayed = 18;                // metres
constexpr float beyondGoal[] = {0, 40, 80};  // metres: he does not lift before the line

size_t FirstAhead(const auto& waypoints, const Transform& car) {
  const auto away = [&car](const auto& waypoint) {
    return glm::distance(waypoint->transform->WorldPosition(), car.WorldPosition());
  };
  const auto nearest = std::ranges::min_element(waypoints, {}, away);
  if (nearest == waypoints.end()) return 0;
  const bool behind = car.FromWorld((*nearest)->transform->WorldPosition()).z < 0;
  return size_t(nearest - waypoints.begin()) + behind;
}

}  // namespace

PaceDriver::PaceDriver(VKX_CarControllerV3& car, Way way, float pace)
    : car(&car),
      plan(std::move(way.line), way.circuit, car.maxspeed / 3.6f),  // cars count in km/h, he in m/s
      pace(pace),
      parked(way.street ? Find<ParkedCars>() : nullptr) {}

PaceDriver::Way PaceDriver::Course(const RacingTrack& track, const VKX_CarControllerV3& car) {
  // On a sprint he may begin anywhere; what lies behind him is no part of his way.
  const WayPointTracker* tracker = track.requiredLaps > 1 ? nullptr : car.Get<WayPointTracker>();
  const bool knows = tracker && tracker->waypointsContainer;
  return Through(track, car, knows ? size_t(std::max(tracker->currentWaypoint(), 0)) : 0, 0);
}

PaceDriver::Way PaceDriver::Onwards(const RacingTrack& track, const VKX_CarControllerV3& car) {
  const size_t passed = track.wayPointsContainer ? FirstAhead(track.wayPointsContainer->waypoints, *car.transform) : 0;
  const float gone = track.goalPoint ? track.goalPoint->FromWorld(car.transform->WorldPosition()).z : 0;
  return Through(track, car, passed, std::max(gone, 0.f));
}

PaceDriver::Way PaceDriver::Through(const RacingTrack& track, const VKX_CarControllerV3& car, size_t passed,
                                    float gone) {
  const bool circuit = track.requiredLaps > 1;
  std::vector<vec3> line;
  const auto add = [&](vec3 place) {
    if (line.empty() || glm::distance(place, line.back()) > apartOnWay) line.push_back(place);
  };
  if (!circuit) add(car.transform->WorldPosition());
  if (track.wayPointsContainer)
    for (const auto& waypoint : track.wayPointsContainer->waypoints | std::views::drop(circuit ? 0 : passed))
      add(waypoint->transform->WorldPosition());
  if (!circuit && track.goalPoint)
    for (const float beyond : beyondGoal) add(track.goalPoint->ToWorld({0, 0, gone + beyond}));
  return {Spline(line, circuit), circuit};
}

bool PaceDriver::Astray() const {
  return backedOut > patience || glm::distance(plan.line.At(along), car->transform->WorldPosition()) > strayed;
}

void PaceDriver::Pedals::Press(VKX_CarControllerV3& in) const {
  in.steerInput = steer;
  in.gasInput = gas;
  in.brakeInput = brake;
}

PaceDriver::Pedals PaceDriver::Drive(float seconds) {
  const vec3 here = car->transform->WorldPosition();
  const float speed = car->speed / 3.6f;
  along = plan.Follow(along, here);
  standing = speed < 1 ? standing + seconds : 0;
  if (standing > stuckAfter) {
    const bool blockedBehind = backwards > 0;
    backwards = blockedBehind ? 0 : backsFor;
    backedOut += !blockedBehind;
    standing = 0;
  }
  backwards -= seconds;

  ChooseLane(here, seconds);
  const float ahead = along + looksAhead + secondsAhead * speed;
  const vec3 aim = plan.line.At(ahead) + plan.RightAt(ahead) * lane;
  const vec3 to = glm::inverse(car->transform->WorldRotation()) * (aim - here);
  Pedals pedals;
  pedals.steer = glm::clamp(glm::degrees(std::atan2(to.x, to.z)) / car->steerAngle * steersHarder, -1.f, 1.f);
  if (backwards > 0) return {-pedals.steer, 0, 1};

  const float planned = std::min(plan.SpeedAt(along + reacts * speed) * pace, behindSomebody);
  const float wanted = to.z < 0 ? std::min(planned, turningRound) : planned;
  pedals.gas = speed < wanted ? 1.f : 0.f;
  pedals.brake = speed > wanted + tooFast ? glm::clamp((speed - wanted) / muchTooFast, leastBrake, mostBrake) : 0.f;
  return pedals;
}

// All other cars on the road: rivals, traffic, and those parked beside it.
std::vector<PaceDriver::Other> PaceDriver::OthersAhead(vec3 here) const {
  std::vector<Other> others;
  const float speed = car->speed / 3.6f;
  const auto add = [&](vec3 there, vec3 velocity, bool traffic) {
    const float ahead = glm::dot(there - here, plan.line.Direction(along));
    const float his = glm::dot(velocity, plan.line.Direction(along + ahead));
    const float sees = traffic ? std::max(passesFrom, (speed - his) * seesComing) : passesFrom;
    if (ahead < passedAt || ahead > sees || glm::distance(here, there) > sees + besideCar) return;
    others.push_back({ahead, glm::dot(there - plan.line.At(along + ahead), plan.RightAt(along + ahead)), his, traffic});
  };
  for (const VKX_CarControllerV3* other : FindAll<VKX_CarControllerV3>())
    if (other != car.Get())
      add(other->transform->WorldPosition(), other->transform->Forward() * (other->speed / 3.6f), false);
  if (const auto* traffic = TrafficAgentUpdateManager::Instance())
    for (const CachedAgent& agent : traffic->cachedAgents)
      if (agent.IsActive() && agent.cachedTransform && agent.cachedRigidbody)
        add(agent.cachedTransform->WorldPosition(), agent.cachedRigidbody->Velocity(), true);
  if (parked)
    for (const ParkedCar& standing : parked->cars) add(standing.place, vec3(0), true);
  return others;
}

// The lane with the most room, near the middle. Rivals make way where it is narrow; traffic does not.
void PaceDriver::ChooseLane(vec3 here, float seconds) {
  const std::vector<Other> others = OthersAhead(here);
  const auto overlap = [](const Other& other, float place) {
    return std::max(besideCar - std::abs(other.aside - place), 0.f);
  };
  std::vector<float> places{0};
  for (const Other& other : others)
    for (const float beside : {other.aside - besideCar, other.aside + besideCar})
      places.push_back(glm::clamp(beside, -widestLane, parked ? toKerb : widestLane));
  // A metre of overlap with a rival counts as much as ten metres aside, and one with traffic as much as thirty.
  constexpr float aside = 0.1f, withRival = 1, withTraffic = 3;
  float wish = 0, least = INFINITY;
  for (const float place : places) {
    float trouble = aside * std::abs(place) + aside * std::abs(place - lane);
    for (const Other& other : others) trouble += overlap(other, place) * (other.traffic ? withTraffic : withRival);
    if (trouble >= least) continue;
    least = trouble;
    wish = place;
  }
  behindSomebody = INFINITY;
  for (const Other& other : others)
    if (other.traffic && other.ahead > 0 && overlap(other, wish) > touches)
      behindSomebody = std::min(behindSomebody, std::max(other.speed, 0.f) + std::max(other.ahead - keepsBehind, 0.f));
  if (plan.SpeedAt(along + bendWithin) < slowBend) wish *= laneInBends;
  lane = MoveTowards(lane, wish, changesLane * seconds);
}
