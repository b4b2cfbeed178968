#include "game/city/guidance/NavMeshController.h"

REGISTER(NavMeshController)
int NavMeshController::GetAreaMask(int) const {
  NotBuilt("NavMeshController::GetAreaMask");
  return {};
}
vec3 NavMeshController::RandomNavmeshLocation(vec3, float, float, int) const {
  NotBuilt("NavMeshController::RandomNavmeshLocation");
  return {};
}
vec3 NavMeshController::RandomNavmeshLocationWithMask(vec3, float, float, int) const {
  NotBuilt("NavMeshController::RandomNavmeshLocationWithMask");
  return {};
}
std::vector<vec3> NavMeshController::GetCorners(vec3, vec3) const {
  NotBuilt("NavMeshController::GetCorners");
  return {};
}
std::vector<vec3> NavMeshController::GetCorners(vec3, vec3, const std::vector<Ref<SceneObject>>&, int) const {
  NotBuilt("NavMeshController::GetCorners");
  return {};
}
float NavMeshController::calculateDistance(vec3, vec3) const {
  NotBuilt("NavMeshController::calculateDistance");
  return {};
}
bool NavMeshController::IsPointOnValidNavMesh(vec3) const {
  NotBuilt("NavMeshController::IsPointOnValidNavMesh");
  return {};
}
float NavMeshController::GetTriangleArea(int) const {
  NotBuilt("NavMeshController::GetTriangleArea");
  return {};
}
int NavMeshController::GetRandomTriangleOnNavMesh() const {
  NotBuilt("NavMeshController::GetRandomTriangleOnNavMesh");
  return {};
}
vec3 NavMeshController::GetRandomPointOnTriangle(int) const {
  NotBuilt("NavMeshController::GetRandomPointOnTriangle");
  return {};
}
vec3 NavMeshController::GetRandomPointOnNavMesh() const {
  NotBuilt("NavMeshController::GetRandomPointOnNavMesh");
  return {};
}
vec3 NavMeshController::GetConnectedPointOnNavMesh(vec3) const {
  NotBuilt("NavMeshController::GetConnectedPointOnNavMesh");
  return {};
}
