#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Members.h"
#include "game/driving/city/quality/CityQualityBudget.h"

namespace engine {
class Material;
}
namespace Qv::City {

// The materials of the city's own look, from content resources/CityLookSettings.json. Light and haze come from the
// environments, which depend on the time of day.
struct CityLookSettings {
  static constexpr const char* ResourceName = "CityLookSettings";
  // Materials with a simplified version for slow and hot devices. The full version is the normal look.
  std::vector<std::string> roadMaterials, pavingMaterials, buildingMaterials;
};
FIELDS(CityLookSettings, roadMaterials, pavingMaterials, buildingMaterials)

// Switches the city's surfaces between their full and their simplified version, as the budget demands.
class CityLook {
 public:
  void Apply(const CityQualityBudget& budget, bool worldLighting);
  void Release();

 private:
  void SetFullSurfaces(bool full);
  std::optional<CityLookSettings> _settings;
  std::optional<bool> _surfacesDrawn;  // whether the full version is drawn; empty: the materials are unchanged
  // They stay loaded, because they would go back to their full version otherwise.
  std::vector<std::shared_ptr<engine::Material>> simplifiedMaterials;
};

}  // namespace Qv::City
