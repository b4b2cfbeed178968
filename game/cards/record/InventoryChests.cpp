#include "game/cards/record/CardConstants.h"
#include "game/cards/record/CardPools.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/matches/ThisMatch.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/RemoteValues.h"

namespace ext = StandardModule::ExtensionMethods;

namespace {

using StandardUI::Utils::Constants::firstGuidedCard;
using StandardUI::Utils::Constants::tutorialCopies;

// The fields of ChestInfo for one rarity.
struct RarityFields {
  CardType type;
  const char* rarity;
  int ChestInfo::*guaranteed, ChestInfo::*modifier, ChestInfo::*chunks, ChestInfo::*newCards;
  float ChestInfo::* extraChance;

  int Guaranteed(const ChestInfo& chest) const { return std::max(0, chest.*guaranteed + chest.*modifier); }
};
const RarityFields rarityFields[] = {
    {CardType::Common, "Common", &ChestInfo::guaranteedCardsCommon, &ChestInfo::cardsCommonModifier,
     &ChestInfo::cardChunksCommon, &ChestInfo::newCardsCommon, &ChestInfo::extraCardChanceCommon},
    {CardType::Rare, "Rare", &ChestInfo::guaranteedCardsRare, &ChestInfo::cardsRareModifier, &ChestInfo::cardChunksRare,
     &ChestInfo::newCardsRare, &ChestInfo::extraCardChanceRare},
    {CardType::Epic, "Epic", &ChestInfo::guaranteedCardsEpic, &ChestInfo::cardsEpicModifier, &ChestInfo::cardChunksEpic,
     &ChestInfo::newCardsEpic, &ChestInfo::extraCardChanceEpic},
    {CardType::Legendary, "Legendary", &ChestInfo::guaranteedCardsLegendary, &ChestInfo::cardsLegendaryModifier,
     &ChestInfo::cardChunksLegendary, &ChestInfo::newCardsLegendary, &ChestInfo::extraCardChanceLegendary}};
static_assert(std::size(rarityFields) == std::size(cardRarities));

bool IsTutorialChest() {
  const ChestFTUEState state = ThisMatch().ChestFTUECurrentState();
  return state == ChestFTUEState::ChestOpenForRewardCollection ||
         (ThisMatch().matchType == MatchType::Tutorial && state == ChestFTUEState::ChestUnlockTimerEnd);
}

void ReportOpening(const Inventory::ChestRoll& roll, const ChestInfo& chest, ChestType type, int arena,
                   ChestOrigin origin, const std::string& suffix) {
  std::string cards;
  for (const auto& [card, count] : roll.cards | std::views::take(Inventory::numCardsInTracking))
    cards += fmt::format("{}_{}_", card->id, count);
  CardReport::Send("Search",
                   {.counter = "currency_grant",
                    .type = "open_chest",
                    .type_2 = std::string(NameOf(origin)) + (suffix.empty() ? "" : "_" + suffix),
                    .game_mode = fmt::format("{}_{}_0_{}_0", roll.coins, roll.gems, chest.eventTickets),
                    .end_state = cards,
                    .currentLevel = int(type)},
                   arena);
}

// Sorts by rarity, commons first. Within a rarity, new cards and those that the chest lists by id come last.
CardQuantities SortedByRarity(const CardQuantities& cards, const std::vector<int>& listed) {
  std::vector<std::pair<const PlayerInfoStatic*, int>> list(cards.begin(), cards.end());
  const auto order = [&](const auto& entry) {
    const auto& [card, count] = entry;
    return Inventory::RarityOrder(card->rarity, Contains(listed, card->id) || card->WasJustUnlocked(count));
  };
  std::stable_sort(list.begin(), list.end(), [&](const auto& a, const auto& b) { return order(a) < order(b); });
  CardQuantities sorted;
  for (const auto& entry : list) sorted.insert(entry);
  return sorted;
}

}  // namespace

void Inventory::AddCardsAtRandom(ChestInfo& chestInfo, bool giveGems, ChestType chestType, int arenaId,
                                 CardType typeOfCards, ChestOrigin origin, const std::string& chestOriginSuffix,
                                 int openTimes) {
  ChestRoll total;
  for (int i = 0; i < openTimes; ++i) {
    const ChestRoll roll = RollChestOpen(chestInfo, giveGems, chestType, arenaId, typeOfCards, origin);
    total.coins += roll.coins;
    total.gems += roll.gems;
    for (const auto& [card, count] : roll.cards) total.cards[card] += count;
    for (const int id : roll.grantedIds)
      if (!Contains(total.grantedIds, id)) total.grantedIds.push_back(id);
    ReportOpening(roll, chestInfo, chestType, arenaId, origin, chestOriginSuffix);
  }
  // Reset this only after the last opening: cards that a chest lists by id reduce the guaranteed ones of later
  // openings, too.
  ResetGuaranteeReduction(chestInfo);

  if (const Ref<UserData>& user = UserData::Instance) {
    user->Give(UserData::Currency::Coins, total.coins);
    user->Give(UserData::Currency::Gems, total.gems);
    user->SetTotalChests(user->TotalChests() + openTimes);
  }
  CountTotalUpgrades(true);

  OnChestsOpened({.chest = chestInfo,
                  .type = chestType,
                  .cards = SortedByRarity(total.cards, total.grantedIds),
                  .coins = total.coins,
                  .gems = total.gems,
                  .arena = arenaId,
                  .origin = origin,
                  .count = openTimes});
}

Inventory::ChestRoll Inventory::RollChestOpen(ChestInfo& chestInfo, bool giveGems, ChestType chestType, int arenaId,
                                              CardType typeOfCards, ChestOrigin origin) {
  ChestRoll roll;
  roll.coins = ext::Range(chestInfo.goldMin, chestInfo.goldMax, ChestSeedParams(origin)) + chestInfo.bonusGold;
  if (giveGems) roll.gems = ext::Range(chestInfo.gemMin, chestInfo.gemMax, ChestSeedParams(origin));
  roll.gems += chestInfo.bonusGems;

  const auto grant = [&](int id, int quantity, bool replaces) {
    const PlayerInfoStatic* card = GetPlayerInfoStatic(id);
    if (!card) return LogError("[Inventory] A chest names card {}, which does not exist", id);
    CardList pool = {card};
    AddCardsToChest(roll.cards, quantity, 1, pool, origin);
    roll.grantedIds.push_back(id);
    if (replaces) RemoveGuaranteedCards(chestInfo, ChestOrigin::Unassigned, 0, id, quantity);
  };
  const size_t listed = std::min(chestInfo.specialCardGrantId.size(), chestInfo.specialCardGrantQuantity.size());
  for (size_t i = 0; i < listed; ++i)
    if (chestInfo.specialCardGrantId[i] >= 0 && chestInfo.specialCardGrantQuantity[i] >= 1)
      grant(chestInfo.specialCardGrantId[i], chestInfo.specialCardGrantQuantity[i], /*replaces*/ true);

  std::vector<BonusCards> bonus;
  OnChestOpening(chestType, bonus);
  for (const BonusCards& cards : bonus) grant(cards.id, cards.quantity, cards.replaces);

  for (const RarityFields& fields : rarityFields)
    if (int(typeOfCards) & int(fields.type)) AddCardsByType(chestInfo, roll.cards, arenaId, fields.type, origin);
  return roll;
}

void Inventory::AddCardsByType(ChestInfo& chestInfo, CardQuantities& playerCardsAndCount, int arenaId,
                               CardType cardType, ChestOrigin origin) {
  const auto fields = std::find_if(std::begin(rarityFields), std::end(rarityFields),
                                   [&](const RarityFields& each) { return each.type == cardType; });
  if (fields == std::end(rarityFields)) return;
  const int chunks = chestInfo.*fields->chunks, newCards = chestInfo.*fields->newCards;

  CardList pool, newCardPool;
  if (!chestInfo.allowedCards.empty()) {
    CardList allowed;
    for (const int id : chestInfo.allowedCards)
      if (const PlayerInfoStatic* card = GetPlayerInfoStatic(id)) allowed.push_back(card);
    pool = GetPoolOfAvailableCards(fields->rarity, arenaId, origin, nullptr, &allowed);
    newCardPool = GetPoolOfAvailableCards(fields->rarity, arenaId, origin, nullptr, &allowed,
                                          /*unownedCardsOnly*/ true);
  } else {
    const CardPool* cards = CardPools::GetPool(chestInfo.cardPool);
    constexpr int spare = 2;  // a drawn card leaves the pool, and an extra one may be drawn after the chunks
    pool = CardPools::GetCardsFromPoolByRarity(cards, fields->rarity, chunks + spare, /*allowDuplicates*/ true, nullptr,
                                               origin);
    newCardPool = CardPools::GetCardsFromPoolByRarity(cards, fields->rarity, newCards, /*allowDuplicates*/ false,
                                                      nullptr, origin, /*unownedOnly*/ true);
  }

  if (const int guaranteed = fields->Guaranteed(chestInfo); guaranteed > 0)
    AddCardsToChest(playerCardsAndCount, guaranteed, chunks, pool, origin);
  if (newCards > 0) AddCardsToChest(playerCardsAndCount, newCards, chunks, newCardPool, origin);
  if (cardType == CardType::Common && IsTutorialChest()) return AddTutorialCards(pool, playerCardsAndCount);
  if (ext::Range(0.f, 1.f, ChestSeedParams(origin)) < chestInfo.*fields->extraChance)
    AddCardsToChest(playerCardsAndCount, 1, 1, pool, origin);
}

void Inventory::AddCardsToChest(CardQuantities& playerCardsAndCount, int totalCards, int cardSplit,
                                CardList& poolOfCards, ChestOrigin origin) {
  const int split = std::min(int(poolOfCards.size()), cardSplit);
  if (split <= 0) return;
  const auto randomIndex = [&] { return size_t(ext::Range(0, int(poolOfCards.size()), ChestSeedParams(origin))); };
  for (int i = 0; i < split; ++i) {
    size_t index = randomIndex();
    const bool isRareFind = poolOfCards[index]->shopRareDiscovery;
    if (isRareFind && Random::ForRewards().Range(0.f, 1.f) < Remote().chestRareDiscoveryChance) index = randomIndex();
    const PlayerInfoStatic* card = poolOfCards[index];
    const int copies = totalCards / split + (i == split - 1 ? totalCards % split : 0);  // the last card gets the rest
    const bool unlocks = card->IsLocked();
    if (unlocks) Unlock(card, /*notify*/ false);
    card->SetCardCount(card->CardCount() + copies - (unlocks ? 1 : 0));  // the first copy unlocks the card
    OnPlayerChange(card);
    playerCardsAndCount[card] += copies;
    poolOfCards.erase(std::find(poolOfCards.begin(), poolOfCards.end(), card));
  }
  TriggerNumNewCardChange();
}

void Inventory::AddTutorialCards(const CardList& poolOfAvailableCards, CardQuantities& playerCardsAndCount) {
  const auto found = std::find_if(poolOfAvailableCards.begin(), poolOfAvailableCards.end(),
                                  [](const PlayerInfoStatic* card) { return card->id == firstGuidedCard; });
  if (found == poolOfAvailableCards.end() || playerCardsAndCount.count(*found))
    return Log("Tutorial card not found or already added");
  AddCards(*found, tutorialCopies);
  playerCardsAndCount[*found] = tutorialCopies;
}

void Inventory::RemoveGuaranteedCards(ChestInfo& chestInfo, ChestOrigin, int, int cardID, int cardQuantity) {
  const PlayerInfoStatic* card = GetPlayerInfoStatic(cardID);
  if (!card) return;
  for (const RarityFields& fields : rarityFields)
    if (card->rarity == fields.rarity) chestInfo.*fields.modifier -= cardQuantity;
}

void Inventory::ResetGuaranteeReduction(ChestInfo& chestInfo) {
  for (const RarityFields& fields : rarityFields) chestInfo.*fields.modifier = 0;
  chestInfo.bonusGold = chestInfo.bonusGems = 0;
}

std::vector<ext::Seed> Inventory::ChestSeedParams(ChestOrigin) { return {int(Random::ForRewards().Next())}; }
