#include "game/driving/city/quality/CityManifest.h"

#include "engine/base/Format.h"

namespace Qv::City {

REGISTER(CityBlockAuthoring)
REGISTER(CityPlacementSlot)

namespace {

template <class Record, class Lookup>
bool FindByKey(uint64_t key, const std::vector<Record>& list, Lookup& lookup, Record& found) {
  if (!lookup) {
    lookup.emplace();
    for (size_t i = 0; i < list.size(); ++i) (*lookup)[list[i].key] = i;
  }
  const auto entry = lookup->find(key);
  found = entry == lookup->end() ? Record{} : list[entry->second];
  return entry != lookup->end();
}

}  // namespace

// FNV-1a over the text in UTF-16, low bytes first.
uint64_t CityIds::Hash64(std::string_view id) {
  uint64_t hash = 14695981039346656037ull;
  const auto feed = [&](uint32_t unit) {
    for (const uint32_t byte : {unit & 255, unit >> 8}) hash = (hash ^ byte) * 1099511628211ull;
  };
  for (size_t at = 0; at < id.size();) {
    const uint32_t code = NextCode(id, at);
    if (code < 0x10000) {
      feed(code);
    } else {
      feed(0xd800 + ((code - 0x10000) >> 10));
      feed(0xdc00 + ((code - 0x10000) & 0x3ff));
    }
  }
  return hash;
}

void CityContentManifest::Assign(const std::string& id, CityRootRole rootRole, const std::string& rootContentKey,
                                 vec3 centre, vec3 extents, std::vector<CityManifestModel> modelList,
                                 std::vector<CityManifestMaterialGroup> groupList,
                                 std::vector<CityManifestPlacement> placementList) {
  schemaVersion = CurrentSchemaVersion;
  rootId = id;
  rootKey = CityIds::Hash64(id);
  role = rootRole;
  contentKey = rootContentKey;
  boundsCentre = centre;
  boundsExtents = extents;
  models = std::move(modelList);
  materialGroups = std::move(groupList);
  placements = std::move(placementList);
  placementLookup.reset();
  modelLookup.reset();
}

bool CityContentManifest::TryGetPlacement(uint64_t key, CityManifestPlacement& placement) const {
  return FindByKey(key, placements, placementLookup, placement);
}
bool CityContentManifest::TryGetModel(uint64_t key, CityManifestModel& model) const {
  return FindByKey(key, models, modelLookup, model);
}

void CityBlockAuthoring::Configure(const std::string& sourceBlockId, int populationSeed) {
  blockId = sourceBlockId;
  seed = populationSeed;
}

void CityPlacementSlot::Configure(const std::string& id, int categories, const std::string& slotZone, vec2 size,
                                  float roadYaw, bool isLocked, CityPlacementSlotMode slotMode) {
  slotId = id;
  allowedCategories = categories;
  zone = slotZone;
  footprint = size;
  entranceYaw = roadYaw;
  locked = isLocked;
  mode = slotMode;
}

void CityPlacementSlot::AssignModel(const std::string& selectedModelId, int selectedVariation, vec3 scale,
                                    SceneObject* instance) {
  modelId = selectedModelId;
  variation = selectedVariation;
  instanceScale = scale;
  generatedInstance = instance;
}

}  // namespace Qv::City
