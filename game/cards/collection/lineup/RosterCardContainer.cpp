#include "game/cards/collection/lineup/RosterCardContainer.h"

#include "game/cards/collection/PlayerPrefab.h"

REGISTER(RosterCardContainer)

void RosterCardContainer::Initialize(const std::string& title, const std::string& subtitle, const std::string& cardType,
                                     int slot) {
  SetText(titleText, title);
  SetText(subtitleText, subtitle);
  type = cardType;
  rosterSlot = slot;
}

void RosterCardContainer::DisablePlayerPrefabInteraction(int excludedIndex) {
  const std::vector<PlayerPrefab*> cards = object->AllInChildren<PlayerPrefab>(Inactive::Include);
  for (size_t i = 0; i < cards.size(); ++i)
    if (int(i) != excludedIndex) cards[i]->SetButtonInteractable(false);
}

void RosterCardContainer::EnablePlayerPrefabInteraction() {
  for (PlayerPrefab* card : object->AllInChildren<PlayerPrefab>(Inactive::Include)) card->SetButtonInteractable(true);
}

// Called by the guide when it moves on.
void RosterCardContainer::TutorialAdvanceEnableInteraction() { EnablePlayerPrefabInteraction(); }
