#include "game/cards/collection/StatsWindow.h"

#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/lineup/RosterSection.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/windows/QvButton.h"
#include "game/shared/core/text/Say.h"

REGISTER(StatsWindow)

namespace {

using StatRow = Ref<StatsGroup> StatsWindow::*;

// A row of the window, for one stat. stat7 is just a flag, so it isn't listed.
struct StatLine {
  StatRow row, compared;
  std::vector<float> (*values)(const PlayerInfoStatic& card);
  float (*highest)(const PlayerTypeInfo& type);
};

template <auto values, auto highest>
StatLine Line(StatRow row, StatRow compared) {
  return {row, compared,
          [](const PlayerInfoStatic& card) { return std::vector<float>((card.*values).begin(), (card.*values).end()); },
          [](const PlayerTypeInfo& type) { return float(type.*highest); }};
}

using Card = PlayerInfoStatic;
using Highest = PlayerTypeInfo;
const StatLine statLines[] = {
    Line<&Card::overall, &Highest::overallMax>(&StatsWindow::overall, &StatsWindow::overallCompare),
    Line<&Card::stat1, &Highest::stat1Max>(&StatsWindow::stat1, &StatsWindow::stat1Compare),
    Line<&Card::stat2, &Highest::stat2Max>(&StatsWindow::stat2, &StatsWindow::stat2Compare),
    Line<&Card::stat3, &Highest::stat3Max>(&StatsWindow::stat3, &StatsWindow::stat3Compare),
    Line<&Card::stat4, &Highest::stat4Max>(&StatsWindow::stat4, &StatsWindow::stat4Compare),
    Line<&Card::stat5, &Highest::stat5Max>(&StatsWindow::stat5, &StatsWindow::stat5Compare),
    Line<&Card::stat6, &Highest::stat6Max>(&StatsWindow::stat6, &StatsWindow::stat6Compare),
    Line<&Card::stat8, &Highest::stat8Max>(&StatsWindow::stat8, &StatsWindow::stat8Compare),
    Line<&Card::stat9, &Highest::stat9Max>(&StatsWindow::stat9, &StatsWindow::stat9Compare),
    Line<&Card::stat10, &Highest::stat10Max>(&StatsWindow::stat10, &StatsWindow::stat10Compare),
    Line<&Card::stat11, &Highest::stat11Max>(&StatsWindow::stat11, &StatsWindow::stat11Compare),
    Line<&Card::stat12, &Highest::stat12Max>(&StatsWindow::stat12, &StatsWindow::stat12Compare),
    Line<&Card::stat13, &Highest::stat13Max>(&StatsWindow::stat13, &StatsWindow::stat13Compare)};

void ShowStat(const Ref<StatsGroup>& row, const PlayerInfoStatic& card, const std::vector<float>& values, float highest,
              bool canUpgrade) {
  ShowPart(row, !values.empty());
  if (row && !values.empty()) row->Initialize(values, card.Level(), highest, canUpgrade);
}

const PlayerTypeInfo* HighestStatsOf(const PlayerInfoStatic& card) {
  const Inventory* inventory = Inventory::IfAvailable();
  return inventory ? Lookup(inventory->playerTypeInfoDictionary, card.type) : nullptr;
}

// A card in the line-up that this one could replace.
const PlayerInfoStatic* ReplaceableCard(const PlayerInfoStatic& card) {
  const CardList* slots = Lookup(Inventory::Instance()->roster(), card.type);
  if (!slots) return nullptr;
  const auto other = std::find_if(slots->begin(), slots->end(), [&](const auto* c) { return c && c->id != card.id; });
  return other == slots->end() ? nullptr : *other;
}

}  // namespace

void StatsWindow::OnEnable() {
  QvWindow::OnEnable();
  Subscribe(Inventory::OnPlayerChange, &StatsWindow::CardChanged);
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    Subscribe(menus->OnPageChanged, &StatsWindow::PageChanged);
}

void StatsWindow::CardChanged(const PlayerInfoStatic* card) {
  if (!card || !playerInfo || card->id != playerInfo->id || isUpgrading) return;
  IsSelected();
  SetUpgrade();
  SetOverall();
}

void StatsWindow::Initialize(const PlayerInfoStatic* card) {
  playerInfo = card;
  InstantiateCard(card, cardContainer.Get());
  cardTile = playerPrefabInstance;
  ShowTexts();
  CompareTo(nullptr);
  SetActiveFingerPoint(card->IsUpgradeable() && GameController::Instance &&
                       GameController::Instance->ChestFTUECurrentState() == ChestFTUEState::OpenUpgradePage);
  const bool locked = IsLocked();  // updates the window, as IsSelected() does
  if (locked) return;
  IsSelected();
  SetUpgrade();
  SetOverall();
  RemoveNewCardBadge();
  allowCompare = card->allowCompare;
  if (!allowCompare) return;
  const PlayerInfoStatic* replaceable = ReplaceableCard(*card);
  CompareTo(replaceable);
  comparisonFound = replaceable != nullptr;
}

void StatsWindow::ShowTexts() {
  SetText(nameText, playerInfo->Name());
  SetText(descriptionText, playerInfo->Description3());
  SetText(rarityText, playerInfo->Rarity());
  if (rarityChip) rarityChip->colour = LookupOr(rarityColours, playerInfo->rarity, Tint());
  const Inventory* inventory = Inventory::IfAvailable();
  const InventoryInfo* kind = inventory ? Lookup(inventory->inventoryInfoDictionary, playerInfo->type) : nullptr;
  if (kind) SetText(kindText, Say(kind->title));
  if (kindIcon && cardTile) kindIcon->icon = LookupOr(cardTile->kindIcons, playerInfo->type, "");
}

void StatsWindow::RemoveNewCardBadge() {
  if (playerInfo->IsNew()) Inventory::Instance()->ViewedNewCard(playerInfo);
}

void StatsWindow::CompareTo(const PlayerInfoStatic* comparisonInfo) {
  for (const Ref<SceneObject>& part : {comparisonStatContainer, comparisonCardContainer, comparisonCardPanel})
    ShowPart(part, comparisonInfo != nullptr);
  if (!comparisonInfo) return;
  SetComparisonOverall(comparisonInfo);
  InstantiateCard(comparisonInfo, comparisonCardContainer.Get());
}

void StatsWindow::InstantiateCard(const PlayerInfoStatic* card, SceneObject* container) {
  constexpr float scale = 1.5f;  // relative to the container
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus || !menus->playerPrefab || !container) return;
  playerPrefabInstance = CopyObject(menus->playerPrefab.Get(), container)->Get<PlayerPrefab>();
  if (!playerPrefabInstance) return;
  Rect& rect = static_cast<Rect&>(*playerPrefabInstance->transform);
  rect.SetAnchor(vec2(0.5f));
  rect.SetAt(vec2(0));
  rect.SetScale(vec3(scale, scale, 1));
  playerPrefabInstance->Initialize(card, {});
  playerPrefabInstance->SetButtonInteractable(false);
}

void StatsWindow::IsSelected() {
  if (isUpgrading) return;
  const bool selected = playerInfo->IsSelected();
  ShowPart(selectButton, !selected);
  ShowPart(selectedText, selected);
}

bool StatsWindow::IsLocked() {
  const bool locked = playerInfo->IsLocked();
  if (locked) SetText(cardStatus, Say("Found in arena {0} and above", playerInfo->Arena() + 1));
  ShowPart(upgradeContainer, !locked);
  ShowPart(selectButton, !locked);
  ShowPart(selectedText, false);
  ShowPart(statsContainer, !locked);
  ShowPart(upgradeXPRewardContainer, false);
  return locked;
}

void StatsWindow::SetOverall() {
  const PlayerTypeInfo* highest = HighestStatsOf(*playerInfo);
  if (!highest) return;
  for (const StatLine& line : statLines)
    ShowStat(this->*line.row, *playerInfo, line.values(*playerInfo), line.highest(*highest), canUpgrade);
}

void StatsWindow::SetComparisonOverall(const PlayerInfoStatic* comparisonInfo) {
  const PlayerTypeInfo* highest = HighestStatsOf(*comparisonInfo);
  if (!highest) return;
  for (const StatLine& line : statLines)
    ShowStat(this->*line.compared, *comparisonInfo, line.values(*comparisonInfo), line.highest(*highest), false);
}

void StatsWindow::SelectCard() {
  GameController* game = GameController::Instance.Get();
  if (game && fingerPoint && fingerPoint->Active()) game->SetChestFTUECurrentState(ChestFTUEState::CardSelected);
  StandardUIController* menus = StandardUIController::IfAvailable();
  const CardList* slots = Lookup(Inventory::Instance()->roster(), playerInfo->type);
  const bool swapsAtOnce = slots && slots->size() == 1 && InventoryDisplay::Instance;
  if (swapsAtOnce) {
    InventoryDisplay::Instance->UpdateSelected(playerInfo, 0);
    if (InventoryDisplay::Instance->rosterSection) InventoryDisplay::Instance->rosterSection->ShowNewSlot(playerInfo);
  } else if (menus) {
    menus->OpenRosterSwapWindow(playerInfo);
  }
  CloseWindow();
  if (swapsAtOnce) return;  // UpdateSelected() has notified the guides
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(MenuTutorialStep::RosterSwapStarted);
}

void StatsWindow::HighlightUpgradeButtonStep(const std::string& tutorialID) {
  tutorial = tutorialID;
  SetSelectButtonInteractable(false);
  SetUpgradeButtonInteractable(true);
}

void StatsWindow::HighlightSelectButtonStep(const std::string& tutorialID) {
  tutorial = tutorialID;
  SetSelectButtonInteractable(true);
  SetUpgradeButtonInteractable(false);
  ShowPart(upgradeXPRewardContainer, false);  // the guide's finger is shown there
}

void StatsWindow::EnableMainButtons() {
  SetSelectButtonInteractable(true);
  SetUpgradeButtonInteractable(true);
}

void StatsWindow::SetUpgradeButtonInteractable(bool on) {
  if (upgradeButton) upgradeButton->interactable = on;
}

void StatsWindow::SetSelectButtonInteractable(bool on) {
  if (QvButton* button = selectButton ? selectButton->Get<QvButton>() : nullptr) button->interactable = on;
}
