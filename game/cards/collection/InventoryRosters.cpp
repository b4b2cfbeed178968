#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/lineup/RosterSection.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"

namespace {

// Removes the surplus cards from line-ups with more cards than slots.
void RepairLineUps(const Inventory& inventory) {
  int counts[Inventory::numRosters] = {};
  for (const PlayerInfoStatic* card : inventory.playerInfoStatic) {
    const std::vector<int> cardSlots = card->RosterSlots();
    for (int i = 0; i < Inventory::numRosters; ++i) {
      if (cardSlots[i] == -1) continue;
      ++counts[i];
      if (counts[i] <= Inventory::numCardsInRoster) continue;
      LogError("Inventory is bugged. Attempting to fix");
      card->SetRosterSlots(i, -1);
    }
  }
}

}  // namespace

void InventoryDisplay::UpdateSelected(const PlayerInfoStatic* card, int slot) {
  if (!Inventory::FinishedLoading() || !card) return;
  Inventory& inventory = *Inventory::Instance();
  const int selectedLineUp = inventory.selectedRoster();
  CardList* slots = Lookup(inventory.roster(), card->type);
  if (!slots || slot < 0 || size_t(slot) >= slots->size()) return;

  const PlayerInfoStatic* replaced = (*slots)[slot];
  std::ranges::replace(*slots, card, nullptr);  // empties its previous slot
  (*slots)[slot] = card;
  if (replaced && replaced != card) {
    replaced->SetRosterSlot(-1);  // for older versions, which had a single line-up
    replaced->SetRosterSlots(selectedLineUp, -1);
    Inventory::OnPlayerChanged(replaced);
  }
  card->SetRosterSlots(selectedLineUp, slot);
  Inventory::OnPlayerChanged(card);
  if (rosterSection)
    rosterSection->UpdateSelected(card, slot, /*keepInstanceFortutorial*/ false, /*inEventRoster*/ false);

  RepairLineUps(inventory);
  inventory.SavePlayerInfoDynamicCatalog();
  SendLoadoutEditEvent();
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(MenuTutorialStep::RosterSwapFinished);
}

void InventoryDisplay::SetSelectedRoster(int rosterIndex) {
  if (!Inventory::FinishedLoading()) return;
  Inventory& inventory = *Inventory::Instance();
  if (rosterIndex < 0 || rosterIndex >= Inventory::numRosters) {
    LogError("You tried to specify an invalid current roster, setting to 0.");
    rosterIndex = 0;
  }
  const bool hasPass = UserData::FinishedLoading() && UserData::Instance->IsBattlePassUnlocked();
  if (Inventory::NeedsPass(rosterIndex) && !hasPass)
    return ToastInMenu(SayTagged("RosterSlotNeedsVexelPass", "You must have Vexel Pass to unlock this roster slot!"));

  inventory.SetSelectedRoster(rosterIndex);
  if (rosterSection)
    for (const auto& [type, slots] : inventory.roster())
      for (const PlayerInfoStatic* card : slots) {
        if (!card) continue;
        const int slot = card->RosterSlots()[rosterIndex];
        rosterSection->UpdateSelected(card, slot, /*keepInstanceFortutorial*/ false, /*inEventRoster*/ false);
      }
  for (PlayerPrefab* tile : FindAll<PlayerPrefab>())
    if (tile->isInitialized) tile->SetGraphics();
  Inventory::OnPlayerChanged(/*any card*/ nullptr);
}

void InventoryDisplay::SendLoadoutEditEvent() {
  std::string lineUp = "playerroster";
  for (const auto& [type, slots] : Inventory::Instance()->roster())
    for (const PlayerInfoStatic* card : slots)
      if (card) lineUp += fmt::format("_{}_{}", card->id, card->DisplayLevel());
  CardReport::Send("Tutorial Complete", {.counter = "loadout", .type = "roster_edit", .game_mode = lineUp});
}
