#pragma once
#include "engine/interface/Pressable.h"
#include "game/core/text/LocalizationManager.h"

// Shows the label of the button or switch beside it in the player's language.
class LocalizedLabel : public Component {
 public:
  std::string txtTag;
  MEMBERS(LocalizedLabel, Component, txtTag)

  void OnEnable() override;
  void OnDisable() override;

 private:
  void Localize();
};
