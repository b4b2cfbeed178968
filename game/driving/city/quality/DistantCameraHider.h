#pragma once
#include "game/driving/city/quality/CityCulling.h"

namespace Qv::Utils {

// Hides objects that are too far away for their size. The quality budget sets the distances.
class DistantCameraHider : public Component {
 public:
  std::vector<Ref<MeshRenderer>> managedObjects;  // must not move, since their positions are only read once

  void OnLateUpdate() override;
  void OnDisable() override;
  static constexpr int order = 70;  // after the camera
  MEMBERS(DistantCameraHider, Component, managedObjects)

 private:
  struct Item {
    Ref<MeshRenderer> renderer;
    vec3 centre{0};
    float radius = 0;
    uint8_t cullClass = 0;
    bool eligible = true, suppressed = false;  // eligible: not managed by another component
  };
  void Begin();
  void OwnersChanged() { ownershipDirty = true; }
  void ReadOwners();
  void ReadBands();
  void CheckItems(size_t from, size_t to);
  void Suppress(Item& item, bool on);
  std::vector<Item> items;
  City::CityBands bands{};
  size_t next = 0;                                // the first item to check in the next frame
  bool ownershipDirty = false, checkAll = false;  // `checkAll`: in the next frame
  vec3 lastEye{0};
};

}  // namespace Qv::Utils
