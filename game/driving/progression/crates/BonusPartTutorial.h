#pragma once
#include "game/driving/progression/crates/BonusPartsPopup.h"

// Saves that the player has opened the mods of a car. Nothing else reads this so far.
class BonusPartTutorial : public Component {
 public:
  Ref<BonusPartsPopup> bonusPartsPopup;

  static bool HasTutorialShown();
  static void SetHasTutorialShown(bool shown);
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(BonusPartTutorial, Component, bonusPartsPopup)

 private:
  void OnPopupOpened();
};
