#include "game/cards/collection/CollectionListener.h"

#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/record/Inventory.h"
#include "game/shared/core/text/Say.h"

REGISTER(CollectionListener)

void CollectionListener::OnStart() {
  ShowSortMode();
  UpdateCollectionDisplay();
  Inventory::OnNumNewCardChange.Add(this, &CollectionListener::UpdateCollectionDisplay);
}

void CollectionListener::UpdateCollectionDisplay() {
  if (!Inventory::FinishedLoading()) return;
  const auto [found, total] = Inventory::Instance()->GetCollectionProgress();
  SetText(collectionCount, Say("Found: {0}/{1}", found, total));
}

void CollectionListener::ChangeSortMode() {
  if (!InventoryDisplay::Instance || InventoryDisplay::Instance->populating) return;
  InventoryDisplay::Instance->ChangeSortMode();
  ShowSortMode();
}

// Writes "RarityAscending" as two words.
void CollectionListener::ShowSortMode() {
  if (!InventoryDisplay::Instance) return;
  std::string words;
  for (const char letter : NameOf(InventoryDisplay::Instance->SortMode())) {
    if (!words.empty() && std::isupper(letter)) words += ' ';
    words += letter;
  }
  SetText(sortModeText, Say(words));
}
