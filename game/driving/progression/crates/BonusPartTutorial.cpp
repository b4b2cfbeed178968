#include "game/driving/progression/crates/BonusPartTutorial.h"

#include "game/shared/save/QvPrefs.h"

REGISTER(BonusPartTutorial)

bool BonusPartTutorial::HasTutorialShown() { return QvPrefs::GetBool("HasTutorialShown"); }
void BonusPartTutorial::SetHasTutorialShown(bool shown) { QvPrefs::SetBool("HasTutorialShown", shown); }

void BonusPartTutorial::OnEnable() {
  if (bonusPartsPopup) bonusPartsPopup->OnBonusPartsPopupOpened.Add(this, &BonusPartTutorial::OnPopupOpened);
}
void BonusPartTutorial::OnDisable() {
  if (bonusPartsPopup) bonusPartsPopup->OnBonusPartsPopupOpened.Remove(this, &BonusPartTutorial::OnPopupOpened);
}

void BonusPartTutorial::OnPopupOpened() {
  if (!HasTutorialShown()) SetHasTutorialShown(true);
}
