#include "tools/city/Stunts.h"

using namespace engine;

Json Stunts::Build() {
  if (course.Mode() == "SpeedCamera") SpeedTrap();
  if (course.Mode() == "Obstacle") RoadWorks();
  if (course.Mode() == "DistanceJump") BrokenBridge();
  return std::move(children);
}

Json Stunts::Placed(const std::string& name, vec3 place, float angle, Json with) const {
  return {{"name", name},
          {"position", Objects::Numbers(place)},
          {"angles", Objects::Numbers({0, angle, 0})},
          {"with", std::move(with)}};
}

Json Stunts::Level(const std::string& name, const MeshData& mesh, float until) const {
  return Json::array({objects.Level("city/" + name, mesh, 0, until)});
}

vec2 Stunts::Paint(const char* sign) const { return (signs[sign].low + signs[sign].high) * 0.5f; }
