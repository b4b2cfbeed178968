#include "tools/city/courses/Modes.h"

#include <set>

#include "tools/city/Objects.h"
#include "tools/city/courses/Dressing.h"

using namespace engine;

namespace {

Json Placed(const std::string& name, vec3 position, float angle) {
  return {{"name", name}, {"position", Objects::Numbers(position)}, {"angles", Objects::Numbers({0, angle, 0})}};
}

Json LineTrigger(float halfWidth) {
  constexpr float height = 4, depth = 2;  // metres
  return {{"isTrigger", true}, {"size", {2 * halfWidth, height, depth}}, {"centre", {0, 1, 0}}};
}

// `path` is the path of the course from the root of the scene. On obstacle courses, cars have to drive through each
// waypoint. Otherwise it is enough to come close.
Json RaceCourse(const TrackData& track, const std::string& name, const std::string& path, const std::string& mode) {
  constexpr float waypointHalfWidth = 13;  // metres to each side, including the pavement
  const bool driveThrough = mode == "Obstacle";
  Json waypoints = Json::array(), listed = Json::array();
  vec3 last = track.start;
  for (const vec3& position : track.waypoints) {
    const std::string number = std::to_string(waypoints.size() + 1);
    const vec3 way = position - std::exchange(last, position);
    Json waypoint = Placed("Waypoint_" + number, position, glm::degrees(std::atan2(way.x, way.z)));
    waypoint["tag"] = "Waypoint";
    if (driveThrough) waypoint["with"]["BoxCollider"] = LineTrigger(waypointHalfWidth);
    waypoints.push_back(waypoint);
    listed.push_back(path + "/Waypoints/Waypoint_" + number);
  }
  Json gate = Placed("StartingGate", Dressing::StartLine(track), track.startAngle);
  gate["with"]["BoxCollider"] = LineTrigger(track.startHalfWidth);
  gate["with"]["StartingGate"] = Json::object();
  Json goal = Placed("GoalPoint", track.goal, track.goalAngle);
  goal["with"]["BoxCollider"] = LineTrigger(track.goalHalfWidth);
  goal["with"]["GoalLine"]["goalParticleContainer"] = path + "/GoalPoint/GoalParticleContainer";
  // No fireworks after speed cameras and jumps: their result is only known after the line, and the player may have
  // failed.
  if (mode == "Racing" || mode == "Obstacle") goal["with"]["GoalLine"]["effectName"] = "GoalFireworks";
  goal["children"].push_back({{"name", "GoalParticleContainer"}});
  Json container{{"name", "Waypoints"}, {"children", waypoints}};
  container["with"]["VKX_AIWaypointsContainer"]["waypoints"] = listed;

  Json bends{{"name", "Bends"}, {"children", Json::array()}};
  for (const TrackBend& bend : track.bends) {
    Json zone = Placed("BrakeZone", bend.position, 0);
    zone["with"]["BoxCollider"] = {{"isTrigger", true}, {"size", {2, 2, 2}}};  // rivals notice it from 20 m away
    zone["with"]["VKX_AIBrakeZone"]["targetSpeed"] = bend.speed;
    bends["children"].push_back(zone);
  }

  Json grid{{"name", "Grid"}, {"children", Json::array()}}, slots = Json::array();
  for (int slot = 0; slot < TrackData::gridSlots; ++slot) {
    const vec2 offset = TrackData::GridSlot(track.number, slot);
    const vec3 position =
        track.start + FromEuler({0, track.startAngle, 0}) * vec3(offset.x, TrackData::aboveRoad, offset.y);
    const std::string slotName = "Slot_" + std::to_string(slot + 1);
    grid["children"].push_back(Placed(slotName, position, track.startAngle));
    slots.push_back(path + "/Grid/" + slotName);
  }

  Json course{{"name", name}, {"active", false}};
  course["with"]["RacingTrack"] = {{"level", track.number},
                                   {"requiredLaps", track.laps},
                                   {"dressing", track.dressing},
                                   {"light", track.light},
                                   {"startingPoint", path + "/StartPoint"},
                                   {"startingGate", path + "/StartingGate"},
                                   {"goalPoint", path + "/GoalPoint"},
                                   {"npcStartPoints", slots},
                                   {"wayPointsContainer", path + "/Waypoints"}};
  for (Json& part :
       std::vector<Json>{Placed("StartPoint", track.start, track.startAngle), gate, goal, container, bends, grid})
    course["children"].push_back(part);
  return course;
}

// Missions find races and obstacle courses by number, and all others by index, see MissionMode::ChooseByIndex(). For
// those, number and index have to be the same, because the objects of every course are named by its number.
void CheckNumbers(const std::string& mode, const std::vector<TrackData>& tracks) {
  const bool byIndex = mode != "Racing" && mode != "Obstacle";
  std::set<int> numbers;
  for (const TrackData& track : tracks) {
    if (byIndex && track.number != int(numbers.size()))
      throw std::runtime_error(fmt::format("{} {} needs the number {}", mode, track.name, numbers.size()));
    if (!numbers.insert(track.number).second)
      throw std::runtime_error(fmt::format("{} {} has the number of another one", mode, track.name));
  }
}

}  // namespace

std::string FlightClip(const TrackData& track) { return fmt::format("city/flight_{}", track.number); }

Json ModeObjects(const CoursesByMode& courses, const std::string& greatWall) {
  const std::string root = "GameScene";
  Json settings{{"inGameObjects", "InGameObjects"},
                {"directionalLight", "directionalLight"},
                {"greatWallClosedObjects", greatWall}};
  Json modes = Json::array();
  // Each mode, and the member of GameScene that refers to it. tracks.json uses the same names.
  constexpr std::pair<const char*, const char*> members[] = {
      {"Racing", "racingMode"}, {"SpeedCamera", "speedMode"},   {"Obstacle", "obstacleMode"},
      {"FreeRoam", "freeMode"}, {"FloorJump", "floorJumpMode"}, {"DistanceJump", "distanceJumpMode"}};
  for (const auto& [mode, tracks] : courses) {
    if (std::ranges::none_of(members, [&](const auto& known) { return mode == known.first; }))
      throw std::runtime_error("tracks.json: there is no mode " + mode);
    CheckNumbers(mode, tracks);
  }
  for (const auto& [mode, member] : members) {
    Json object{{"name", mode}}, tracks = Json::array();
    if (const auto found = courses.find(mode); found != courses.end())
      for (const TrackData& track : found->second) {
        const std::string name = fmt::format("Track_{}", track.number),
                          path = fmt::format("{}/{}/{}", root, mode, name);
        Json course = RaceCourse(track, name, path, mode);
        if (mode == std::string("Racing")) {
          course["with"]["RacingTrack"]["IntroCam"] = path + "/IntroCam";
          course["children"].push_back(
              {{"name", "IntroCam"},
               {"active", false},
               {"with",
                {{"Camera", {{"fieldOfView", 55}, {"depth", -1}}}, {"Animator", {{"clips", FlightClip(track)}}}}}});
        }
        object["children"].push_back(course);
        tracks.push_back(path);
      }
    object["with"][std::string(mode) + "Mode"] = tracks.empty() ? Json::object() : Json{{"racingTracks", tracks}};
    modes.push_back(object);
    settings[member] = root + "/" + mode;
  }
  Json scene{{"name", root}, {"children", modes}};
  scene["with"]["GameScene"] = settings;
  scene["with"]["SceneEnvironment"]["environment"] = "day";
  return scene;
}
