#pragma once
#include "game/driving/city/quality/CityCulling.h"

namespace engine {
class Camera;
}

namespace Qv::City {

// The camera that the city is seen by: that of the garage while the player is there.
engine::Camera* ViewCamera();

}  // namespace Qv::City

namespace Qv::Utils {

// Hides things that are too far away for their size. The budget says how far that is.
class DistantCameraHider : public Component {
 public:
  std::vector<Ref<MeshRenderer>> managedObjects;

  void OnLateUpdate() override;
  void OnDisable() override;
  static constexpr int order = 70;  // after the camera
  MEMBERS(DistantCameraHider, Component, managedObjects)

 private:
  struct Thing {
    Ref<MeshRenderer> renderer;
    vec3 centre{0};
    float radius = 0;
    uint8_t cullClass = 0;
    bool eligible = true, suppressed = false;  // eligible: no other component manages it
  };
  void Begin();
  void OwnersChanged() { ownershipDirty = true; }
  void ReadOwners();
  void ReadBands();
  void Measure(size_t from, size_t to);
  void Suppress(Thing& thing, bool on);
  std::vector<Thing> things;
  City::CityBands bands{};
  size_t next = 0;  // the first thing to measure in the next frame
  bool ownershipDirty = false, all = false;
  vec3 lastEye{0};
};

}  // namespace Qv::Utils

namespace Qv::City {

// Drops a chosen set of things at the lowest quality level, and while the device is hot.
class RiziRodLowTierPropCuller : public Component, public ICityRendererOwner {
 public:
  std::vector<Ref<MeshRenderer>> lowTierDroppedRenderers;
  void SetRenderers(std::vector<Ref<MeshRenderer>> renderers);
  void ApplyBudget(const CityQualityBudget& budget);
  void ResetSuppression() { Suppress(false); }
  const std::vector<Ref<MeshRenderer>>& ManagedRenderers() override { return lowTierDroppedRenderers; }

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(RiziRodLowTierPropCuller, Component, lowTierDroppedRenderers)

 private:
  void ApplyEffective();
  void Suppress(bool hide);
  bool _suppressed = false, _registered = false;
};

}  // namespace Qv::City
