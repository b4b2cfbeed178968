// Removes what a guide has put on the screen.
#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/store/shop/PurchaseChestButton.h"
#include "game/cards/windows/lists/KxScrollRect.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

void MenuTutorial::ClearUIHighlight() {
  controller.questHighlightActive = false;  // otherwise the quests window would highlight its quest again
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    menu->HighlightUIElement(false, vec3(0), vec2(0), false);
}

void MenuTutorial::CloseTutorialMessage() {
  if (MenuTutorialMessage* box = MenuTutorialMessage::OfMenu()) box->CloseWindow();
}

void MenuTutorial::ClearPVPHighlight() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->HighlightPVPButton(false);
  menu->SetActivePlayFingerPoint(false);
}

void MenuTutorial::ClearCoopHighlight() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->HighlightCoopButton(false);
  menu->SetActiveCoopFingerPoint(false);
}

void MenuTutorial::ClearCoopChestHighlight() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->HighlightCoopChestButton(false);
  menu->SetActiveCoopChestFingerPoint(false);
}

void MenuTutorial::ClearChestHighlight() {
  ClearUIHighlight();
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->SetActiveChestFingerPoint(false);
}

void MenuTutorial::ClearTrophyRoadHighlight() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->HighlightTrophyRoad(false);
  menu->SetActiveTrophyFingerPoint(false);
}

void MenuTutorial::ClearQuestHighlight() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->HighlightQuests(false);
  menu->SetActiveQuestFingerPoint(false);
}

void MenuTutorial::ClearArenaRoadHighlight() {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->HighlightArenaRoad(false, 1, 1, 0, 0);
}

void MenuTutorial::ClearMenuTabHighlight() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->UnlockNavBarButtons();
  ClearUIHighlight();
}

void MenuTutorial::ClearCardHighlight() {
  ClearUIHighlight();
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->SetActiveRosterFingerPoint(false);
}

// For the buttons in a card's window. The finger for cards points at them: the one for upgrades points at a tab.
void MenuTutorial::ClearUpgradeHighlight() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->UnlockNavBarButtons();
  ClearUIHighlight();
  menu->SetActiveRosterFingerPoint(false);
}

void MenuTutorial::EndUnlockStartedCoroutine() {
  unlockChestCoroutine.Stop();
  CloseTutorialMessage();
  ClearUIHighlight();
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->SetActiveTrophyFingerPoint(false);
  menu->SetActiveChestFingerPoint(false);
}

void MenuTutorial::DestroyProfileInstance() {
  if (profileInstance) Destroy(profileInstance.Get());
}

void MenuTutorial::ClearForcedGame() { controller.SetGameForced(false); }
void MenuTutorial::ClearBoostChance() { controller.ClearBoostedCard(); }
void MenuTutorial::EnableStatsWindow() { StandardUIController::StatsWindowDisabled = false; }

void MenuTutorial::AllowInventoryScrolling() {
  const InventoryDisplay* cards = InventoryDisplay::Instance.Get();
  if (cards && cards->scrollSnap) cards->scrollSnap->SetScrollState(true);
}

void MenuTutorial::EnableInventoryPrefabInteraction() {
  if (InventoryDisplay::Instance) InventoryDisplay::Instance->EnablePlayerPrefabInteraction();
}

// This callback adds itself again, since another event may lock the buttons before the guide ends. It also unlocks
// chests among the deals that are already bought, until PurchaseChestButton::SetInfo() locks them again.
void MenuTutorial::EnableChestPurchaseButtons() {
  for (PurchaseChestButton* chest : FindAll<PurchaseChestButton>(Inactive::Include))
    if (Button* button = chest->Get<Button>()) button->interactable = true;
  KxScrollRect::ShopDisabled = false;
  onAdvanceTutorialE.Add(this, &MenuTutorial::EnableChestPurchaseButtons);
}
