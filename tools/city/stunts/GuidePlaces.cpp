#include "tools/city/stunts/Stunts.h"

using namespace engine;

namespace {

// Metres from the start of the course to its first bend, which has to lead to the left: in front of it,
// TutorialMissionOneNew asks the player to steer that way.
size_t FirstBend(const std::vector<vec3>& line) {
  constexpr float straightEnough = 0.985f;  // cosine of ten degrees; smaller turns don't count as bends
  const vec3 ahead = glm::normalize(line[1] - line[0]), right = RightVector(ahead);
  for (size_t i = 1; i + 1 < line.size(); ++i) {
    const vec3 direction = glm::normalize(line[i + 1] - line[i]);
    if (glm::dot(direction, ahead) >= straightEnough) continue;
    if (glm::dot(direction, right) > 0) throw std::runtime_error("the first drive has to turn left first");
    return i;
  }
  throw std::runtime_error("the first drive never turns");
}

}  // namespace

// The guide speaks before the first bend, halfway, and before the finish. A ring marks the door of the garage.
void Stunts::GuidePlaces() {
  constexpr size_t beforeBend = 25, beforeFinish = 40;  // metres; the line has one point per metre
  constexpr float width = 30, height = 6, depth = 3;    // metres
  const std::vector<vec3>& line = course.line;
  const size_t bend = FirstBend(line);
  const size_t places[] = {bend - std::min(bend, beforeBend), line.size() / 2, line.size() - 1 - beforeFinish};
  for (int number = 0; number < 3; ++number) {
    const vec3 position = line[places[number]], direction = line[places[number] + 1] - position;
    children.push_back(Placed(fmt::format("Milestone_{}", number), position,
                              glm::degrees(std::atan2(direction.x, direction.z)),
                              {{"TutorialMilestone", {{"milestone", number}}},
                               {"BoxCollider", {{"isTrigger", true}, {"size", {width, height, depth}}}}}));
  }
  children.push_back(Placed(
      "Ring", course.track.goal, 0,
      {{"MeshRenderer", {{"levels", Json::array({{{"mesh", "people/ring_dropoff"}}})}, {"castsShadow", false}}}}));
}
