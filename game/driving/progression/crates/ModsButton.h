#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// Beside an upgrade of a car: leads to the mods for that slot, and tells how many there are to put on.
class ModsButton : public Component {
 public:
  std::string partName;
  Ref<Text> count;
  Ref<SceneObject> countMark;

  void OnClick();
  void OnEnable() override;
  MEMBERS(ModsButton, Component, partName, count, countMark, OnClick)

 private:
  void ShowCount();
};
