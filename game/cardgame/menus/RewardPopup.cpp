#include "game/cardgame/menus/RewardPopup.h"

REGISTER(RewardPopupPlayerCard)
REGISTER(RewardPopup)

void RewardPopupPlayerCard::SetPlayerCard(const PlayerInfoStatic*, int, float, bool) {
  NotBuilt("RewardPopupPlayerCard::SetPlayerCard");
}
void RewardPopupPlayerCard::Scale(float) { NotBuilt("RewardPopupPlayerCard::Scale"); }
void RewardPopupPlayerCard::OnCreate() { NotBuilt("RewardPopupPlayerCard::OnCreate"); }
Routine RewardPopupPlayerCard::PopIn(float) {
  NotBuilt("RewardPopupPlayerCard::PopIn");
  co_return;
}

void RewardPopup::OnOkButtonClick() { NotBuilt("RewardPopup::OnOkButtonClick"); }
void RewardPopup::PopupClosed() { NotBuilt("RewardPopup::PopupClosed"); }
void RewardPopup::ShowOkayButton(bool) { NotBuilt("RewardPopup::ShowOkayButton"); }
void RewardPopup::ShowAdditionalText(const std::string&) { NotBuilt("RewardPopup::ShowAdditionalText"); }
void RewardPopup::ClearContainer() { NotBuilt("RewardPopup::ClearContainer"); }
void RewardPopup::PopulateCardContainer(const CardQuantities&, bool) { NotBuilt("RewardPopup::PopulateCardContainer"); }
void RewardPopup::PopulateUpgradeCard(const PlayerInfoStatic*) { NotBuilt("RewardPopup::PopulateUpgradeCard"); }
void RewardPopup::PopulateEmoteContainer(const std::vector<int>&) { NotBuilt("RewardPopup::PopulateEmoteContainer"); }
void RewardPopup::PopulateAvatarContainer(const std::vector<int>&) { NotBuilt("RewardPopup::PopulateAvatarContainer"); }
int RewardPopup::GetRarityAsInt(const std::string&) {
  NotBuilt("RewardPopup::GetRarityAsInt");
  return {};
}
void RewardPopup::OnEnable() { NotBuilt("RewardPopup::OnEnable"); }
void RewardPopup::OnDisable() { NotBuilt("RewardPopup::OnDisable"); }
void RewardPopup::OnUpdate() { NotBuilt("RewardPopup::OnUpdate"); }
