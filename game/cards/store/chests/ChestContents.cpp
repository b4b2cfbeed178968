// The part of the chest window that shows what the chest may contain.
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/CardNoun.h"
#include "game/cards/record/CardPools.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/chests/ChestSlotInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/ChestPurchaseWindow.h"
#include "game/shared/core/text/Say.h"

namespace {

// The fields of a chest definition that are about one rarity, and the texts for the chance of an extra card:
// `tagBeside` next to guaranteed ones, `tagAlone` if there are none.
struct RarityInChest {
  const char* name;
  int ChestInfo::* guaranteed;
  int ChestInfo::* newCards;
  float ChestInfo::* chance;
  const char *tagBeside, *tagAlone, *english;
};
// In the order of cardRarities and of ChestPurchaseWindow::rarities.
constexpr RarityInChest raritiesInChest[] = {
    {"Common", &ChestInfo::guaranteedCardsCommon, &ChestInfo::newCardsCommon, &ChestInfo::extraCardChanceCommon,
     "ExtraCommonContainer", "CommonChance", "+1 Common: {0}% Chance"},
    {"Rare", &ChestInfo::guaranteedCardsRare, &ChestInfo::newCardsRare, &ChestInfo::extraCardChanceRare,
     "ExtraRareContainer", "RareChance", "+1 Rare: {0}% Chance"},
    {"Epic", &ChestInfo::guaranteedCardsEpic, &ChestInfo::newCardsEpic, &ChestInfo::extraCardChanceEpic,
     "ExtraEpicContainer", "EpicChance", "+1 Epic: {0}% Chance"},
    {"Legendary", &ChestInfo::guaranteedCardsLegendary, &ChestInfo::newCardsLegendary,
     &ChestInfo::extraCardChanceLegendary, "ExtraLegendaryContainer", "LegendaryChance", "+1 Legendary: {0}% Chance"}};
static_assert(std::size(raritiesInChest) == std::size(cardRarities));

size_t RarityIndex(const PlayerInfoStatic* card) {
  if (!card) return 0;
  const auto* found = std::ranges::find(raritiesInChest, card->rarity, &RarityInChest::name);
  return found == std::end(raritiesInChest) ? 0 : size_t(found - std::begin(raritiesInChest));
}

const PlayerInfoStatic* CardOfId(int id) {
  return Inventory::FinishedLoading() ? Inventory::Instance()->GetPlayerInfoStatic(id) : nullptr;
}

// The first basket contains the copies for the player's first upgrade. A guide adds them when it is opened.
bool BringsFirstCopies(const ChestSlotInfo* slot) {
  using namespace StandardUI::Utils::Constants;
  const PlayerInfoStatic* truck = CardOfId(firstGuidedCard);
  return slot && slot->slotId == 0 && slot->chestId == int(ChestType::WoodenChest) && truck &&
         PlayerPrefsHandler::Instance()->TutorialOneComplete() < 1 && truck->Level() == 0 &&
         truck->CardCount() < tutorialCopies;
}

// How many of the chest's new cards the player can still get. The others become copies.
int NewToPlayer(const ChestInfo& chest, const RarityInChest& rarity) {
  const int listed = chest.*rarity.newCards;
  const CardPool* pool = chest.allowedCards.empty() ? CardPools::GetPool(chest.cardPool) : nullptr;
  const CardPool* unowned = pool ? pool->GetUniquesOnlyPool() : nullptr;
  if (!unowned) return listed;
  const CardPool::RarityPool* left = Lookup(unowned->rarityCards, LowerCase(rarity.name));
  return left ? std::min(listed, int(left->items.size())) : 0;
}

void ShowRarity(const ChestPurchaseWindow::RarityRow& row, const RarityInChest& rarity, int copies, int newCards,
                float chance) {
  constexpr float chanceOnlyAlpha = 0.55f;  // for rarities that the chest may not contain
  const bool isCertain = copies > 0 || newCards > 0;
  ShowPart(row.container, isCertain || chance > 0);
  if (row.container) row.container->GetOrAdd<Group>()->alpha = isCertain ? 1 : chanceOnlyAlpha;
  std::string count = copies > 0 ? Format("x{0}", copies) : "";
  if (chance > 0 && IsOneOf<std::string_view>(rarity.name, {"Epic", "Legendary"}))  // including the extra card
    count = Format("x{0}-{1}", copies, copies + 1);
  SetText(row.count, count);
  ShowPart(row.kind, copies > 0 && chance <= 0);
  ShowPart(row.newContainer, newCards > 0);
  SetText(row.newCount, Format("x{0}", newCards));
  ShowPart(row.extraContainer, chance > 0);
  if (chance <= 0 || !row.extra) return;
  row.extra->ShowTag(copies > 0 ? rarity.tagBeside : rarity.tagAlone, rarity.english,
                     {Format("{0}", std::round(chance * 1000) / 10)});  // per cent, with one decimal
}

std::string RangeText(int minimum, int maximum) {
  return minimum == maximum ? Format("{0}", minimum) : Format("{0} - {1}", minimum, maximum);
}

}  // namespace

void ChestPurchaseWindow::SetInfo() {
  const ChestSlotInfo* slot = Slot();
  const int playerArena = UserData::FinishedLoading() ? UserData::Instance->Arena() : 0;
  const int arena = slot ? slot->arenaId : playerArena;
  SetText(tourText, Say("Arena {0}", arena + 1));
  const GoalChestInfo& goal = Chests::Instance()->GetGoalChestInfo();
  const bool isGoal = chestInfo->chestType == ChestType::GoalChest && !goal.chestName.empty();
  SetText(chestNameText, isGoal ? goal.ChestName() : Chests::ChestName(*chestInfo));
  ShowCards();
  ShowCurrencies();
  UpdatePriceText();
}

void ChestPurchaseWindow::ShowCards() {
  std::array<int, std::size(raritiesInChest)> counts{};
  for (size_t i = 0; i < counts.size(); ++i) counts[i] = chestInfo->*raritiesInChest[i].guaranteed;
  if (const MenuTutorialController* guides = MenuTutorialController::IfAvailable()) {
    const auto &ids = guides->GetChestCardIDQueue(), &quantities = guides->GetChestCardQuantityQueue();
    for (size_t i = 0; i < std::min(ids.size(), quantities.size()); ++i) {
      int& count = counts[RarityIndex(CardOfId(ids[i]))];
      count = guides->IsCardReplacement() ? quantities[i] : count + quantities[i];
    }
  }
  if (BringsFirstCopies(Slot())) counts[0] = StandardUI::Utils::Constants::tutorialCopies;
  const int concealedRarity = ShowSpecialGrant();
  if (concealedRarity >= 0) counts[concealedRarity] += chestInfo->specialCardGrantQuantity[0];

  int total = 0;
  for (size_t i = 0; i < counts.size(); ++i) {
    const RarityInChest& rarity = raritiesInChest[i];
    const int newCards = NewToPlayer(*chestInfo, rarity);
    const int copies = counts[i] + chestInfo->*rarity.newCards - newCards;
    total += copies + newCards;
    if (i < rarities.size()) ShowRarity(rarities[i], rarity, copies, newCards, chestInfo->*rarity.chance);
  }
  ShowPart(totalCardsText, total > 0);
  SetText(totalCardsText, Format("x{0} {1}", total, CardNoun(total != 1)));
}

// Shows the first of the specific cards that the chest grants. If it grants none, the ids are −1 or the quantities 0.
int ChestPurchaseWindow::ShowSpecialGrant() {
  const std::vector<int>&ids = chestInfo->specialCardGrantId, &quantities = chestInfo->specialCardGrantQuantity;
  const bool grants = !ids.empty() && !quantities.empty() && Sum(ids) >= 0 && Sum(quantities) > 0;
  const PlayerInfoStatic* card = grants ? CardOfId(ids[0]) : nullptr;
  ShowPart(specialGrantContainer, card && !chestInfo->concealCardGrants);
  if (!card) return -1;
  if (chestInfo->concealCardGrants) return int(RarityIndex(card));
  SetText(specialGrantCountText, Format("x{0}", quantities[0]));
  SetText(specialGrantNameText, card->Name());
  const StandardUIController* menu = StandardUIController::IfAvailable();
  if (menu && menu->playerPrefab && specialGrantCardContainer) {
    SceneObject* tile = CopyObject(menu->playerPrefab.Get(), specialGrantCardContainer.Get());
    tile->Get<PlayerPrefab>()->Initialize(card, {.hideBanner = true});
  }
  return -1;
}

void ChestPurchaseWindow::ShowCurrencies() {
  // A chest that is bought contains no gems, so none are shown if this window sells the chest. That includes all of the
  // player's chests while one of them is being unlocked, because they can be opened for gems then.
  const bool owned = IsOneOf(origin, {ChestOrigin::ChestSlot, ChestOrigin::GoalChest});
  const bool forSale = !owned || (Slot() && ChestSaveContainer::HasAnyCountdown());
  const bool coins = chestInfo->goldMax >= 1;
  const bool gems = chestInfo->MaxGems() >= 1 && !forSale;
  ShowPart(currencyContainer, coins || gems);
  ShowPart(coinContainer, coins);
  ShowPart(gemContainer, gems);
  SetText(coinCount, RangeText(chestInfo->goldMin, chestInfo->goldMax));
  SetText(gemCount, RangeText(chestInfo->gemMin, chestInfo->MaxGems()));
}
