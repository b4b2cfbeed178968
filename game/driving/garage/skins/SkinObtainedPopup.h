#pragma once
#include "game/driving/garage/skins/SkinSelectLayout.h"
#include "game/shared/ui/QvDialogMono.h"

// Shows a skin that the player has just got, and the car that it is for.
class SkinObtainedPopup : public QvDialogMono {
 public:
  Ref<SkinPreviewItem> skinPreviewItem;
  Ref<Image> skinCarImage;
  void Populate(const std::string& skinGuid);
  MEMBERS(SkinObtainedPopup, QvDialogMono, skinPreviewItem, skinCarImage)
};
