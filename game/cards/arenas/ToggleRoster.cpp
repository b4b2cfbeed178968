#include "game/cards/arenas/ToggleRoster.h"

#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/RemoteValues.h"

REGISTER(ToggleRoster)

void ToggleRoster::OnEnable() {
  Subscribe(Inventory::OnPlayerChange, &ToggleRoster::SetSelectedRosterToggle);
  Subscribe(UserData::OnVipChange, &ToggleRoster::PassChanged);
  SetSelectedRosterToggle();
  ToggleVipRosterInteractability(UserData::Instance && UserData::Instance->userDataInfo.isVip);
  if (Remote().ShowRecommendedDecks) ShowPart(recommendedDeckButton, true);
}

void ToggleRoster::SetSelectedRosterToggle() {
  if (!Inventory::FinishedLoading()) return;
  const size_t selected = size_t(Inventory::Instance()->selectedRoster());
  for (size_t i = 0; i < rosterSelectButtons.size(); ++i)
    if (rosterSelectButtons[i]) rosterSelectButtons[i]->SetOn(i == selected);
}

void ToggleRoster::ToggleVipRosterInteractability(bool isVip) {
  for (size_t i = 0; i < rosterSelectButtons.size(); ++i)
    if (rosterSelectButtons[i]) rosterSelectButtons[i]->icon = Inventory::NeedsPass(int(i)) && !isVip ? "locked" : "";
}

// If the season pass ends while its line-up is selected, the page has to switch to another one.
void ToggleRoster::PassChanged(bool isVip) {
  ToggleVipRosterInteractability(isVip);
  if (Inventory::FinishedLoading()) TogglePointerClicked(Inventory::Instance()->selectedRoster());
}

void ToggleRoster::TogglePointerClicked(int index) {
  if (InventoryDisplay::Instance) InventoryDisplay::Instance->SetSelectedRoster(index);
  SetSelectedRosterToggle();  // if that line-up is locked, the previous one stays selected
}

void ToggleRoster::ShowRecommendedDecks() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->OpenRecommendedDecks();
}
