#include "game/missions/TargetGenerator.h"

REGISTER(TargetGenerator)
SceneObject* TargetGenerator::source() const {
  NotBuilt("TargetGenerator::source");
  return {};
}
vec3 TargetGenerator::GetRandomPointOffMesh(vec3, float, float, int) const {
  NotBuilt("TargetGenerator::GetRandomPointOffMesh");
  return {};
}
Pickup* TargetGenerator::GenerateRandomPickupTarget(float, float, int) {
  NotBuilt("TargetGenerator::GenerateRandomPickupTarget");
  return {};
}
Dropoff* TargetGenerator::GenerateRandomDropOffIndicator(vec3, float, float, int) {
  NotBuilt("TargetGenerator::GenerateRandomDropOffIndicator");
  return {};
}
Pickup* TargetGenerator::GeneratePickupTarget(vec3) {
  NotBuilt("TargetGenerator::GeneratePickupTarget");
  return {};
}
Dropoff* TargetGenerator::GenerateDropOffIndicator(vec3) {
  NotBuilt("TargetGenerator::GenerateDropOffIndicator");
  return {};
}
bool TargetGenerator::CarWithinSpeed(float) const {
  NotBuilt("TargetGenerator::CarWithinSpeed");
  return {};
}
