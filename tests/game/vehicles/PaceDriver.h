#pragma once
#include "tests/game/vehicles/BareRace.h"

// A player for measuring: follows the course at a share of the speed that the tyres of his own car allow, without any
// of the computer drivers' aids, and goes past who is slower.
class PaceDriver {
 public:
  PaceDriver(BareRace& drive, float share) : drive(drive), share(share) {
    const TrackData& course = *drive.course;
    std::vector<vec3> line;
    const auto add = [&](vec3 p) {
      if (line.empty() || glm::distance(p, line.back()) > 3) line.push_back(p);
    };
    if (!course.Circuit()) add(drive.racers.back().car->transform->WorldPosition());
    for (const vec3& waypoint : course.waypoints) add(waypoint);
    if (!course.Circuit())
      for (const float beyond : {0.f, 40.f, 80.f})
        add(course.goal + FromEuler({0, course.goalAngle, 0}) * vec3(0, 0, beyond));
    way = Spline(line, course.Circuit());

    speeds.assign(size_t(way.Length() / apart), drive.racers.back().car->maxspeed / 3.6f);
    for (size_t i = 0; i < speeds.size(); ++i) {
      const vec3 in = way.Direction(float(i) * apart - 5), out = way.Direction(float(i) * apart + 5);
      const float bend = std::acos(glm::clamp(glm::dot(in, out), -1.f, 1.f)) / 10;
      speeds[i] = std::min(speeds[i], std::sqrt(sideways / std::max(bend, 1e-4f)));
    }
    for (int round = 0; round < 2; ++round)
      for (size_t i = speeds.size(); i-- > 0;)
        if (const size_t next = (i + 1) % speeds.size(); next || course.Circuit())
          speeds[i] = std::min(speeds[i], std::sqrt(speeds[next] * speeds[next] + 2 * braking * apart));
  }

  void Step() {  // before each fixed step
    VKX_CarControllerV3& car = *drive.racers.back().car;
    const vec3 here = car.transform->WorldPosition();
    const float v = car.speed / 3.6f, along = way.Nearest(here);
    ChooseLane(car, here, along);
    const float ahead = along + 5 + 0.35f * v;
    const vec3 aim = way.At(ahead) + RightAt(ahead) * lane;
    const vec3 to = glm::inverse(car.transform->WorldRotation()) * (aim - here);
    car.steerInput = glm::clamp(glm::degrees(std::atan2(to.x, to.z)) / car.steerAngle * 1.6f, -1.f, 1.f);
    const float wanted = SpeedAt(along + 0.15f * v) * share;
    car.gasInput = v < wanted ? 1.f : 0.f;
    car.brakeInput = v > wanted + 0.7f ? glm::clamp((v - wanted) / 3, 0.2f, 0.89f) : 0.f;
  }

 private:
  static constexpr float apart = 2, sideways = 21, braking = 13;  // metres, m/s²
  float SpeedAt(float metres) const { return speeds[size_t(metres / apart) % speeds.size()]; }
  vec3 RightAt(float metres) const {
    const vec3 ahead = way.Direction(metres);
    return {ahead.z, 0, -ahead.x};
  }
  void ChooseLane(const VKX_CarControllerV3& car, vec3 here, float along) {
    const vec3 right = RightAt(along);
    float nearest = 22, wish = 0;
    for (const BareRace::Racer& other : drive.racers) {
      if (!other.car || other.car.Get() == &car) continue;
      const vec3 there = other.car->transform->WorldPosition();
      const float ahead = glm::dot(there - here, way.Direction(along));
      if (ahead < -4.5f || ahead > nearest) continue;
      nearest = ahead;
      const float his = glm::dot(there - way.At(way.Nearest(there)), right);
      wish = his + (glm::dot(here - way.At(along), right) > his ? 2.7f : -2.7f);
    }
    wish = glm::clamp(wish, -2.7f, 2.7f) * (SpeedAt(along + 15) < 24 ? 0.3f : 1);
    lane += glm::clamp(wish - lane, -0.09f, 0.09f);
  }

  BareRace& drive;
  float share, lane = 0;  // metres to the right of the way
  Spline way;
  std::vector<float> speeds;  // m/s
};
