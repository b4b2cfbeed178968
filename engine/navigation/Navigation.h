#pragma once
#include <span>

#include "engine/scene/Component.h"

namespace engine {

enum class RouteStatus { None, Partial, Complete };

// Where one can drive, and how to get there. Areas have names and a bit each; "everywhere" is all of them.
struct Navigation {
  static constexpr uint32_t everywhere = ~0u;
  static constexpr float anyDistance = 1e4f;

  static uint32_t Area(std::string_view name);  // its bit; 0 when there is none
  static std::optional<vec3> Nearest(vec3 point, float radius, uint32_t areas = everywhere);
  // The corners of the shortest way, both ends included; partial ones end where they come closest.
  static RouteStatus Route(vec3 from, vec3 to, std::vector<vec3>& corners, uint32_t areas = everywhere);
  static float DistanceToEdge(vec3 point, float most, uint32_t areas = everywhere);
  static std::vector<vec3> Triangles(uint32_t areas = everywhere);  // three corners each
};

// While it is enabled, Navigation answers by the mesh of content navigation/FILE.
class NavMesh : public Component {
 public:
  std::string file;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(NavMesh, Component, file)
};

}  // namespace engine
