#include "game/cards/collection/lineup/RosterSection.h"

#include "engine/interface/Rect.h"
#include "engine/motion/Tween.h"
#include "game/cards/collection/InventoryPrefab.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/lineup/RosterCardContainer.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/QvButton.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(RosterSection)

namespace {

// The first card of this type that the player owns and that isn't in the line-up yet.
const PlayerInfoStatic* FirstFreeCard(const std::string& kind) {
  for (const PlayerInfoStatic* card : Inventory::Instance()->playerInfoStatic)
    if (card->type == kind && !card->IsLocked() && !card->IsSelected()) return card;
  return nullptr;
}

}  // namespace

const Roster* RosterSection::Roster() const {
  return Inventory::FinishedLoading() ? &Inventory::Instance()->roster() : nullptr;
}

void RosterSection::OnStart() {
  if (UserData::Instance) UserData::Instance->CheckCurrentArena(/*alwaysRaise*/ false);
  CreateSlots(/*inEventRoster*/ false);
  Subscribe(Inventory::OnPlayerChange, &RosterSection::ShowPull);
  Subscribe(Inventory::OnPlayerChangeLight, &RosterSection::ShowPull);
}

void RosterSection::CreateSlots(bool inEventRoster) {
  if (!Roster() || !strikerContainer) return;
  const ::Roster roster = *Roster();
  const int selectedLineUp = Inventory::Instance()->selectedRoster();
  for (const auto& [kind, slots] : roster)
    for (size_t slot = 0; slot < slots.size(); ++slot) {
      SceneObject* container = CopyObject(strikerContainer.Get(), inventoryItemContainer.Get());
      const InventoryInfo info = LookupOr(Inventory::Instance()->inventoryInfoDictionary, kind, {});
      container->Get<RosterCardContainer>()->Initialize(info.title, info.subtitle, kind, int(slot));
      container->SetActive(true);
      const PlayerInfoStatic* card = slots[slot];
      if (!card && !inEventRoster) {
        card = FirstFreeCard(kind);
        if (card) card->SetRosterSlots(selectedLineUp, int(slot));
      }
      Guard(fmt::format("Error updating {} {} in roster", kind, slot),
            [&] { UpdateSelected(card, int(slot), /*keepInstanceFortutorial*/ false, inEventRoster); });
    }
  ShowPull();
}

void RosterSection::ShowPull() {
  int sum = 0;
  if (Roster())
    for (const auto& [kind, slots] : *Roster())
      for (const PlayerInfoStatic* card : slots) sum += card ? card->CurrentOverall() : 0;
  SetText(pullText, std::to_string(sum));
}

Ref<RosterCardContainer> RosterSection::GetRosterCardContainer(const PlayerInfoStatic* card, int rosterSlot) const {
  if (!card || !inventoryItemContainer) return nullptr;
  for (RosterCardContainer* container : inventoryItemContainer->AllInChildren<RosterCardContainer>())
    if (container->object->Active() && container->type == card->type && container->rosterSlot == rosterSlot)
      return container;
  return nullptr;
}

void RosterSection::UpdateSelected(const PlayerInfoStatic* card, int rosterSlot, bool keepInstanceFortutorial,
                                   bool inEventRoster) {
  const Ref<RosterCardContainer> container = GetRosterCardContainer(card, rosterSlot);
  auto* menu = StandardUIController::IfAvailable();
  if (!container || !menu || !menu->playerPrefab) return;
  for (PlayerPrefab* previous : container->object->AllInChildren<PlayerPrefab>(Inactive::Include))
    Destroy(previous->object);

  SceneObject* tileObject = CopyObject(menu->playerPrefab.Get(), container->object);
  static_cast<Rect&>(*tileObject->transform).SetAnchor(vec2(0.5f));
  static_cast<Rect&>(*tileObject->transform).SetAt(vec2(0));
  PlayerPrefab* tile = tileObject->Get<PlayerPrefab>();
  tile->Initialize(card, {.inEventRoster = inEventRoster});
  ShowPart(tile->selectedImage, false);
  if (Button* button = tileObject->Get<Button>())
    button->onClick.Add(this, [this, card, inEventRoster, tile = Ref<PlayerPrefab>(tile)] {
      Tapped(card, inEventRoster);
      if (ScrollToSelection && tile) tile->SetActiveFingerPointer(false);
    });
  ShowPull();
  if (!keepInstanceFortutorial) return;
  playerPrefabForTutorial = tile;
  if (Button* button = tileObject->Get<Button>()) button->onClick.Add(this, &RosterSection::UpdateTutorialRosterClick);
  ShowFingerPointOnCards(true);
}

void RosterSection::Tapped(const PlayerInfoStatic* card, bool inEventRoster) {
  if (ScrollToSelection) return ScrollToSection(card->type);
  auto* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  if (!inEventRoster) return menu->OpenStatsWindow(card);
  ToastInMenu(
      SayTagged("txtChooseToSwap", "Choose a " + ProjectControl::GetCardNoun(true, false, false) + " to swap!"));
}

// Scrolls up to show the card in the line-up, and then back to where the player selected it.
void RosterSection::ShowNewSlot(const PlayerInfoStatic* card) {
  constexpr float viewSeconds = 1.8f, windowCloseSeconds = 0.25f, scrollSeconds = 0.35f;
  const int previousPage = scrollSnap ? scrollSnap->CurrentPage() : 0;
  ScrollToSection("Roster");  // no section has this type, so it scrolls to the top
  LandInSlot(card, previousPage == 0 ? windowCloseSeconds : windowCloseSeconds + scrollSeconds);
  if (previousPage == 0) return;
  Run([this, previousPage]() -> Routine {
    co_await Seconds(viewSeconds);
    if (scrollSnap && scrollSnap->CurrentPage() == 0) scrollSnap->LerpToPage(previousPage);
  });
}

void RosterSection::LandInSlot(const PlayerInfoStatic* card, float delay) {
  constexpr float landSeconds = 0.4f, pulseSeconds = 0.15f, startScale = 1.9f;
  const Ref<RosterCardContainer> container = GetRosterCardContainer(card, 0);
  PlayerPrefab* tile = container ? container->object->GetInChildren<PlayerPrefab>() : nullptr;
  if (!tile) return;
  const Ref<Transform> body = tile->transform;
  const vec3 size = body->Scale();
  if (QvButton* button = tile->Get<QvButton>()) button->OverrideStartScale(size.x);  // it may be touched while it lands
  body->SetScale(vec3(0));
  Tween::Of(tile->object)
      .Wait(delay)
      .Call([] { AudioManager::PlaySFX("Chest_NewCardUnlocked"); })
      .Append(landSeconds, Ease::OutBack, [body, size](float t) { body->SetScale(size * Lerp(startScale, 1, t)); });
  if (!pullText) return;
  const auto grow = [sum = Ref<Transform>(pullText->transform)](float fraction) {
    constexpr float maxScale = 1.35f;
    sum->SetScale(vec3(Lerp(1, maxScale, fraction)));
  };
  Tween::Of(pullText.Get())
      .Wait(delay + landSeconds)
      .Append(pulseSeconds, Ease::OutCubic, grow)
      .Append(pulseSeconds, Ease::InCubic, [grow](float t) { grow(1 - t); });
}

void RosterSection::ScrollToSection(const std::string& playerType) {
  if (!scrollSnap) return;
  const auto& pages = scrollSnap->Items();
  for (size_t i = 0; i < pages.size(); ++i) {
    const InventoryPrefab* section = pages[i] ? pages[i]->Get<InventoryPrefab>() : nullptr;
    if (section && section->GetContainerType() == playerType) return scrollSnap->LerpToPage(int(i));
  }
  scrollSnap->LerpToPage(0);
}

Ref<Rect> RosterSection::ShowFingerPointOnCards(bool isActive) {
  if (!playerPrefabForTutorial) return nullptr;
  playerPrefabForTutorial->SetActiveFingerPointer(isActive);
  return static_cast<Rect*>(playerPrefabForTutorial->transform);
}

void RosterSection::UpdateTutorialRosterClick() {
  const Ref<SceneObject> finger = playerPrefabForTutorial ? playerPrefabForTutorial->fingerPointer : nullptr;
  if (finger && finger->Active() && GameController::Instance)
    GameController::Instance->SetChestFTUECurrentState(ChestFTUEState::RosterClicked);
}
