#pragma once
#include "game/driving/city/quality/CityCulling.h"

namespace Qv::Utils {

// Hides things that are too far away for their size. The budget says how far that is.
class DistantCameraHider : public Component {
 public:
  std::vector<Ref<MeshRenderer>> managedObjects;  // that stand still: their places are noted once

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
  size_t next = 0;                           // the first thing to measure in the next frame
  bool ownershipDirty = false, all = false;  // all: the next frame measures every thing
  vec3 lastEye{0};
};

}  // namespace Qv::Utils
