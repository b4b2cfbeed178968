#pragma once
#include "game/driving/progression/crates/BonusPartListItem.h"
#include "game/shared/ui/QvDialogMono.h"

// Shows the mods that the player has just got.
class BonusPartsObtainedPopup : public QvDialogMono {
 public:
  Ref<BonusPartListItem> tileTemplate;
  Ref<SceneObject> tileParent;
  Event<> OnPopupOpened, OnPopupClosed;

  void Populate(const std::vector<CarBonusPart>& bonusParts);
  void Close() { object->SetActive(false); }

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(BonusPartsObtainedPopup, QvDialogMono, tileTemplate, tileParent, Close)

 private:
  std::vector<Ref<BonusPartListItem>> _bonusPartListItems;
};
