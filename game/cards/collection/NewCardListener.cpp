#include "game/cards/collection/NewCardListener.h"

#include "game/cards/menus/MenuPages.h"
#include "game/cards/record/Inventory.h"

REGISTER(NewCardListener)

void NewCardListener::OnEnable() {
  Subscribe(Inventory::OnNumNewCardChange, &NewCardListener::Count);
  if (PageToggle) Subscribe(PageToggle->OnStateUpdate, &NewCardListener::ShowBadge);
}

void NewCardListener::OnStart() {
  const Inventory* inventory = Inventory::IfAvailable();
  Count(inventory ? int(inventory->newCards.size()) : 0);
}

void NewCardListener::Count(int count) {
  newCardCount = count;
  ShowBadge(true);
}

void NewCardListener::ShowBadge(bool pageAvailable) {
  const int shown = pageAvailable ? newCardCount : 0;
  ShowPart(newCardnotificationObject, shown != 0);
  SetText(newCardText, std::to_string(shown));
}
