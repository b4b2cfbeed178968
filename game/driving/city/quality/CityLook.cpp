#include "game/driving/city/quality/CityLook.h"

#include "engine/assets/Content.h"
#include "engine/draw/Material.h"

namespace Qv::City {

using namespace engine;

void CityLook::Apply(const CityQualityBudget& budget, bool worldLighting) {
  if (!worldLighting || !CityLookPolicy::Active(budget)) return Release();
  if (!_settings) {
    const std::string path = fmt::format("resources/{}.json", CityLookSettings::ResourceName);
    if (!Content::Has(path)) throw std::runtime_error("Missing Resources/CityLookSettings.");
    CityLookSettings read;
    FromText(Content::ReadOrThrow(path), path, read);
    _settings = read;
  }
  const bool full = CityLookPolicy::Surfaces(budget);
  if (_surfacesDrawn != full) SetFullSurfaces(full);
}

// All renderers share these materials, so changing a flag on each material is enough.
void CityLook::SetFullSurfaces(bool full) {
  _surfacesDrawn = full;
  for (const auto* names : {&_settings->roadMaterials, &_settings->pavingMaterials, &_settings->buildingMaterials})
    for (const std::string& name : *names) {
      const std::shared_ptr<Material> material = Material::Load(name);
      material->plain = !full;
      if (!full) simplifiedMaterials.push_back(material);
    }
  if (full) simplifiedMaterials.clear();
}

void CityLook::Release() {
  if (_settings && _surfacesDrawn) SetFullSurfaces(true);
  _surfacesDrawn.reset();
}

}  // namespace Qv::City
