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

// What the city's own look replaces: content resources/CityLookSettings.json. Light and haze are those of the
// environments, which know day and night.
struct CityLookSettings {
  static constexpr const char* ResourceName = "CityLookSettings";
  // Materials that have a plain form for weak and hot devices. Their full form is the normal look.
  std::vector<std::string> roadMaterials, pavingMaterials, buildingMaterials;
};
FIELDS(CityLookSettings, roadMaterials, pavingMaterials, buildingMaterials)

// Shows the surfaces of the city in full, or plain where the budget says so.
class CityLook {
 public:
  void Apply(const CityQualityBudget& budget, bool worldLighting);
  void Release();

 private:
  void Redraw(bool surfaces);
  std::optional<CityLookSettings> _settings;
  std::optional<bool> _surfacesDrawn;                   // none: the materials are untouched
  std::vector<std::shared_ptr<engine::Material>> kept;  // the plain ones: stay loaded, so that they stay plain
};

}  // namespace Qv::City
