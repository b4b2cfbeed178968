#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// A button that opens the mods for a part, and shows how many can be fitted.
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
