#include "game/driving/missions/rivals/CoursePlan.h"

#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

constexpr float planStep = 2;    // metres
constexpr float bendWithin = 5;  // metres before and behind a place, between which its bend is measured

// What good tyres hold
constexpr float sidewaysGrip = 21, brakingGrip = 13;         // m/s²
constexpr float turnsRoundFrom = 0.15f, slowestTurn = 4.5f;  // radians a metre; m/s at full lock
constexpr float pullEnds = 1.1f;                             // times the top speed

constexpr float looksBack = 20, looksOn = 60;  // metres of the way on which the car may be by now
constexpr float strayed = 18;                  // metres beside it

}  // namespace

CoursePlan::CoursePlan(Spline way, bool circuit, float topSpeed, float pull) : line(std::move(way)), circuit(circuit) {
  PlanSpeeds(topSpeed);
  PlanDrive(pull);  // within those speeds
}

void CoursePlan::PlanSpeeds(float topSpeed) {
  speeds.assign(size_t(line.Length() / planStep) + 1, topSpeed);
  for (size_t i = 0; i < speeds.size(); ++i) {
    const vec3 in = line.Direction(float(i) * planStep - bendWithin),
               out = line.Direction(float(i) * planStep + bendWithin);
    const float bend = std::acos(glm::clamp(glm::dot(in, out), -1.f, 1.f)) / (2 * bendWithin);
    speeds[i] =
        std::min(speeds[i], bend > turnsRoundFrom ? slowestTurn : std::sqrt(sidewaysGrip / std::max(bend, 1e-4f)));
  }
  for (int round = 0; round < 2; ++round)  // on a circuit he brakes for the first bend at the end of the lap
    for (size_t i = speeds.size(); i-- > 0;)
      if (const size_t next = (i + 1) % speeds.size(); next || circuit)
        speeds[i] = std::min(speeds[i], std::sqrt(speeds[next] * speeds[next] + 2 * brakingGrip * planStep));
}

void CoursePlan::PlanDrive(float standingPull) {
  const float end = pullEnds * *std::max_element(speeds.begin(), speeds.end());
  Moment now;
  float bend = -INFINITY;  // when he left the last one
  for (size_t i = 0; i < speeds.size() * (circuit ? 2 : 1); ++i) {
    drive.push_back(now);
    const float push = std::max(VKX_CarControllerV3::StartPush(now.seconds),
                                VKX_CarControllerV3::BendPush(now.seconds - bend, now.speed * 3.6f));
    const float pull = standingPull * std::max(1 - now.speed / end, 0.f) + push;
    const float planned = speeds[(i + 1) % speeds.size()];
    const float next = std::min(planned, std::sqrt(now.speed * now.speed + 2 * pull * planStep));
    if (next == planned) bend = now.seconds;
    now = {now.seconds + 2 * planStep / std::max(now.speed + next, 0.1f), next};
  }
}

// On the grid of a circuit the cars stand before its beginning.
float CoursePlan::SpeedAt(float metres) const {
  if (metres < 0) metres = circuit ? metres + line.Length() : 0;
  return speeds[size_t(std::max(metres, 0.f) / planStep) % speeds.size()];
}

float CoursePlan::SpeedReached(float metres) const {
  const float lap = line.Length();
  while (circuit && metres >= 2 * lap) metres -= lap;
  return drive[std::min(size_t(std::max(metres, 0.f) / planStep), drive.size() - 1)].speed;
}

float CoursePlan::SecondsTo(float metres) const {
  const float lap = line.Length();
  float before = 0;
  for (; circuit && metres >= 2 * lap; metres -= lap) before += drive.back().seconds - drive[speeds.size()].seconds;
  const float step = std::max(metres, 0.f) / planStep;
  const size_t last = std::min(size_t(step), drive.size() - 1), next = std::min(last + 1, drive.size() - 1);
  return before + Lerp(drive[last].seconds, drive[next].seconds, Clamp01(step - float(last)));
}

vec3 CoursePlan::RightAt(float metres) const {
  const vec3 ahead = line.Direction(metres);
  return {ahead.z, 0, -ahead.x};
}

float CoursePlan::Follow(float metres, vec3 here) const {
  float nearest = INFINITY, best = metres;
  const float from = metres - looksBack;
  for (float place = circuit ? from : std::max(from, 0.f); place < metres + looksOn; place += planStep) {
    const float away = glm::distance(line.At(place), here);
    if (away >= nearest) continue;
    nearest = away;
    best = place;
  }
  if (nearest <= strayed) return best + glm::dot(here - line.At(best), line.Direction(best));
  const float anew = line.Nearest(here), lap = line.Length();
  return circuit ? anew + lap * std::round((metres - anew) / lap) : anew;
}
