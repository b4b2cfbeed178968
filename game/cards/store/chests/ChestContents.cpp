// The part of the chest window that shows what the chest may hold.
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

// What the definition says about a rarity, and the text tags for its chance: with certain copies beside it, and alone.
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
constexpr size_t epic = 2;  // from this rarity on the chance is part of the number
static_assert(std::string_view(raritiesInChest[epic].name) == "Epic");

size_t PlaceOfRarity(const PlayerInfoStatic* card) {
  if (!card) return 0;
  const auto* found = std::ranges::find(raritiesInChest, card->rarity, &RarityInChest::name);
  return found == std::end(raritiesInChest) ? 0 : size_t(found - std::begin(raritiesInChest));
}

const PlayerInfoStatic* CardOfId(int id) {
  return Inventory::FinishedLoading() ? Inventory::Instance()->GetPlayerInfoStatic(id) : nullptr;
}

// The first basket brings the copies with which his first truck grows. A guide adds them while it is opened.
bool BringsFirstCopies(const ChestSlotInfo* slot) {
  using namespace StandardUI::Utils::Constants;
  const PlayerInfoStatic* truck = CardOfId(firstGuidedCard);
  return slot && slot->slotId == 0 && slot->chestId == int(ChestType::WoodenChest) && truck &&
         PlayerPrefsHandler::Instance()->TutorialOneComplete() < 1 && truck->Level() == 0 &&
         truck->CardCount() < tutorialCopies;
}

// Who has all cards of a rarity gets copies in place of new ones.
int NewToPlayer(const ChestInfo& chest, const RarityInChest& rarity) {
  const int named = chest.*rarity.newCards;
  const CardPool* pool = chest.allowedCards.empty() ? CardPools::GetPool(chest.cardPool) : nullptr;
  const CardPool* unowned = pool ? pool->GetUniquesOnlyPool() : nullptr;
  if (!unowned) return named;
  const CardPool::Drawn* left = Lookup(unowned->rarityCards, LowerCase(rarity.name));
  return left ? std::min(named, int(left->items.size())) : 0;
}

std::string RangeText(int least, int most) {
  return least == most ? Format("{0}", least) : Format("{0} - {1}", least, most);
}

}  // namespace

void ChestPurchaseWindow::SetInfo() {
  const ChestSlotInfo* slot = Slot();
  const int present = UserData::FinishedLoading() ? UserData::Instance->Arena() : 0;
  const int arena = slot ? slot->arenaId : present;
  Write(tourText, Say("Arena {0}", arena + 1));
  const GoalChestInfo& goal = Chests::Instance()->GetGoalChestInfo();
  const bool isGoal = chestInfo->chestType == ChestType::GoalChest && !goal.chestName.empty();
  Write(chestNameText, isGoal ? goal.ChestName() : Chests::ChestName(*chestInfo));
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
      int& count = counts[PlaceOfRarity(CardOfId(ids[i]))];
      count = guides->IsCardReplacement() ? quantities[i] : count + quantities[i];
    }
  }
  if (BringsFirstCopies(Slot())) counts[0] = StandardUI::Utils::Constants::tutorialCopies;
  if (const int hidden = ShowSpecialGrant(); hidden >= 0)
    counts[size_t(hidden)] += chestInfo->specialCardGrantQuantity[0];

  int total = 0;
  for (size_t i = 0; i < counts.size(); ++i) {
    const RarityInChest& rarity = raritiesInChest[i];
    const int fresh = NewToPlayer(*chestInfo, rarity), count = counts[i] + chestInfo->*rarity.newCards - fresh;
    const float chance = chestInfo->*rarity.chance;
    total += count + fresh;
    if (i >= rarities.size()) continue;
    const RarityRow& row = rarities[i];
    const bool maybeMore = i >= epic && chance > 0;
    ShowPart(row.container, count > 0 || fresh > 0 || chance > 0);
    constexpr float onlyPerhaps = 0.55f;  // what is sure stands out
    if (row.container) row.container->Need<Group>()->alpha = count > 0 || fresh > 0 ? 1 : onlyPerhaps;
    if (count > 0 || maybeMore)
      Write(row.count, maybeMore ? Format("x{0}-{1}", count, count + 1) : Format("x{0}", count));
    else
      Write(row.count, "");
    ShowPart(row.kind, count > 0 && chance <= 0);
    ShowPart(row.newContainer, fresh > 0);
    Write(row.newCount, Format("x{0}", fresh));
    ShowPart(row.extraContainer, chance > 0);
    if (chance <= 0 || !row.extra) continue;
    row.extra->ShowTag(count > 0 ? rarity.tagBeside : rarity.tagAlone, rarity.english,
                       {Format("{0}", std::round(chance * 1000) / 10)});  // per cent, with one decimal
  }
  ShowPart(totalCardsText, total > 0);
  Write(totalCardsText, Format("x{0} {1}", total, CardNoun(total != 1)));
}

// Definitions without such a card hold ids of −1, or quantities of 0. Of several cards only the first is shown.
int ChestPurchaseWindow::ShowSpecialGrant() {
  const std::vector<int>&ids = chestInfo->specialCardGrantId, &quantities = chestInfo->specialCardGrantQuantity;
  const bool grants = !ids.empty() && !quantities.empty() && Sum(ids) >= 0 && Sum(quantities) > 0;
  const PlayerInfoStatic* card = grants ? CardOfId(ids[0]) : nullptr;
  ShowPart(specialGrantContainer, card && !chestInfo->concealCardGrants);
  if (!card) return -1;
  if (chestInfo->concealCardGrants) return int(PlaceOfRarity(card));
  Write(specialGrantCountText, Format("x{0}", quantities[0]));
  Write(specialGrantNameText, card->Name());
  const StandardUIController* menu = StandardUIController::IfAvailable();
  if (menu && menu->playerPrefab && specialGrantCardContainer) {
    SceneObject* tile = CopyObject(menu->playerPrefab.Get(), specialGrantCardContainer.Get());
    tile->Get<PlayerPrefab>()->Initialize(card, {.hideBanner = true});
  }
  return -1;
}

void ChestPurchaseWindow::ShowCurrencies() {
  // Whoever pays for a chest gets no gems out of it. While any of his is unlocking, he can only open others by paying.
  const bool owned = IsOneOf(origin, {ChestOrigin::ChestSlot, ChestOrigin::GoalChest});
  const bool forSale = !owned || (Slot() && ChestSaveContainer::HasAnyCountdown());
  const bool coins = chestInfo->goldMax >= 1;
  const bool gems = chestInfo->MostGems() >= 1 && !forSale;
  ShowPart(currencyContainer, coins || gems);
  ShowPart(coinContainer, coins);
  ShowPart(gemContainer, gems);
  Write(coinCount, RangeText(chestInfo->goldMin, chestInfo->goldMax));
  Write(gemCount, RangeText(chestInfo->gemMin, chestInfo->MostGems()));
}
