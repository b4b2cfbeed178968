#pragma once
#include "engine/interface/Image.h"
#include "game/Game.h"

// Shows a skin that the player has just got.
class SkinObtainedPopup : public Component {
 public:
  Ref<Image> skinCarImage;
  void Populate(const std::string& skinGuid);
  MEMBERS(SkinObtainedPopup, Component, skinCarImage)
};
