// Paints traffic cars in the colours of a palette. Taxis, large buses and emergency vehicles keep their own.
#include "engine/base/Format.h"
#include "engine/draw/MeshRenderer.h"
#include "game/driving/city/traffic/TrafficAgentUpdateManager.h"

namespace {

constexpr vec3 TrafficPaintPalette[] = {
    {0.11f, 0.20f, 0.40f}, {0.56f, 0.11f, 0.13f}, {0.18f, 0.20f, 0.23f}, {0.11f, 0.33f, 0.56f}, {0.12f, 0.32f, 0.22f},
    {0.48f, 0.28f, 0.14f}, {0.32f, 0.36f, 0.41f}, {0.42f, 0.11f, 0.20f}, {0.68f, 0.48f, 0.10f}, {0.13f, 0.34f, 0.38f}};

// Decides by the name of the material.
bool ShouldTintVehicleBodyMaterial(const std::string& path) {
  const std::string name = LowerCase(path.substr(path.rfind('/') + 1));
  if (name.empty()) return false;
  if (name.starts_with("police_2_body_d_traffic")) return true;
  if (ContainsAny(name, {"taxi", "police", "fire", "schoolbus", "city_bus", "big_bus", "ambulance"})) return false;
  if (name == "minibus" || name.starts_with("minibus (instance)")) return true;
  return name.find("body") != std::string::npos || name.starts_with("disco_d");
}

}  // namespace

void TrafficAgentUpdateManager::ApplyVehiclePaintVariety(SceneObject* vehicleGo, int agentSeed) {
  if (!vehicleGo) return;
  const uint32_t hash = uint32_t(agentSeed) * 13 + uint32_t(vehicleGo->Id()) * 7;
  const vec3 paint = TrafficPaintPalette[size_t(std::abs(int64_t(int32_t(hash)))) % std::size(TrafficPaintPalette)];
  for (MeshRenderer* renderer : vehicleGo->AllInChildren<MeshRenderer>(Inactive::Include)) {
    if (vec3(renderer->values0) != vec3(1)) continue;  // painted already
    const auto isBodywork = [](const std::shared_ptr<Material>& material) {
      return material && ShouldTintVehicleBodyMaterial(material->path);
    };
    const bool needsPaint = std::ranges::any_of(renderer->materials, isBodywork) ||
                            std::ranges::any_of(renderer->levels, isBodywork, &MeshLevel::material);
    // The palette has screen colours. Their squares are close to linear light, which the shaders need.
    if (needsPaint) renderer->values0 = vec4(paint * paint, renderer->values0.a);
  }
}
