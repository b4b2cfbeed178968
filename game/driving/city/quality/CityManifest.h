#pragma once
#include "game/Game.h"

// Records what each part of the city contains, and which models were chosen for it. Not used so far.

namespace Qv::City {

enum class CityRootRole { Block, Zone, Scenery, Composition, Scene };
enum class CityModelKind { PrefabRoot, Mesh };
enum class CityPlacementClass { Visual, Gameplay, Collision, RegisteredRoot, Structure };
enum class CityPlacementSlotMode { Generated, Manual };
// Bit sets
enum CityPlacementFlags : int {
  HasRenderers = 1,
  HasLodGroup = 2,
  LodOwnedRenderers = 4,
  RendererOwnerComponent = 8,
  HasCollider = 16,
  HasTrigger = 32,
  HasRigidbody = 64,
  HasBehaviours = 128,
  Tagged = 256,
  Inactive = 512,
  BatchingStatic = 1024
};
struct CityCatalogCategory {
  enum : int {
    None = 0,
    Building = 1,
    Landmark = 2,
    Prop = 4,
    Vegetation = 8,
    Wall = 16,
    Ground = 32,
    Road = 64,
    Sign = 128
  };
};

struct CityIds {
  static uint64_t Hash64(std::string_view id);  // the same in every build
};

struct CityManifestModel {
  std::string id;
  uint64_t key = 0;
  CityModelKind kind = CityModelKind::PrefabRoot;
  std::string contentKey;
  vec3 boundsCentre{0}, boundsExtents{0};
  int rendererCount = 0, lodLevelCount = 0, triangleCount = 0;
};
FIELDS(CityManifestModel, id, key, kind, contentKey, boundsCentre, boundsExtents, rendererCount, lodLevelCount,
       triangleCount)

struct CityManifestMaterialGroup {
  uint64_t key = 0;
  std::vector<std::string> materialIds;
};
FIELDS(CityManifestMaterialGroup, key, materialIds)

struct CityManifestPlacement {
  std::string id;
  uint64_t key = 0;
  int modelIndex = 0, materialGroupIndex = 0;
  vec3 position{0};
  quat rotation{0, 0, 0, 0};
  vec3 scale{0}, boundsCentre{0}, boundsExtents{0};
  CityPlacementClass classification = CityPlacementClass::Visual;
  int flags = 0;  // CityPlacementFlags
  int rendererCount = 0, lodOwnedRendererCount = 0, lodLevelCount = 0;
};
FIELDS(CityManifestPlacement, id, key, modelIndex, materialGroupIndex, position, rotation, scale, boundsCentre,
       boundsExtents, classification, flags, rendererCount, lodOwnedRendererCount, lodLevelCount)

// Lists the contents of a part of the city, as recorded when it was built.
class CityContentManifest {
 public:
  static constexpr int CurrentSchemaVersion = 1;
  int schemaVersion = CurrentSchemaVersion;
  std::string rootId;
  uint64_t rootKey = 0;
  CityRootRole role = CityRootRole::Block;
  std::string contentKey;
  vec3 boundsCentre{0}, boundsExtents{0};
  std::vector<CityManifestModel> models;
  std::vector<CityManifestMaterialGroup> materialGroups;
  std::vector<CityManifestPlacement> placements;

  // Also resets the lookups, which hold indices into these lists.
  void Assign(const std::string& id, CityRootRole rootRole, const std::string& rootContentKey, vec3 centre,
              vec3 extents, std::vector<CityManifestModel> modelList, std::vector<CityManifestMaterialGroup> groupList,
              std::vector<CityManifestPlacement> placementList);
  bool TryGetPlacement(uint64_t key, CityManifestPlacement& placement) const;
  bool TryGetModel(uint64_t key, CityManifestModel& model) const;

 private:
  using Lookup = std::optional<std::unordered_map<uint64_t, size_t>>;
  mutable Lookup placementLookup, modelLookup;  // by key; filled on first use
};
FIELDS(CityContentManifest, schemaVersion, rootId, rootKey, role, contentKey, boundsCentre, boundsExtents, models,
       materialGroups, placements)

// How a block was populated.
class CityBlockAuthoring : public Component {
 public:
  std::string blockId;
  int seed = 0;
  float clearance = 0.25f, fitTolerance = 0.5f;  // metres
  void Configure(const std::string& sourceBlockId, int populationSeed);
  MEMBERS(CityBlockAuthoring, Component, blockId, seed, clearance, fitTolerance)
};

class CityPlacementSlot : public Component {
 public:
  std::string slotId, zone, modelId;
  CityPlacementSlotMode mode = CityPlacementSlotMode::Generated;
  bool locked = false;
  int allowedCategories = CityCatalogCategory::Building;
  vec2 footprint{0};
  float entranceYaw = 0;  // degrees
  int variation = 0;
  vec3 instanceScale{1};
  Ref<SceneObject> generatedInstance;
  void Configure(const std::string& id, int categories, const std::string& slotZone, vec2 size, float roadYaw,
                 bool isLocked, CityPlacementSlotMode slotMode);
  void AssignModel(const std::string& selectedModelId, int selectedVariation, vec3 scale, SceneObject* instance);
  MEMBERS(CityPlacementSlot, Component, slotId, zone, modelId, mode, locked, allowedCategories, footprint, entranceYaw,
          variation, instanceScale, generatedInstance)
};

}  // namespace Qv::City
