#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

// Disables everything on the screen that has nothing to do with crates, and restores it as it was. What belongs to
// crates is told by names: an object's own, and those of all objects above it.
class InputBlock {
 public:
  static bool IsCratesRelated(const Button& button);
  static bool IsCratesRelated(const Group& group);

  void BlockAllUIExceptCrates();
  void RestoreAllUIInputs();
  bool Active() const { return active; }

 private:
  std::vector<std::pair<Ref<Button>, bool>> _originalButtonStates;
  std::vector<std::pair<Ref<Group>, bool>> _originalCanvasGroupStates;
  std::vector<std::pair<Ref<ScrollView>, bool>> _originalScrollRectStates;
  bool active = false;
};
