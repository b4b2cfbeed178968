#pragma once
#include "engine/interface/Pointer.h"
#include "game/Game.h"

namespace Assets::Scripts {

// Duplicates its object when it is touched. Not used so far.
class CubeTouch : public Component, public PointerTarget {
 public:
  bool TakesPress() const override { return true; }
  void OnClick(const PointerEvent&) override { CopyAt(object, transform->WorldPosition(), transform->WorldRotation()); }
  MEMBERS(CubeTouch, Component)
};

}  // namespace Assets::Scripts
