#include "game/gameplay/PaceDriver.h"

#include "game/city/guidance/WayPointTracker.h"
#include "game/missions/track/RacingTrack.h"
#include "game/vehicles/ai/VKX_AIZones.h"
#include "game/vehicles/kit/VKX_CarControllerV3.h"

namespace {

// What he believes of his tyres
constexpr float sidewaysGrip = 21, brakingGrip = 13;      // m/s²
constexpr float planStep = 2;                             // metres
constexpr float turnsRoundFrom = 0.15f, fullLock = 4.5f;  // radians a metre; m/s at which the wheels turn that far

// Where he looks
constexpr float looksAhead = 5, secondsAhead = 0.35f;  // metres; seconds of his speed more
constexpr float reacts = 0.15f;                        // seconds from what he sees to what the car does

constexpr float besideCar = 2.7f;                                   // metres from the middle of the one he passes
constexpr float changesLane = 4.5f;                                 // metres in a second
constexpr float passesFrom = 22, passedAt = -4.5f, mostAway = 30;   // metres ahead of him
constexpr float slowBend = 24, laneInBends = 0.3f;                  // m/s; share of a lane that he uses there
constexpr float stuckAfter = 2, backsFor = 1.5f, turningRound = 6;  // seconds, seconds, m/s
constexpr float mostBrake = 0.89f;                                  // of the pedal; all of it at a standstill: back

constexpr float apartOnWay = 3;                // metres between two points that make the line
constexpr float looksBack = 20, looksOn = 60;  // metres of the way on which he may be by now
constexpr float strayed = 18;                  // metres
constexpr float beyondGoal[] = {0, 40, 80};    // metres: he does not lift before the line

}  // namespace

PaceDriver::PaceDriver(VKX_CarControllerV3& car, Way way, float pace) : car(&car), way(std::move(way)), pace(pace) {
  PlanSpeeds();
}

PaceDriver::Way PaceDriver::Course(const RacingTrack& track, const VKX_CarControllerV3& car) {
  const bool circuit = track.requiredLaps > 1;
  std::vector<vec3> line;
  const auto add = [&](vec3 place) {
    if (line.empty() || glm::distance(place, line.back()) > apartOnWay) line.push_back(place);
  };
  if (!circuit) add(car.transform->WorldPosition());
  // On a sprint he may begin anywhere; what lies behind him is no part of his way.
  const WayPointTracker* tracker = circuit ? nullptr : car.Get<WayPointTracker>();
  const size_t passed = tracker && tracker->waypointsContainer ? size_t(std::max(tracker->currentWaypoint(), 0)) : 0;
  if (track.wayPointsContainer)
    for (const auto& waypoint : track.wayPointsContainer->waypoints | std::views::drop(passed))
      add(waypoint->transform->WorldPosition());
  if (!circuit && track.goalPoint)
    for (const float beyond : beyondGoal) add(track.goalPoint->ToWorld({0, 0, beyond}));
  return {Spline(line, circuit), circuit};
}

void PaceDriver::PlanSpeeds() {
  const Spline& line = way.line;
  speeds.assign(size_t(line.Length() / planStep) + 1, car->maxspeed / 3.6f);
  for (size_t i = 0; i < speeds.size(); ++i) {
    const vec3 in = line.Direction(float(i) * planStep - 5), out = line.Direction(float(i) * planStep + 5);
    const float bend = std::acos(glm::clamp(glm::dot(in, out), -1.f, 1.f)) / 10;
    speeds[i] = std::min(speeds[i], bend > turnsRoundFrom ? fullLock : std::sqrt(sidewaysGrip / std::max(bend, 1e-4f)));
  }
  for (int round = 0; round < 2; ++round)  // on a circuit he brakes for the first bend at the end of the lap
    for (size_t i = speeds.size(); i-- > 0;)
      if (const size_t next = (i + 1) % speeds.size(); next || way.circuit)
        speeds[i] = std::min(speeds[i], std::sqrt(speeds[next] * speeds[next] + 2 * brakingGrip * planStep));
}

// On the grid of a circuit he stands behind its beginning.
float PaceDriver::SpeedAt(float metres) const {
  if (metres < 0) metres = way.circuit ? metres + way.line.Length() : 0;
  return speeds[size_t(std::max(metres, 0.f) / planStep) % speeds.size()];
}

vec3 PaceDriver::RightAt(float metres) const {
  const vec3 ahead = way.line.Direction(metres);
  return {ahead.z, 0, -ahead.x};
}

bool PaceDriver::Astray() const { return glm::distance(way.line.At(along), car->transform->WorldPosition()) > strayed; }

// Near the place where he was last: some courses end where they begin.
void PaceDriver::FindMyself(vec3 here) {
  float nearest = INFINITY, best = along;
  const float from = along - looksBack;
  for (float metres = way.circuit ? from : std::max(from, 0.f); metres < along + looksOn; metres += planStep) {
    const float away = glm::distance(way.line.At(metres), here);
    if (away >= nearest) continue;
    nearest = away;
    best = metres;
  }
  along =
      nearest > strayed ? way.line.Nearest(here) : best + glm::dot(here - way.line.At(best), way.line.Direction(best));
}

PaceDriver::Pedals PaceDriver::Drive(float seconds) {
  const vec3 here = car->transform->WorldPosition();
  const float speed = car->speed / 3.6f;
  FindMyself(here);
  standing = speed < 1 ? standing + seconds : 0;
  if (standing > stuckAfter) backwards = backsFor;
  backwards -= seconds;

  ChooseLane(here, seconds);
  const float ahead = along + looksAhead + secondsAhead * speed;
  const vec3 aim = way.line.At(ahead) + RightAt(ahead) * lane;
  const vec3 to = glm::inverse(car->transform->WorldRotation()) * (aim - here);
  Pedals pedals;
  pedals.steer = glm::clamp(glm::degrees(std::atan2(to.x, to.z)) / car->steerAngle * 1.6f, -1.f, 1.f);
  if (backwards > 0) return {-pedals.steer, 0, 1};

  const float planned = SpeedAt(along + reacts * speed) * pace;
  const float wanted = to.z < 0 ? std::min(planned, turningRound) : planned;
  pedals.gas = speed < wanted ? 1.f : 0.f;
  pedals.brake = speed > wanted + 0.7f ? glm::clamp((speed - wanted) / 3, 0.2f, mostBrake) : 0.f;
  return pedals;
}

void PaceDriver::ChooseLane(vec3 here, float seconds) {
  const vec3 right = RightAt(along);
  float nearest = passesFrom, wish = 0;
  for (const VKX_CarControllerV3* other : FindAll<VKX_CarControllerV3>()) {
    if (other == car.Get()) continue;
    const vec3 there = other->transform->WorldPosition();
    const float ahead = glm::dot(there - here, way.line.Direction(along));
    if (ahead < passedAt || ahead > nearest || glm::distance(here, there) > mostAway) continue;
    nearest = ahead;
    const float his = glm::dot(there - way.line.At(along + ahead), RightAt(along + ahead));
    wish = his + (glm::dot(here - way.line.At(along), right) > his ? besideCar : -besideCar);
  }
  wish = glm::clamp(wish, -besideCar, besideCar) * (SpeedAt(along + 15) < slowBend ? laneInBends : 1);
  lane = MoveTowards(lane, wish, changesLane * seconds);
}
