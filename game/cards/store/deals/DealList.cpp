#include "game/cards/store/deals/DealList.h"

#include "engine/base/Format.h"
#include "game/cards/record/CardPools.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/UserData.h"

namespace {

using Deals = std::vector<const DailyDealData*>;
using Row = DailyDealList::Row;

constexpr int neverUnlocked = 99;  // an arena that doesn't exist

std::vector<int> usedCards;  // already shown, and not drawn again until a pool has no others

std::vector<int> CardsOf(const Row& row) {
  std::vector<int> ids;
  for (const DailyPlayerDynamic& deal : row)
    if (DailyDealList::IsCard(deal.playerClass)) ids.push_back(deal.id);
  return ids;
}

// Draws an index by the chances of the items. Returns `fallback` if they add up to less than the random number.
template <class T, class Chance = std::identity>
size_t DrawIndex(const std::vector<T>& items, size_t fallback, Chance chance = {}) {
  if (items.empty()) return fallback;
  const float drawn = Random::ForRewards().Range(0.f, 1.f);
  float sum = 0;
  for (size_t i = 0; i < items.size(); ++i) {
    sum += std::invoke(chance, items[i]);
    if (sum >= drawn) return i;
  }
  return fallback;
}

const DailyDealData* PickByChance(const Deals& deals) {
  return deals.empty() ? nullptr : deals[DrawIndex(deals, 0, &DailyDealData::Percent)];
}

// Draws one of the cards that the deal lists, except those that are already in the row. Returns −1 if it finds none.
int PickNamedCard(const DailyDealData& deal, const std::vector<int>& shown) {
  std::vector<int> ids;
  for (const std::string& piece : SplitAt(deal.ID, '_'))
    if (const std::optional<int64_t> id = ParseInteger(piece)) ids.push_back(int(*id));
  std::vector<float> chances;
  for (const std::string& piece : SplitAt(deal.IDChance, '_')) chances.push_back(float(std::atof(piece.c_str())));

  size_t pick = 0;
  while (!ids.empty()) {
    pick = DrawIndex(chances, pick);
    if (pick >= ids.size()) break;
    if (!Contains(shown, ids[pick])) return ids[pick];
    // Remove the card and draw again. The one that followed it is the fallback now.
    ids.erase(ids.begin() + ptrdiff_t(pick));
    if (pick < chances.size()) chances.erase(chances.begin() + ptrdiff_t(pick));
  }
  return -1;
}

}  // namespace

bool DailyDealList::IsCard(const std::string& playerClass) { return Contains(cardRarities, playerClass); }

DailyPlayerDynamic DailyDealList::Locked() {
  return {.playerClass = "Locked", .payout = neverUnlocked, .generatedFromJson = true};
}

// Cards that were shown before are left out. If the pool has no others, only the cards of the current row are left out.
int DailyDealList::DrawCard(const std::string& cardClass, const std::string& cardPool, const Row& row) {
  const std::vector<int> shown = CardsOf(row);
  const auto draw = [&] {
    const auto cards =
        CardPools::GetCardsFromPoolByRarity(CardPools::GetPool(cardPool), cardClass, /*count*/ 1,
                                            /*allowDuplicates*/ false, &usedCards, ChestOrigin::Unassigned);
    return cards.empty() ? -1 : cards[0]->id;
  };
  usedCards.insert(usedCards.end(), shown.begin(), shown.end());
  if (const int card = draw(); card >= 0) return card;
  usedCards = shown;
  if (const int card = draw(); card >= 0) return card;

  LogWarning("Daily Deals: Unable to fetch card from card pool, using old logic.");
  Inventory* cards = Inventory::IfAvailable();
  if (!cards || !UserData::FinishedLoading()) return -1;
  for (const std::string& rarity : {cardClass, std::string("Common")}) {
    CardList pool = cards->GetPoolOfAvailableCards(rarity, UserData::Instance->Arena(), ChestOrigin::DailyDealCard);
    std::erase_if(pool, [&](const PlayerInfoStatic* card) { return Contains(shown, card->id); });
    if (!pool.empty()) return pool[Random::ForRewards().Range(0, int(pool.size()))]->id;
  }
  return -1;
}

Deals DailyDealList::GetChurnDeals() const {
  Deals deals;
  for (const DailyDealData& deal : allDeals)
    if (deal.IsChurnDeal()) deals.push_back(&deal);
  return deals;
}
Deals DailyDealList::GetChurnPayerDeals() const {
  Deals deals;
  for (const DailyDealData& deal : allDeals)
    if (deal.IsChurnPayerDeal()) deals.push_back(&deal);
  return deals;
}

int DailyDealList::HighestArena() const {
  int highest = 0;
  for (const DailyDealData& deal : allDeals) highest = std::max(highest, deal.Arena);
  return highest;
}

int DailyDealList::LastOpenSlot(int arena) const {
  const int arenaWithDeals = std::min(arena, HighestArena());
  int lastSlot = 0;
  for (const DailyDealData& deal : allDeals)
    if (deal.Class != "Locked" && deal.Arena == arenaWithDeals) lastSlot = std::max(lastSlot, deal.Slot);
  return lastSlot;
}

DailyPlayerDynamic DailyDealList::ConvertDealData(const DailyDealData& deal, const Row& row) {
  const bool any = deal.ID.empty() || deal.ID == "ALL";
  int card = 0;
  if (IsCard(deal.Class))
    card = any ? DrawCard(deal.Class, deal.CardPool, row) : PickNamedCard(deal, CardsOf(row));
  else if (!any)
    card = std::max(PickNamedCard(deal, {}), 0);
  if (card < 0) return Locked();
  return {.id = card,
          .playerClass = deal.Class,
          .payout = deal.Payout,
          .price = deal.Price,
          .isGems = deal.IsGems,
          .generatedFromJson = true};
}

DailyPlayerDynamic DailyDealList::DrawSlot(int arena, int slot, const Row& others) const {
  const int arenaWithDeals = std::min(arena, HighestArena());
  Deals fitting;
  for (const DailyDealData& deal : allDeals)
    if (deal.Slot == slot && deal.Arena == arenaWithDeals) fitting.push_back(&deal);
  const DailyDealData* deal = PickByChance(fitting);
  return deal ? ConvertDealData(*deal, others) : Locked();
}

Row DailyDealList::Draw(int arena, const Deals& churnDeals) const {
  const int churnSlot = churnDeals.empty() ? -1 : LastOpenSlot(arena);
  Row row;
  for (int slot = 0; slot < deaSlots; ++slot)
    row.push_back(slot == churnSlot ? ConvertDealData(*PickByChance(churnDeals), row) : DrawSlot(arena, slot, row));
  return row;
}

Row DailyDealList::DrawWithoutData() {
  // The free deal has to come first, because DailyDeals gives the first one away.
  Row row{{.playerClass = Random::ForRewards().Range(0, 2) ? "Coins" : "Gems"}};
  const auto add = [&](const std::string& rarity) {
    const int card = DrawCard(rarity, CardPools::allCards, row);
    if (card < 0) return row.push_back(Locked());
    row.push_back({.id = card, .playerClass = Inventory::Instance()->GetPlayerInfoStatic(card)->rarity});
  };
  add("Common");
  add("Rare");
  add(Random::ForRewards().Range(0, 2) ? "Rare" : "Epic");
  add("Epic");
  switch (Random::ForRewards().Range(0, 3)) {
    case 0:
      row.push_back({.id = int(ChestType::LegendaryChest), .playerClass = "LegendaryChest"});
      break;
    case 1:
      add("Legendary");
      break;
    default:
      add("Epic");
  }
  return row;
}
