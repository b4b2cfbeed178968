// Steps for scripts that play the game:
//   story 2                     every story of the first zone before this one counts as won
//   drive 90s                   follows the course, or fetches and brings passengers, as a decent driver does, with the
//                               keys of a keyboard, until the mission is over or that time has passed
//   drive stop 90s              until somebody gets in or out
#include "engine/base/Spline.h"
#include "engine/platform/Input.h"
#include "engine/play/PlayScript.h"
#include "game/city/guidance/WayPointTracker.h"
#include "game/city/map/MapController.h"
#include "game/gameplay/GameplayManager.h"
#include "game/missions/Mission.h"
#include "game/missions/track/RacingTrack.h"
#include "game/save/player/PlayerData.h"
#include "game/save/player/PlayerInfo.h"
#include "game/vehicles/ai/VKX_AIZones.h"
#include "game/vehicles/kit/VKX_CarControllerV3.h"

namespace {

struct CourseAhead {
  Ref<VKX_CarControllerV3> car;  // the player's; none: there is nothing to drive, or no longer
  std::vector<vec3> way;         // waypoints, and the goal
  bool circuit = false;
  std::optional<vec3> goal;  // of a ride: it changes
};

// Where the player has to go now.
CourseAhead FindCourse() {
  GameplayManager* game = GameplayManager::IfAvailable();
  if (!game || game->gameState != GameState::IN_PLAYING) return {};
  if (const auto ride = game->RideAhead()) return {game->GetCurrentCar(), {}, false, ride->GetTargetPoint()};
  if (const MapController* map = MapController::IfAvailable(); map && map->CustomGpsPin())
    return {game->GetCurrentCar(), {}, false, map->CustomGpsPin()};
  const RacingTrack* track = game->CurrentTrack();
  if (!track || !track->wayPointsContainer) return {};
  CourseAhead course{game->GetCurrentCar(), {}, track->requiredLaps > 1};
  for (const auto& waypoint : track->wayPointsContainer->waypoints)
    course.way.push_back(waypoint->transform->WorldPosition());
  if (!course.circuit && track->goalPoint)
    for (const float beyond : {0.f, 40.f, 80.f}) course.way.push_back(track->goalPoint->ToWorld({0, 0, beyond}));
  return course;
}

// Knows before each bend how fast it can be taken, and goes past who is slower.
class KeyDriver {
 public:
  explicit KeyDriver(const CourseAhead& course) : car(course.car), goal(course.goal) {
    if (goal) {
      way = Spline(car->Get<WayPointTracker>()->GenerateDirectPathToGoal(car->transform->WorldPosition(), *goal));
      PlanSpeeds(false);
      return;
    }
    std::vector<vec3> line;
    const auto add = [&](vec3 p) {
      if (line.empty() || glm::distance(p, line.back()) > 3) line.push_back(p);
    };
    if (!course.circuit) add(car->transform->WorldPosition());
    for (const vec3& waypoint : course.way) add(waypoint);
    way = Spline(line, course.circuit);
    PlanSpeeds(course.circuit);
  }

  void Drive(float seconds) {
    const vec3 here = car->transform->WorldPosition();
    const float speed = car->speed / 3.6f, along = way.Nearest(here);
    standing = speed < 1 ? standing + seconds : 0;
    if (standing > 2) backwards = 1.5f;  // against something
    backwards -= seconds;

    ChooseLane(here, along);
    const float ahead = along + 5 + 0.35f * speed;
    const vec3 to = glm::inverse(car->transform->WorldRotation()) * (way.At(ahead) + RightAt(ahead) * lane - here);
    float steer = glm::clamp(glm::degrees(std::atan2(to.x, to.z)) / car->steerAngle * 1.6f, -1.f, 1.f);
    if (backwards > 0) steer = -steer;
    constexpr float turningRound = 6;  // m/s
    const float planned = SpeedAt(along + 0.15f * speed) * pace;
    const float wanted = to.z < 0 ? std::min(planned, turningRound) : planned;
    constexpr float tolerance = 0.05f;  // of the steering
    Hold(steer - car->steerInput<-tolerance, steer - car->steerInput> tolerance, backwards <= 0 && speed < wanted,
         backwards > 0 || speed > wanted + 1.5f);
  }

  // Whether this is still the way to go. Rides lead elsewhere with each step, and may begin with a wrong turn.
  bool Follows(const CourseAhead& course) const {
    constexpr float astray = 18;  // metres
    if (!goal || !course.goal) return goal == course.goal;
    const vec3 here = car->transform->WorldPosition();
    return *goal == *course.goal && glm::distance(way.At(way.Nearest(here)), here) < astray;
  }

  void LetGo() { Hold(false, false, false, false); }

 private:
  static constexpr float pace = 0.85f;                            // of what the tyres allow
  static constexpr float apart = 2, sideways = 21, braking = 13;  // metres, m/s²

  static void Hold(bool left, bool right, bool gas, bool brake) {
    Input::SetKey("Left", left);
    Input::SetKey("Right", right);
    Input::SetKey("W", gas);
    Input::SetKey("S", brake);
  }

  void PlanSpeeds(bool circuit) {
    speeds.assign(size_t(way.Length() / apart) + 1, car->maxspeed / 3.6f);
    for (size_t i = 0; i < speeds.size(); ++i) {
      const vec3 in = way.Direction(float(i) * apart - 5), out = way.Direction(float(i) * apart + 5);
      const float bend = std::acos(glm::clamp(glm::dot(in, out), -1.f, 1.f)) / 10;
      speeds[i] = std::min(speeds[i], std::sqrt(sideways / std::max(bend, 1e-4f)));
    }
    for (int round = 0; round < 2; ++round)
      for (size_t i = speeds.size(); i-- > 0;)
        if (const size_t next = (i + 1) % speeds.size(); next || circuit)
          speeds[i] = std::min(speeds[i], std::sqrt(speeds[next] * speeds[next] + 2 * braking * apart));
  }
  float SpeedAt(float metres) const { return speeds[size_t(metres / apart) % speeds.size()]; }
  vec3 RightAt(float metres) const {
    const vec3 ahead = way.Direction(metres);
    return {ahead.z, 0, -ahead.x};
  }

  void ChooseLane(vec3 here, float along) {
    constexpr float beside = 2.7f, shift = 0.075f;  // metres, and metres each frame
    const vec3 right = RightAt(along);
    float nearest = 22, wish = 0;
    for (const VKX_CarControllerV3* other : FindAll<VKX_CarControllerV3>()) {
      if (other == car.Get()) continue;
      const vec3 there = other->transform->WorldPosition();
      const float ahead = glm::dot(there - here, way.Direction(along));
      if (ahead < -4.5f || ahead > nearest || glm::distance(here, there) > 30) continue;
      nearest = ahead;
      const float his = glm::dot(there - way.At(way.Nearest(there)), right);
      wish = his + (glm::dot(here - way.At(along), right) > his ? beside : -beside);
    }
    wish = glm::clamp(wish, -beside, beside) * (SpeedAt(along + 15) < 24 ? 0.3f : 1);
    lane += glm::clamp(wish - lane, -shift, shift);
  }

  Ref<VKX_CarControllerV3> car;
  std::optional<vec3> goal;  // of a ride
  Spline way;
  std::vector<float> speeds;          // m/s
  float lane = 0;                     // metres to the right of the way
  float standing = 0, backwards = 0;  // seconds
};

const PlayVerb driveVerb("drive", [](PlayStep& step) {
  static std::optional<KeyDriver> driver;
  const CourseAhead course = FindCourse();
  if (step.frame == 0) {
    if (!step.OrGiveUp(bool(course.car))) return false;
    driver.emplace(course);
    step.frame = 1;
    step.spent = 0;
  }
  const bool held = course.car && !course.car->canControl, oneLeg = step.words.size() > 1 && step.words[1] == "stop";
  const bool over = !course.car || (held && oneLeg) || step.spent >= step.Seconds().value_or(60);
  if (over || held) {
    driver->LetGo();
  } else {
    if (!driver->Follows(course)) driver.emplace(course);
    driver->Drive(1 / 60.f);
  }
  return over;
});

const PlayVerb storyVerb("story", [](PlayStep& step) {
  const int wanted = std::stoi(step.Need(1)), kind = int(MissionMarkerType::Story);
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.OrGiveUp(player && player->userData)) return false;
  player->userData->gameProgress.Change([&](GameProgressData& progress) {
    while (progress.GetMissionProgress(0, kind) < wanted - 1) progress.MissionComplete(0, kind);
  });
  return true;
});

}  // namespace
