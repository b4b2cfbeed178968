#include "game/driving/city/lanes/GroundPlane.h"

#include "engine/base/Format.h"
#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/vehicles/ai/RoadProbes.h"

namespace ground {

float FlatAngle(vec3 a, vec3 b) {
  const float lengths = std::sqrt(FlatDot(a, a) * FlatDot(b, b));
  return lengths < 1e-15f ? 0 : glm::degrees(std::acos(glm::clamp(FlatDot(a, b) / lengths, -1.f, 1.f)));
}

int WholeSteps(float wanted, int least) {
  return std::isfinite(wanted) ? std::max(least, int(std::ceil(wanted))) : least;
}

std::string PositionText(vec3 position) {
  return fmt::format("({:.2f}, {:.2f}, {:.2f})", position.x, position.y, position.z);
}

uint32_t SolidLayers() {
  static const uint32_t layers =
      ~(RoadProbes::AllCars() | Layers::Mask({"Pedestrian", "TrafficSystem", "TrafficPassableWall"}));
  return layers;
}

bool IsParkedCar(const std::string& name) { return ContainsAny(name, {"ParkedCar_"}); }

// Includes names that the city doesn't use at present, and those of a race's markers.
bool IsRoadsideObject(const std::string& name) {
  return IsParkedCar(name) ||
         ContainsAny(name, {"StartPoint", "GoalPoint", "TrafficSystem TrafficLight", "SignBoard", "Sign_", "_Sign",
                            "StreetLight", "LampPost", "Bench", "Trash", "Hydrant", "Planter", "BusStop", "Busstop",
                            "Pillar", "Concrete_fence"});
}

uint32_t OpenAreas() {
  const NavMeshController* streets = NavMeshController::IfAvailable();
  return streets ? uint32_t(streets->GetAreaMask(NavMeshController::allAreas)) : Navigation::everywhere;
}

// Searches close by first: a position found there is the nearest, and a wide search goes through hundreds of streets.
std::optional<vec3> OnMesh(vec3 point, float radius) {
  constexpr float closeBy = 3;  // metres
  const uint32_t areas = OpenAreas();
  if (radius > closeBy)
    if (const auto found = Navigation::Nearest(point, closeBy, areas)) return found;
  return Navigation::Nearest(point, radius, areas);
}

StreetRoute FindRoute(vec3 from, float fromRadius, vec3 to, float toRadius) {
  const auto start = OnMesh(from, fromRadius), end = OnMesh(to, toRadius);
  StreetRoute route;
  if (start && end)
    route.complete = Navigation::Route(*start, *end, route.corners, OpenAreas()) == RouteStatus::Complete;
  return route;
}

StreetRoute FindRoute(vec3 from, vec3 to, float radius) { return FindRoute(from, radius, to, radius); }

}  // namespace ground
