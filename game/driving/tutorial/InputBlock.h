#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

// Disables everything on the screen that isn't related to crates, and restores it later. What is related is decided by
// the names in an object's path, and by the components above and below it.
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
