#include "game/cards/collection/lineup/RosterSwapWindow.h"

#include "engine/base/Format.h"
#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/lineup/RosterCardContainer.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/events/EventRosterInventory.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/QvButton.h"
#include "game/shared/core/text/Say.h"

REGISTER(RosterSwapWindow)
REGISTER(WiggleUI)

namespace {

PlayerPrefab* ShowTile(const PlayerInfoStatic* card, const Ref<SceneObject>& parent, bool forEvent) {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!card || !parent || !menus || !menus->playerPrefab) return nullptr;
  SceneObject* copy = CopyObject(menus->playerPrefab.Get(), parent.Get());
  if (Rect* rect = Rect::Of(copy)) {
    rect->SetAnchor(vec2(0.5f));
    rect->SetAt(vec2(0));
  }
  PlayerPrefab* tile = copy->Get<PlayerPrefab>();
  tile->Initialize(card, {.inEventRoster = forEvent});
  ShowPart(tile->selectedImage, false);
  return tile;
}

}  // namespace

void RosterSwapWindow::Initialize(const PlayerInfoStatic* card) {
  playerInfo = card;
  ShowTile(card, cardContainer, eventWindow);
}

// Shows only the slots for the card's own type. Events have one group for all types, so there the type of a slot is
// that of its current card.
void RosterSwapWindow::OnStart() {
  if (!playerInfo) return;
  const EventRosterInventory* event = eventWindow ? EventRosterInventory::Instance() : nullptr;
  if (event) {
    for (const auto& [group, cards] : event->EventRoster())
      for (size_t slot = 0; slot < cards.size(); ++slot)
        if (cards[slot] && cards[slot]->type == playerInfo->type) AddSlot(cards[slot], int(slot));
    return;
  }
  const CardList* slots = Lookup(Inventory::Instance()->roster(), playerInfo->type);
  if (!slots) return;
  for (size_t slot = 0; slot < slots->size(); ++slot) AddSlot((*slots)[slot], int(slot));
}

void RosterSwapWindow::AddSlot(const PlayerInfoStatic* currentCard, int rosterSlot) {
  if (!strikerContainer) return;
  SceneObject* swapSlot = CopyObject(strikerContainer.Get(), inventoryItemContainer.Get());
  const InventoryInfo info = LookupOr(Inventory::Instance()->inventoryInfoDictionary, playerInfo->type, {});
  if (auto* container = swapSlot->Get<RosterCardContainer>())
    container->Initialize(info.title, info.subtitle, playerInfo->type, rosterSlot);
  swapSlot->SetActive(true);

  PlayerPrefab* tile = ShowTile(currentCard, swapSlot, eventWindow);
  if (!tile) return;
  if (auto* button = tile->Get<QvButton>()) {
    button->buttonAudioOnClick = AudioManager::PickUp;
    button->onClick.Add(this, [this, rosterSlot] {
      if (eventWindow) return SwapCardEvent(rosterSlot);
      SwapCard(rosterSlot);
    });
  }
  if (!eventWindow || !currentCard->IsEventLocked()) tile->object->Add<WiggleUI>();
}

void RosterSwapWindow::SwapCard(int rosterSlot) {
  if (InventoryDisplay* page = InventoryDisplay::Instance.Get()) {
    page->UpdateSelected(playerInfo, rosterSlot);
    page->ScrollToTopScreen();
  }
  UserData::Instance->SaveUserData(true);
  PlayerPrefsHandler::Instance()->SetSkipUpgradeTutorial(true);
  Close();
}

void RosterSwapWindow::SwapCardEvent(int rosterSlot) {
  EventRosterInventory* event = EventRosterInventory::Instance();
  if (!event) return Close();
  std::optional<std::vector<CardAndLevel>> cards =
      UserData::Instance->GetSpecialEventPlayerRoster(event->CurrentEvent());
  if (!cards || size_t(rosterSlot) >= cards->size())
    return LogError("[RosterSwapWindow] the player has no line-up in event {}", int(event->CurrentEvent()));

  CardAndLevel& swapSlot = (*cards)[rosterSlot];
  if (swapSlot.Item1 && swapSlot.Item1->IsEventLocked()) {
    const std::string english = "You must use this " + ProjectControl::GetCardNoun(true, false, false) +
                                ".\nCreate the best load out you can using {0}!";
    return ToastInMenu(SayTagged("txtMustUseTower", english, swapSlot.Item1->Name()));
  }
  swapSlot = {playerInfo, event->EventInfo().GetLevel(playerInfo->rarity, playerInfo->id)};
  UserData::Instance->SetSpecialEventPlayerRoster(event->CurrentEvent(), *cards, /*isBackup*/ false);
  event->CardSwapped(*playerInfo, rosterSlot);
  if (InventoryDisplay::Instance) InventoryDisplay::Instance->ScrollToTopScreen();
  UserData::Instance->SaveUserData(true);
  Close();
}

void RosterSwapWindow::Close() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->CloseWindow(object);
}

void WiggleUI::OnStart() { randomizer = Random::Range(0.f, 100.f); }

void WiggleUI::OnFixedUpdate() {
  constexpr float frequency = 30;  // radians per second
  // The angles add up from step to step, so a higher frequency makes the swing smaller.
  const float degrees = std::sin((float(Time::fixedNow) + randomizer) * frequency);
  transform->SetRotation(transform->Rotation() * FromEuler({0, 0, degrees}));
}
