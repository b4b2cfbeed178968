#include "game/driving/gameplay/PaceDriver.h"

#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/ParkedCars.h"
#include "game/driving/vehicles/ai/VKX_AIZones.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

// Steering
constexpr float lookAheadDistance = 5;  // metres
constexpr float lookAheadTime = 0.35f;  // seconds; adds the distance that the car drives in this time
constexpr float reactionTime = 0.15f;   // seconds until the car responds
constexpr float steeringGain = 1.6f;    // multiplies the angle to the point it looks at

constexpr float passingGap = 2.7f;        // metres between the middles of two cars when overtaking
constexpr float laneChangeSpeed = 4.5f;   // m/s
constexpr float passingFrom = 22;         // a car is overtaken from this many metres behind it
constexpr float passedAt = -4.5f;         // metres; a car this far behind has been overtaken
constexpr float closingTime = 1.8f;       // seconds until it would reach a slower car, or meet an oncoming one
constexpr float contactOverlap = 0.7f;    // metres of overlap with another car that count as contact
constexpr float followingDistance = 9;    // metres to a car that can't be overtaken
constexpr float maxLaneOffset = 3.2f;     // metres from the middle of the path
constexpr float maxKerbOffset = 1.2f;     // metres to the right of the middle in a street
constexpr float bendLookAhead = 15;       // metres ahead of the car
constexpr float slowBendSpeed = 24;       // m/s; slower bends are taken close to the middle
constexpr float bendLaneFraction = 0.3f;  // fraction of the distance from the middle that is kept in slow bends
constexpr float stuckAfter = 2;           // seconds without moving until the car reverses
constexpr float reverseTime = 2.2f;       // seconds
constexpr float turnAroundSpeed = 6;      // m/s at most, while the point it looks at is behind the car
constexpr int maxReversals = 3;           // how often it reverses out of the same trouble
constexpr float brakeFrom = 0.7f;         // m/s above the wanted speed at which the car starts to brake
constexpr float fullBrakeAt = 3;          // m/s above the wanted speed at which it brakes fully
// Fractions of the pedal. At a standstill, the full pedal would reverse.
constexpr float minBrake = 0.2f, maxBrake = 0.89f;

constexpr float pointSpacing = 3;       // metres between two points of the path
constexpr float maxStrayDistance = 18;  // metres
// In metres. The path continues behind the finish line, so that the car doesn't slow down before it.
constexpr float pointsBeyondFinish[] = {0, 40, 80};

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

PaceDriver::PaceDriver(VKX_CarControllerV3& car, Path path, float pace)
    : car(&car),
      plan(std::move(path.line), path.circuit, car.maxspeed / 3.6f),  // cars use km/h, this class m/s
      pace(pace),
      parked(path.street ? Find<ParkedCars>() : nullptr) {}

PaceDriver::Path PaceDriver::Course(const RacingTrack& track, const VKX_CarControllerV3& car) {
  // On a sprint the car may start anywhere, and the waypoints behind it don't belong to the path.
  const WayPointTracker* tracker = track.requiredLaps > 1 ? nullptr : car.Get<WayPointTracker>();
  const bool hasWaypoints = tracker && tracker->waypointsContainer;
  return BuildPath(track, car, hasWaypoints ? size_t(std::max(tracker->currentWaypoint(), 0)) : 0, 0);
}

PaceDriver::Path PaceDriver::PastFinish(const RacingTrack& track, const VKX_CarControllerV3& car) {
  const size_t passed = track.wayPointsContainer ? FirstAhead(track.wayPointsContainer->waypoints, *car.transform) : 0;
  const float pastFinish = track.goalPoint ? track.goalPoint->FromWorld(car.transform->WorldPosition()).z : 0;
  return BuildPath(track, car, passed, std::max(pastFinish, 0.f));
}

PaceDriver::Path PaceDriver::BuildPath(const RacingTrack& track, const VKX_CarControllerV3& car, size_t passed,
                                       float pastFinish) {
  const bool circuit = track.requiredLaps > 1;
  std::vector<vec3> line;
  const auto add = [&](vec3 position) {
    if (line.empty() || glm::distance(position, line.back()) > pointSpacing) line.push_back(position);
  };
  if (!circuit) add(car.transform->WorldPosition());
  if (track.wayPointsContainer)
    for (const auto& waypoint : track.wayPointsContainer->waypoints | std::views::drop(circuit ? 0 : passed))
      add(waypoint->transform->WorldPosition());
  if (!circuit && track.goalPoint)
    for (const float beyond : pointsBeyondFinish) add(track.goalPoint->ToWorld({0, 0, pastFinish + beyond}));
  return {Spline(line, circuit), circuit};
}

bool PaceDriver::IsLost() const {
  return reversals > maxReversals ||
         glm::distance(plan.line.At(along), car->transform->WorldPosition()) > maxStrayDistance;
}

void PaceDriver::Pedals::Press(VKX_CarControllerV3& car) const {
  car.steerInput = steer;
  car.gasInput = gas;
  car.brakeInput = brake;
}

PaceDriver::Pedals PaceDriver::Drive(float seconds) {
  const vec3 here = car->transform->WorldPosition();
  const float speed = car->speed / 3.6f;
  along = plan.Follow(along, here);
  standingTime = speed < 1 ? standingTime + seconds : 0;
  if (standingTime > stuckAfter) {
    if (reverseTimeLeft > 0) {  // blocked behind, too
      reverseTimeLeft = 0;
    } else {
      reverseTimeLeft = reverseTime;
      ++reversals;
    }
    standingTime = 0;
  }
  reverseTimeLeft -= seconds;

  ChooseLane(here, seconds);
  const float aimDistance = along + lookAheadDistance + lookAheadTime * speed;
  const vec3 aim = plan.line.At(aimDistance) + plan.RightAt(aimDistance) * lane;
  const vec3 toAim = glm::inverse(car->transform->WorldRotation()) * (aim - here);  // in the car's space
  Pedals pedals;
  pedals.steer = glm::clamp(glm::degrees(std::atan2(toAim.x, toAim.z)) / car->steerAngle * steeringGain, -1.f, 1.f);
  if (reverseTimeLeft > 0) return {-pedals.steer, 0, 1};  // at a standstill, the brake pedal reverses

  const float planned = std::min(plan.SpeedAt(along + reactionTime * speed) * pace, followSpeed);
  const float wanted = toAim.z < 0 ? std::min(planned, turnAroundSpeed) : planned;
  pedals.gas = speed < wanted ? 1.f : 0.f;
  pedals.brake = speed > wanted + brakeFrom ? glm::clamp((speed - wanted) / fullBrakeAt, minBrake, maxBrake) : 0.f;
  return pedals;
}

// The cars that are close enough to matter: rivals, traffic, and those parked beside the road.
std::vector<PaceDriver::Other> PaceDriver::CarsAhead(vec3 here) const {
  std::vector<Other> others;
  const float speed = car->speed / 3.6f;
  const auto add = [&](vec3 there, vec3 velocity, bool traffic) {
    const float ahead = glm::dot(there - here, plan.line.Direction(along));
    const float otherSpeed = glm::dot(velocity, plan.line.Direction(along + ahead));
    const float range = traffic ? std::max(passingFrom, (speed - otherSpeed) * closingTime) : passingFrom;
    if (ahead < passedAt || ahead > range || glm::distance(here, there) > range + passingGap) return;
    const float aside = glm::dot(there - plan.line.At(along + ahead), plan.RightAt(along + ahead));
    others.push_back({ahead, aside, otherSpeed, traffic});
  };
  for (const VKX_CarControllerV3* other : FindAll<VKX_CarControllerV3>())
    if (other != car.Get())
      add(other->transform->WorldPosition(), other->transform->Forward() * (other->speed / 3.6f), /*traffic*/ false);
  if (const auto* traffic = TrafficAgentUpdateManager::Instance())
    for (const CachedAgent& agent : traffic->cachedAgents)
      if (agent.IsActive() && agent.cachedTransform && agent.cachedRigidbody)
        add(agent.cachedTransform->WorldPosition(), agent.cachedRigidbody->Velocity(), /*traffic*/ true);
  if (parked)
    for (const ParkedCar& parkedCar : parked->cars) add(parkedCar.position, vec3(0), /*traffic*/ true);
  return others;
}

// Chooses the lane with the most room, close to the middle. Rivals make way in narrow places; traffic doesn't.
void PaceDriver::ChooseLane(vec3 here, float seconds) {
  const std::vector<Other> others = CarsAhead(here);
  const auto overlap = [](const Other& other, float offset) {
    return std::max(passingGap - std::abs(other.aside - offset), 0.f);
  };
  std::vector<float> offsets{0};
  for (const Other& other : others)
    for (const float beside : {other.aside - passingGap, other.aside + passingGap})
      offsets.push_back(glm::clamp(beside, -maxLaneOffset, parked ? maxKerbOffset : maxLaneOffset));
  // Each metre of overlap with a rival is as bad as 10 metres to the side, and with traffic as bad as 30.
  constexpr float asidePenalty = 0.1f, rivalPenalty = 1, trafficPenalty = 3;
  float wantedLane = 0, lowestPenalty = INFINITY;
  for (const float offset : offsets) {
    float penalty = asidePenalty * std::abs(offset) + asidePenalty * std::abs(offset - lane);
    for (const Other& other : others)
      penalty += overlap(other, offset) * (other.traffic ? trafficPenalty : rivalPenalty);
    if (penalty >= lowestPenalty) continue;
    lowestPenalty = penalty;
    wantedLane = offset;
  }
  followSpeed = INFINITY;
  for (const Other& other : others)
    if (other.traffic && other.ahead > 0 && overlap(other, wantedLane) > contactOverlap)
      followSpeed = std::min(followSpeed, std::max(other.speed, 0.f) + std::max(other.ahead - followingDistance, 0.f));
  if (plan.SpeedAt(along + bendLookAhead) < slowBendSpeed) wantedLane *= bendLaneFraction;
  lane = MoveTowards(lane, wantedLane, laneChangeSpeed * seconds);
}
