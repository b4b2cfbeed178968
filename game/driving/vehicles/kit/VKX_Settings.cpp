#include "game/driving/vehicles/kit/VKX_Settings.h"

#include "engine/assets/Content.h"

namespace {

template <class T>
T Read(const char* path) {
  T record;
  Guard("[Vehicles]", [&] {
    for (const std::string& error : FromJson(ParseJson(Content::ReadOrThrow(path), path), record))
      LogError("[Vehicles] {}: {}", path, error);
  });
  return record;
}

}  // namespace

VKX_Settings& VKX_Settings::Instance() {
  static VKX_Settings settings = Read<VKX_Settings>("vehicles/settings.json");
  return settings;
}

VKX_GroundMaterials& VKX_GroundMaterials::Instance() {
  static VKX_GroundMaterials grounds = [] {
    auto read = Read<VKX_GroundMaterials>("vehicles/grounds.json");
    if (read.frictions.empty()) read.frictions.emplace_back();
    return read;
  }();
  return grounds;
}

const GroundMaterialFrictions& VKX_GroundMaterials::Of(const std::string& material) const {
  for (const GroundMaterialFrictions& ground : frictions)
    if (ground.groundMaterial == material) return ground;
  static std::set<std::string> reported;
  if (!material.empty() && reported.insert(material).second)
    LogWarning("[Vehicles] grounds.json has no {}: cars drive on it as on the first", material);
  return frictions.front();
}
