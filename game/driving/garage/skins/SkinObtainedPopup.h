#pragma once
#include "game/driving/garage/skins/SkinSelectLayout.h"
#include "game/shared/ui/QvDialogMono.h"

// Shows a skin that the player has just received, and the car that it belongs to.
class SkinObtainedPopup : public QvDialogMono {
 public:
  Ref<SkinPreviewItem> skinPreviewItem;
  Ref<Image> skinCarImage;
  void Populate(const std::string& skinGuid);
  MEMBERS(SkinObtainedPopup, QvDialogMono, skinPreviewItem, skinCarImage)
};
