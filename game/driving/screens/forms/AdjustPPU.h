#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

// Not used so far.

namespace standardmodules::Scripts {

// Keeps the edges of the sliced picture beside it equally sharp on phones and tablets.
class AdjustPPU : public Component {
 public:
  float phone = 1, tablet = 1;  // pixels on a unit of the canvas

  float GetTargetPixelsPerUnit() const;
  void OnEnable() override { Apply(); }
  void OnResize() override { Apply(); }
  MEMBERS(AdjustPPU, Component, phone, tablet)

 private:
  void Apply();
};

// Makes everything visible below it solid, or lets cars through again. For people who build scenes.
class AddChildMeshColliders : public Component {
 public:
  void AddMeshColliders();
  void RemoveMeshColliders();
  MEMBERS(AddChildMeshColliders, Component, AddMeshColliders, RemoveMeshColliders)
};

}  // namespace standardmodules::Scripts
