#include "game/driving/missions/rivals/CoursePlan.h"

#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

constexpr float planStep = 2;  // metres
constexpr float bendSpan = 5;  // metres before and after a point over which its curvature is measured

// What good tyres can hold
constexpr float lateralGrip = 21, brakingGrip = 13;  // m/s²
// Sharper bends (in radians per metre) are taken at full lock, at this speed (in m/s).
constexpr float hairpinCurvature = 0.15f, hairpinSpeed = 4.5f;
constexpr float noPullAt = 1.1f;  // multiple of the top speed at which the engine no longer accelerates the car

constexpr float searchBehind = 20, searchAhead = 60;  // metres around the last position to search
constexpr float offCourse = 18;                       // metres from the line beyond which the whole course is searched

}  // namespace

CoursePlan::CoursePlan(Spline way, bool circuit, float topSpeed, float acceleration)
    : line(std::move(way)), circuit(circuit) {
  PlanSpeeds(topSpeed);
  PlanDrive(acceleration);  // within those speeds
}

void CoursePlan::PlanSpeeds(float topSpeed) {
  speeds.assign(size_t(line.Length() / planStep) + 1, topSpeed);
  for (size_t i = 0; i < speeds.size(); ++i) {
    const vec3 in = line.Direction(float(i) * planStep - bendSpan),
               out = line.Direction(float(i) * planStep + bendSpan);
    const float curvature = std::acos(glm::clamp(glm::dot(in, out), -1.f, 1.f)) / (2 * bendSpan);
    const float gripSpeed = std::sqrt(lateralGrip / std::max(curvature, 1e-4f));
    speeds[i] = std::min(speeds[i], curvature > hairpinCurvature ? hairpinSpeed : gripSpeed);
  }
  // Twice, because on a circuit the car brakes for the first bend at the end of the lap.
  for (int round = 0; round < 2; ++round)
    for (size_t i = speeds.size(); i-- > 0;) {
      const size_t next = (i + 1) % speeds.size();
      if (next == 0 && !circuit) continue;  // the course ends here
      speeds[i] = std::min(speeds[i], std::sqrt(speeds[next] * speeds[next] + 2 * brakingGrip * planStep));
    }
}

void CoursePlan::PlanDrive(float launchAcceleration) {
  const float noPullSpeed = noPullAt * *std::max_element(speeds.begin(), speeds.end());
  Moment now;
  float leftBendAt = -INFINITY;  // seconds
  for (size_t i = 0; i < speeds.size() * (circuit ? 2 : 1); ++i) {
    drive.push_back(now);
    const float push = std::max(VKX_CarControllerV3::StartPush(now.seconds),
                                VKX_CarControllerV3::BendPush(now.seconds - leftBendAt, now.speed * 3.6f));
    const float acceleration = launchAcceleration * std::max(1 - now.speed / noPullSpeed, 0.f) + push;
    const float possibleSpeed = speeds[(i + 1) % speeds.size()];
    const float nextSpeed = std::min(possibleSpeed, std::sqrt(now.speed * now.speed + 2 * acceleration * planStep));
    if (nextSpeed == possibleSpeed) leftBendAt = now.seconds;
    now = {now.seconds + 2 * planStep / std::max(now.speed + nextSpeed, 0.1f), nextSpeed};
  }
}

// On the grid of a circuit cars are behind the start line, at negative positions.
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
  float before = 0;  // seconds for further laps, each as long as the second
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
  const float from = metres - searchBehind;
  for (float position = circuit ? from : std::max(from, 0.f); position < metres + searchAhead; position += planStep) {
    const float away = glm::distance(line.At(position), here);
    if (away >= nearest) continue;
    nearest = away;
    best = position;
  }
  if (nearest <= offCourse) return best + glm::dot(here - line.At(best), line.Direction(best));
  const float found = line.Nearest(here), lap = line.Length();
  return circuit ? found + lap * std::round((metres - found) / lap) : found;
}
