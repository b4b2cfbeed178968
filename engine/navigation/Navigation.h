#pragma once
#include <span>

#include "engine/scene/Component.h"

namespace engine {

enum class RouteStatus { None, Partial, Complete };

// Finds drivable positions and routes on the navigation mesh. Each named area has one bit; `everywhere` includes all of
// them.
struct Navigation {
  static constexpr uint32_t everywhere = ~0u;
  static constexpr float anyDistance = 1e4f;  // a radius for Nearest() without a limit

  static uint32_t Area(std::string_view name);  // the bit of the area; 0 if there is none of that name
  static std::optional<vec3> Nearest(vec3 point, float radius, uint32_t areas = everywhere);
  // Finds the corners of the shortest route, including both ends. A partial route ends as close to the destination as
  // possible.
  static RouteStatus Route(vec3 from, vec3 to, std::vector<vec3>& corners, uint32_t areas = everywhere);
  // Returns 0 if there is no mesh near `point`.
  static float DistanceToEdge(vec3 point, float maxDistance, uint32_t areas = everywhere);
  static std::vector<vec3> Triangles(uint32_t areas = everywhere);  // three corners each
};

// Makes Navigation use the mesh content/navigation/FILE. If several are enabled, the one that was enabled last is used.
class NavMesh : public Component {
 public:
  std::string file;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(NavMesh, Component, file)
};

}  // namespace engine
