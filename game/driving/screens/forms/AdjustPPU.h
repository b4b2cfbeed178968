#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

namespace standardmodules::Scripts {

// Adjusts the resolution of the sliced image on this object, so that its edges look equally sharp on phones and
// tablets. Not used so far.
class AdjustPPU : public Component {
 public:
  float phone = 1, tablet = 1;  // pixels per canvas unit

  float GetTargetPixelsPerUnit() const;
  void OnEnable() override { Apply(); }
  void OnResize() override { Apply(); }
  MEMBERS(AdjustPPU, Component, phone, tablet)

 private:
  void Apply();
};

// Adds mesh colliders to all meshes below this object, or removes them. A tool for building scenes. Not used so far.
class AddChildMeshColliders : public Component {
 public:
  void AddMeshColliders();
  void RemoveMeshColliders();
  MEMBERS(AddChildMeshColliders, Component, AddMeshColliders, RemoveMeshColliders)
};

}  // namespace standardmodules::Scripts
