#include "game/cards/collection/lineup/StaticRosterDisplay.h"

#include "game/cards/collection/LevelBarStyle.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/lineup/RosterCardContainer.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/events/SpecialEventInfo.h"
#include "game/cards/windows/QvToggle.h"
#include "game/shared/core/Experiments.h"

REGISTER(StaticRosterDisplay)

namespace {

constexpr float lineUpCardScale = 0.8f;
constexpr vec2 lineUpCardPosition{0, -20};

void ShowCardPicture(const Ref<Image>& image, const std::string& path) {
  if (image) Guard("StaticRosterDisplay", [&] { image->picture = Texture::Load(path); });
}

}  // namespace

void StaticRosterDisplay::OnCreate() { playerStyle = ExperimentValue("playerStyle"); }

void StaticRosterDisplay::OnEnable() {
  if (initializeUsingPlayerPrefab) Subscribe(Inventory::OnPlayerChange, &StaticRosterDisplay::UpdateRosterDisplay);
}

void StaticRosterDisplay::OnStart() {
  if (initializeUsingPlayerPrefab) UpdateRosterDisplay();
}

// --- The player's own line-up

void StaticRosterDisplay::ClearChildren() {
  if (!inventoryItemContainer) return;
  const std::vector<SceneObject*> slots = inventoryItemContainer->Children();
  for (SceneObject* cardSlot : slots) cardSlot->SetActive(false);  // destroyed at the end of the frame, but hidden now
  for (SceneObject* cardSlot : slots) Destroy(cardSlot);
}

void StaticRosterDisplay::UpdateRosterDisplay() {
  ClearChildren();
  if (!Inventory::FinishedLoading() || !strikerContainer) return;
  for (const auto& [kind, cards] : Inventory::Instance()->roster()) {
    const InventoryInfo info = LookupOr(Inventory::Instance()->inventoryInfoDictionary, kind, {});
    for (size_t slot = 0; slot < cards.size(); ++slot) {
      SceneObject* cardSlot = CopyObject(strikerContainer.Get(), inventoryItemContainer.Get());
      if (auto* container = cardSlot->Get<RosterCardContainer>())
        container->Initialize(info.title, info.subtitle, kind, int(slot));
      cardSlot->SetActive(true);
      UpdateCard(cards[slot], int(slot));
    }
  }
}

void StaticRosterDisplay::UpdateCard(const PlayerInfoStatic* card, int rosterSlot) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!card || !menus || !menus->playerPrefab) return;
  for (RosterCardContainer* cardSlot : inventoryItemContainer->AllInChildren<RosterCardContainer>()) {
    if (!cardSlot->object->Active() || cardSlot->type != card->type || cardSlot->rosterSlot != rosterSlot) continue;
    SceneObject* tile = CopyObject(menus->playerPrefab.Get(), cardSlot->object);
    if (Rect* rect = Rect::Of(tile)) {
      rect->SetAnchor(vec2(0.5f));
      rect->SetAt(lineUpCardPosition);
      rect->SetScale(vec3(lineUpCardScale));
    }
    PlayerPrefab* view = tile->Get<PlayerPrefab>();
    view->Initialize(card, {});
    return ShowPart(view->selectedImage, false);
  }
}

// --- Given cards

StaticRosterDisplay::Cards StaticRosterDisplay::LineUpOf(const std::vector<int>& ids, const Cards& catalogue) {
  constexpr size_t slots = Inventory::numCardsInRoster;
  Cards cards;
  for (size_t i = 0; i < slots; ++i) {
    const size_t id = ids.size() < slots ? i : size_t(ids[i]);
    cards.push_back(id < catalogue.size() ? catalogue[id] : nullptr);
  }
  return cards;
}

bool StaticRosterDisplay::HasSlotsFor(const Cards& roster) const {
  if (roster.size() <= staticPlayerCards.size()) return true;
  LogError("Trying to manually initialize static roster without adequate static player card list.");
  return false;
}

void StaticRosterDisplay::ManualInitialize(const Cards& roster, bool) {
  if (!HasSlotsFor(roster)) return;
  for (size_t i = 0; i < roster.size(); ++i) Draw(staticPlayerCards[i], *roster[i]);
}

void StaticRosterDisplay::ManualInitializeWithLevel(const Cards& roster, const SpecialEventInfo& eventInfo, bool) {
  if (!HasSlotsFor(roster)) return;
  for (size_t i = 0; i < roster.size(); ++i) {
    const PlayerInfoStatic& card = *roster[i];
    Draw(staticPlayerCards[i], card);
    if (staticPlayerCards[i].barStyle)
      staticPlayerCards[i].barStyle->SetLevel(card.LevelToDisplay(eventInfo.GetLevel(card.rarity, card.id)));
  }
}

StaticRosterDisplay::Filled StaticRosterDisplay::ManualInitializeWithInfo(const Cards& roster, const Labels& labels,
                                                                          bool showLocked, bool) {
  Filled filled;
  if (!HasSlotsFor(roster)) return filled;
  for (size_t i = 0; i < roster.size(); ++i) {
    const StaticPlayerCard& cardSlot = staticPlayerCards[i];
    const PlayerInfoStatic& card = *roster[i];
    Draw(cardSlot, card);
    const auto label = std::ranges::find(labels, card.id, &Labels::value_type::first);
    // Card id 0 with an empty text means that there is no label.
    const bool hasLabel = label != labels.end() && (label->first != 0 || !label->second.empty());
    SetText(cardSlot.additionalInfo, hasLabel ? label->second : "0");
    ShowPart(cardSlot.damageDisplay, hasLabel);
    if (showLocked) ShowPart(cardSlot.lockedCard, card.IsLocked());
    filled.emplace_back(&cardSlot, &card);
  }
  return filled;
}

void StaticRosterDisplay::SetGraphics(const PlayerInfoStatic& playerInfo, int index, bool) {
  if (index < 0 || size_t(index) >= staticPlayerCards.size()) return;
  Draw(staticPlayerCards[index], playerInfo);
  SetPlayerImageSize(staticPlayerCards[index], playerInfo);  // Draw() leaves this out if `isMini`
}

void StaticRosterDisplay::Draw(const StaticPlayerCard& cardSlot, const PlayerInfoStatic& card) {
  ShowCardPicture(cardSlot.playerImage, GetPathToPlayerSprite(card));
  ShowCardPicture(cardSlot.rarityImage, GetPathToRaritySprite(card));
  if (!isMini) SetPlayerImageSize(cardSlot, card);
  ShowPart(cardSlot.rarityShineImage, card.rarity == "Legendary" && playerStyle == 0);
  SetText(cardSlot.cardName, card.Name());
  EnableNameText(cardSlot.cardName);
}

void StaticRosterDisplay::EnableNameText(const Ref<Text>& name) {
  playerStyle = ExperimentValue("playerStyle");  // may have changed since OnCreate()
  ShowPart(name, ExperimentValue("hideNameText") != 1 && playerStyle <= 0);
}

std::string StaticRosterDisplay::GetPathToPlayerSprite(const PlayerInfoStatic& card) const {
  return !isMini && playerStyle < 1 ? card.Picture() : card.Icon();
}

std::string StaticRosterDisplay::GetPathToRaritySprite(const PlayerInfoStatic& card) const {
  const std::string frame = "Sprites/CardRarityBackgrounds/" + card.rarity;
  if (isMini) return frame + "_Square";
  return playerStyle >= 1 ? frame + std::to_string(playerStyle) : frame;
}

void StaticRosterDisplay::SetPlayerImageSize(const StaticPlayerCard& cardSlot, const PlayerInfoStatic& card) const {
  if (Rect* rect = cardSlot.playerImage ? Rect::Of(cardSlot.playerImage->object) : nullptr) {
    rect->SetSize(playerStyle >= 1 && playerStyle <= 3 ? Style1Icon : Style0Icon);
    if (playerStyle == 2) rect->SetAt(Style2IconPos);
    if (playerStyle == 3) rect->SetAt(Style3IconPos);
  }
  if (cardSlot.barStyle) cardSlot.barStyle->SetLevel(card.DisplayLevel());
}

void StaticRosterDisplay::GoToInventory() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  const int tab = menus ? menus->NavBarButtonOf(StandardMenuPage::Inventory) : -1;
  if (tab >= 0) menus->navBarButtons[tab]->Switch(true);
}
