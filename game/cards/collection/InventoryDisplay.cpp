#include "game/cards/collection/InventoryDisplay.h"

#include "game/cards/collection/InventoryPrefab.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/lineup/RosterSection.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/CardNoun.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"
#include "game/shared/core/text/Say.h"

REGISTER(InventoryDisplay)

namespace {

Ref<SceneObject> TemplateOfMenu(Ref<SceneObject> StandardUIController::* which) {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  return menus ? menus->*which : nullptr;
}

}  // namespace

void InventoryDisplay::OnCreate() {
  Instance = this;
  Inventory::OnNewCards.Add(this, &InventoryDisplay::Repopulate);
}

void InventoryDisplay::OnStart() {
  populating = true;
  Run(ShowOneByOne());
}

// Starts again if the page was hidden before all sections were created.
void InventoryDisplay::OnEnable() {
  if (populating) Run(ShowOneByOne());
}

// Runs while the menu opens on another page. Creates one section per frame, so that no frame takes noticeably long.
Routine InventoryDisplay::ShowOneByOne() {
  while (!Inventory::FinishedLoading()) co_await NextFrame{};
  ClearContent(contentContainer.Get());
  const std::vector<Section> sections = Sections();
  PlaceHeader(contentContainer.Get());
  for (size_t i = 0; i < sections.size(); ++i) {
    co_await NextFrame{};
    ShowSection(sections[i], contentContainer.Get(), int(i), /*inEventRoster*/ false);
  }
  SetupPages();
  populating = false;
}

void InventoryDisplay::OnLateUpdate() {
  if (!shouldRepopulate || populating || !Inventory::FinishedLoading()) return;
  shouldRepopulate = false;
  ShowAll();
}

void InventoryDisplay::OnFocus(bool focused) {
  if (!focused && Inventory::FinishedLoading()) Inventory::Instance()->SavePlayerInfoDynamicCatalog();
}

void InventoryDisplay::ShowAll() {
  PopulateContentContainer(contentContainer.Get(), /*inEventRoster*/ false, /*useDefaultInventory*/ true);
}

void InventoryDisplay::ChangeSortMode() {
  using enum InventorySortMode;
  sortMode = sortMode == ArenaDescending ? RarityAscending : InventorySortMode(int(sortMode) + 1);
  ShowAll();
}

void InventoryDisplay::PopulateContentContainer(SceneObject* container, bool inEventRoster, bool useDefaultInventory,
                                                const std::vector<int>& validPlayers) {
  if (populating || !container) return;
  if (!Inventory::FinishedLoading()) return Repopulate();
  populating = true;
  ClearContent(container);
  const std::vector<Section> sections = inEventRoster ? SectionsOfEvent(useDefaultInventory, validPlayers) : Sections();
  for (size_t i = 0; i < sections.size(); ++i) ShowSection(sections[i], container, int(i), inEventRoster);
  PlaceHeader(container);
  if (container == contentContainer) SetupPages();
  populating = false;
}

void InventoryDisplay::SetupPages() {
  if (!scrollSnap) return;
  scrollSnap->startingPage = scrollSnap->CurrentPage();  // stay on the current page
  scrollSnap->Setup();
}

std::vector<InventoryDisplay::Section> InventoryDisplay::Sections() const {
  if (Inventory::Instance()->inventories.size() != 1) return SectionsByType();
  return sectionMode == InventorySectionMode::ByRarity ? SectionsByRarity() : SectionsByAcquired();
}

void InventoryDisplay::ShowSection(const Section& section, SceneObject* container, int index, bool inEventRoster) {
  InventoryPrefab* shown = GetInventoryPrefab(container);
  shown->Initialize(section.title, "", section.type);
  if (section.titleOnly) shown->ChangeVisibility(/*title*/ true, /*body*/ false, /*BG*/ false, /*fullWidth*/ true);
  if (section.rowOnly) shown->ChangeVisibility(/*title*/ false, /*body*/ true, /*BG*/ false, /*fullWidth*/ false);
  for (const PlayerInfoStatic* card : section.cards) {
    PlayerPrefab* tile = GetPlayerPrefab(shown->inventoryItemContainer.Get());
    if (!tile) return;
    tile->Initialize(card, {.opensPage = true, .inInventory = true, .inEventRoster = inEventRoster});
    card->CheckIfIsUpgradeable();  // updates the list of upgradeable cards
    if (inEventRoster) continue;
    auto& shownCards = card->IsLocked() ? unacquiredPlayerInstances : acquiredPlayerInstances;
    shownCards[card->id] = {tile, index};
    const bool tutorial = GameController::Instance && GameController::Instance->matchType == MatchType::Tutorial;
    if (tutorial && card->id == StandardUI::Utils::Constants::firstGuidedCard) playerPrefabForTutorial = tile;
  }
}

// Puts the line-up and the header above the sections. `pagesAbove` counts them.
void InventoryDisplay::PlaceHeader(SceneObject* container) {
  if (container != contentContainer) return;
  if (!lineUp)
    if (const Ref<SceneObject> roster = TemplateOfMenu(&StandardUIController::rosterPrefab)) {
      lineUp = CopyObject(roster.Get(), container);
      rosterSection = lineUp->Get<RosterSection>();
      if (rosterSection) rosterSection->scrollSnap = scrollSnap;
    }
  if (!collectionHeader && collectionPrefab) collectionHeader = CopyObject(collectionPrefab.Get(), container);
  if (collectionHeader) collectionHeader->SetSiblingIndex(1);
  if (lineUp) lineUp->SetSiblingIndex(0);
}

std::vector<InventoryDisplay::Section> InventoryDisplay::SectionsByType() const {
  const Inventory& inventory = *Inventory::Instance();
  const CardList all = Sorted(inventory.GetValidPlayersForInventory(inventory.playerInfoStatic), sortMode);
  std::vector<Section> sections;
  for (const InventoryInfo& kind : inventory.inventories) {
    Section section{.title = "", .type = kind.type, .cards = {}};
    std::copy_if(all.begin(), all.end(), std::back_inserter(section.cards),
                 [&](const PlayerInfoStatic* card) { return card->type == kind.type; });
    const auto firstLocked = std::stable_partition(section.cards.begin(), section.cards.end(),
                                                   [](const PlayerInfoStatic* card) { return !card->IsLocked(); });
    section.title = fmt::format("{}  <style=T2b><color=second>{}/{}</color></style>", Say(kind.title),
                                firstLocked - section.cards.begin(), section.cards.size());
    sections.push_back(std::move(section));
  }
  return sections;
}

std::vector<InventoryDisplay::Section> InventoryDisplay::SectionsByAcquired() const {
  const Inventory& inventory = *Inventory::Instance();
  CardList cards = Sorted(inventory.GetValidPlayersForInventory(inventory.playerInfoStatic), sortMode);
  const auto firstLocked =
      std::stable_partition(cards.begin(), cards.end(), [](const PlayerInfoStatic* card) { return !card->IsLocked(); });
  const std::string noun = CardNoun();
  std::vector<Section> sections;
  AddRows(sections, SayTagged("AcquiredTowersTitle", "Acquired {0}s", noun), CardList(cards.begin(), firstLocked));
  AddRows(sections, SayTagged("AcquirableTowersTitle", "Acquirable {0}s", noun), CardList(firstLocked, cards.end()));
  return sections;
}

// The rarest first.
std::vector<InventoryDisplay::Section> InventoryDisplay::SectionsByRarity() const {
  const Inventory& inventory = *Inventory::Instance();
  const CardList all = Sorted(inventory.GetValidPlayersForInventory(inventory.playerInfoStatic), sortMode);
  std::vector<Section> sections;
  for (const char* rarity : cardRarities | std::views::reverse) {
    Section section{.title = rarity, .type = Inventory::FirstInventory()->type, .cards = {}};
    std::copy_if(all.begin(), all.end(), std::back_inserter(section.cards),
                 [&](const PlayerInfoStatic* card) { return card->rarity == rarity; });
    if (!section.cards.empty()) sections.push_back(std::move(section));
  }
  return sections;
}

std::vector<InventoryDisplay::Section> InventoryDisplay::SectionsOfEvent(bool useDefaultInventory,
                                                                         const std::vector<int>& validPlayers) const {
  const Inventory& inventory = *Inventory::Instance();
  std::vector<Section> sections;
  AddRows(sections, SayTagged("EventInventoryTitle", "Event Inventory"),
          Sorted(inventory.GetValidPlayersForEvent(inventory.playerInfoStatic, useDefaultInventory, validPlayers),
                 InventorySortMode::RarityAscending));
  return sections;
}

void InventoryDisplay::AddRows(std::vector<Section>& sections, const std::string& title, const CardList& cards) const {
  if (cards.empty()) return;
  const std::string type = Inventory::FirstInventory() ? Inventory::FirstInventory()->type : "";
  sections.push_back({.title = title, .type = type, .cards = {}, .titleOnly = true});
  for (size_t i = 0; i < cards.size(); i += size_t(cardsInRow)) {
    const size_t end = std::min(i + size_t(cardsInRow), cards.size());
    sections.push_back({.title = title,
                        .type = type,
                        .cards = CardList(cards.begin() + ptrdiff_t(i), cards.begin() + ptrdiff_t(end)),
                        .rowOnly = true});
  }
}

// Cards of equal rarity are sorted by arena, and vice versa.
CardList InventoryDisplay::Sorted(CardList cards, InventorySortMode mode) const {
  using enum InventorySortMode;
  const bool byRarity = mode == RarityAscending || mode == RarityDescending;
  const float direction = mode == RarityAscending || mode == ArenaAscending ? 1 : -1;
  const auto key = [&](const PlayerInfoStatic* card) {
    const float rarity = Inventory::RarityOrder(card->rarity, /*isGrant*/ false), arena = float(card->Arena());
    return direction * (byRarity ? vec2(rarity, arena) : vec2(arena, rarity));
  };
  std::stable_sort(cards.begin(), cards.end(), [&](const PlayerInfoStatic* a, const PlayerInfoStatic* b) {
    const vec2 first = key(a), second = key(b);
    return first.x != second.x ? first.x < second.x : first.y < second.y;
  });
  return cards;
}

// Moves the tiles out of the list before their sections are destroyed, so that they can be reused.
void InventoryDisplay::ClearContent(SceneObject* container) {
  if (container == contentContainer) {
    acquiredPlayerInstances.clear();
    unacquiredPlayerInstances.clear();
    playerPrefabForTutorial = nullptr;
  }
  std::vector<Ref<SceneObject>> sections;
  for (SceneObject* child : container->Children()) {
    const InventoryPrefab* section = child->Get<InventoryPrefab>();
    if (!section) continue;
    for (PlayerPrefab* tile : section->object->AllInChildren<PlayerPrefab>(Inactive::Include))
      unusedPlayerPrefabs.emplace_back(tile);
    sections.emplace_back(child);
  }
  for (const Ref<PlayerPrefab>& tile : unusedPlayerPrefabs)
    if (tile && tile->object->Parent() != object) {
      tile->object->SetActive(false);
      tile->object->SetParent(object, false);
    }
  Discard(sections);
}

InventoryPrefab* InventoryDisplay::GetInventoryPrefab(SceneObject* parent) {
  InventoryPrefab* section = Copy(inventorySectionPrefab.Get(), parent);
  section->object->SetActive(true);
  return section;
}

PlayerPrefab* InventoryDisplay::GetPlayerPrefab(SceneObject* parent) {
  while (!unusedPlayerPrefabs.empty()) {
    const Ref<PlayerPrefab> tile = unusedPlayerPrefabs.front();
    unusedPlayerPrefabs.pop_front();
    if (!tile) continue;  // it was destroyed with the screen that showed it
    tile->object->SetParent(parent, false);
    tile->object->SetActive(true);
    return tile.Get();
  }
  const Ref<SceneObject> card = TemplateOfMenu(&StandardUIController::playerPrefab);
  return card ? CopyObject(card.Get(), parent)->Get<PlayerPrefab>() : nullptr;
}

PlayerPrefab* InventoryDisplay::GetPlayerPrefab(int ID) const {
  for (const auto* shown : {&acquiredPlayerInstances, &unacquiredPlayerInstances})
    if (const ShownCard* card = Lookup(*shown, ID)) return card->tile.Get();
  return nullptr;
}

void InventoryDisplay::ScrollToTopScreen() {
  if (scrollSnap) scrollSnap->LerpToPage(0);
}

void InventoryDisplay::ScrollToSpecificPlayer(int ID, bool jump, int pagesBefore) {
  if (!scrollSnap) return;
  const ShownCard* card = Lookup(acquiredPlayerInstances, ID);
  const int page = card ? card->sectionIndex + pagesBefore : 0;
  if (jump)
    scrollSnap->JumpToPage(page);
  else
    scrollSnap->LerpToPage(page);
}

void InventoryDisplay::ShowFingerPointOnCards(bool isActive) {
  if (playerPrefabForTutorial) playerPrefabForTutorial->SetActiveFingerPointer(isActive);
}

void InventoryDisplay::DisablePlayerPrefabInteraction(int excludedID) { ChangeInteraction(false, excludedID); }

void InventoryDisplay::EnablePlayerPrefabInteraction() { ChangeInteraction(true, /*excludedID*/ -1); }

void InventoryDisplay::ChangeInteraction(bool on, int excludedID) {
  for (const auto* shown : {&acquiredPlayerInstances, &unacquiredPlayerInstances})
    for (const auto& [id, card] : *shown)
      if (card.tile && id != excludedID) card.tile->SetButtonInteractable(on);
}
