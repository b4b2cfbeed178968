#include "game/cards/record/CardPools.h"

#include "engine/base/Format.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/ChurnManager.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

std::vector<float> WeightsOf(const std::vector<CardPoolItem>& items) {
  std::vector<float> weights;
  for (const CardPoolItem& item : items) weights.push_back(item.weight);
  return weights;
}

bool NearlyEqual(float a, float b) {
  constexpr float leastTolerance = 8 * std::numeric_limits<float>::denorm_min();  // so that 0 equals 0
  const float tolerance = std::max(1e-6f * std::max(std::abs(a), std::abs(b)), leastTolerance);
  return std::abs(a - b) < tolerance;
}

struct WeightRange {
  float sum = 0, least = std::numeric_limits<float>::max(), most = 0;
  explicit WeightRange(const std::vector<float>& weights) {
    for (float weight : weights) {
      if (weight == 0) continue;
      sum += weight;
      least = std::min(least, weight);
      most = std::max(most, weight);
    }
  }
};

// Starts at a random index and walks on until the weights passed add up to a random number. Returns fewer cards if
// there are no more.
CardList DrawByWeight(const CardPool::RarityPool& pool, int count, bool allowDuplicates, std::vector<int>& used) {
  const auto isEligible = [&](const CardPoolItem& item) {
    return allowDuplicates || !Contains(used, item.infoStaticId);
  };
  const auto canBeDrawn = [&](const CardPoolItem& item) { return isEligible(item) && item.weight > 0; };
  CardList cards;
  size_t index = size_t(Random::ForRewards().Range(0, int(pool.items.size())));
  while (int(cards.size()) < count && std::ranges::any_of(pool.items, canBeDrawn)) {
    constexpr float least = 0.1f;  // with 0 the loop could end at once, on a card that is not eligible
    float weightLeft = Random::ForRewards().Range(least, pool.weight);
    while (weightLeft > 0) {
      index = (index + 1) % pool.items.size();
      if (isEligible(pool.items[index])) weightLeft -= pool.items[index].weight;
    }
    used.push_back(pool.items[index].infoStaticId);
    cards.push_back(pool.items[index].GetInfoStatic());
  }
  return cards;
}

}  // namespace

const PlayerInfoStatic* CardPoolItem::GetInfoStatic() const {
  return Inventory::IsAvailable() ? Inventory::Instance()->GetPlayerInfoStatic(infoStaticId) : nullptr;
}

std::vector<float> WeightedTableUtils::RebalanceWeightList(const std::vector<float>& balancedList,
                                                           std::vector<float> unbalancedList) {
  const WeightRange balanced(balancedList), current(unbalancedList);
  if (balanced.sum <= 0 || current.sum <= 0 || NearlyEqual(current.most, current.least)) return unbalancedList;
  float newSum = 0;
  for (float& weight : unbalancedList) {
    if (NearlyEqual(weight, current.least)) weight = balanced.least / balanced.sum * current.sum;
    newSum += weight;
  }
  const auto isHeavy = [&](float weight) { return weight > current.least; };
  const auto heavyCount = std::ranges::count_if(unbalancedList, isHeavy);
  for (float& weight : unbalancedList)
    if (isHeavy(weight)) weight += (current.sum - newSum) / float(heavyCount);
  return unbalancedList;
}

bool CardPool::CanUse(const PlayerInfoStatic& card, const std::set<int>& used, bool uniquesOnly) const {
  if (used.contains(card.id) || card.IsNonDiscoverable(false)) return false;
  if (!ignoreArena && UserData::FinishedLoading() && card.Arena() > UserData::Instance->Arena()) return false;
  return Inventory::Instance()->roster().contains(card.type) && (!uniquesOnly || card.IsLocked());
}

void CardPool::Parse(bool uniquesOnly) {
  rarityCards.clear();
  std::set<int> used;
  std::map<std::string, std::vector<float>> listedWeights;
  const auto add = [&](const CardPoolItem& item, const std::string& rarity) {
    rarityCards[rarity].items.push_back(item);
    used.insert(item.infoStaticId);
  };
  for (const CardPoolItem& item : cards) {
    const std::string rarity = LowerCase(item.rarity);
    listedWeights[rarity].push_back(item.weight);
    const PlayerInfoStatic* card = item.GetInfoStatic();
    if (card && CanUse(*card, used, uniquesOnly)) add(item, rarity);
  }
  for (const PlayerInfoStatic* card : Inventory::Instance()->playerInfoStatic) {
    if (!CanUse(*card, used, uniquesOnly)) continue;
    const std::string rarity = LowerCase(card->rarity);
    if (enforceExplicitCards && name == CardPools::allCards && !rarityCards.contains(rarity))
      FirebaseLog::Error(fmt::format("CARD {}-{} MISSING FROM BASIC CARD POOL", card->id, card->name));
    add({card->id, card->type, rarity, defaultWeight}, rarity);
  }

  // Rebalance the weights of the cards that can be drawn. `cards` keeps the original ones for the next call.
  for (auto rarity = rarityCards.begin(); rarity != rarityCards.end(); ++rarity) {
    RarityPool& rarityPool = rarity.value();
    const std::vector<float> weights =
        WeightedTableUtils::RebalanceWeightList(listedWeights[rarity.key()], WeightsOf(rarityPool.items));
    for (size_t i = 0; i < weights.size(); ++i) rarityPool.items[i].weight = weights[i];
    rarityPool.weight = std::accumulate(weights.begin(), weights.end(), 0.f);
  }

  if (uniquesOnly) return;
  CardPool unowned = *this;
  unowned.uniquesOnlyPool.reset();
  unowned.ignoreArena = false;  // whatever this pool says: no cards of later arenas, and the standard weight
  unowned.defaultWeight = CardPool().defaultWeight;
  unowned.Parse(/*uniquesOnly*/ true);
  uniquesOnlyPool = std::make_shared<const CardPool>(std::move(unowned));
}

void CardPools::Init() {
  if (pools.empty()) {
    const auto text = AssetManager::Available() ? AssetManager::Instance()->LoadPoolData() : std::nullopt;
    if (!text) return LogError("[CardPools] there is no cardPools");
    Guard("[CardPools]", [&] { FromJson(ParseJson(*text).at("pools"), "cardPools", pools); });
    UserData::OnArenaChanged.Add(&ProcessArenaUpdate);
    UserData::OnVipChange.Add(&ProcessVIPUpdate);
    Inventory::OnNumNewCardChange.Add(&ProcessNewCardUpdate);
  }
  ParsePools();
}

void CardPools::ProcessArenaUpdate(int) { ParsePools(); }
void CardPools::ProcessVIPUpdate(bool) { ParsePools(); }
void CardPools::ProcessNewCardUpdate(int) { ParsePools(); }

void CardPools::ParsePools() {
  if (!Inventory::FinishedLoading()) return;
  for (CardPool& pool : pools) pool.Parse(/*uniquesOnly*/ false);
}

CardPool* CardPools::GetPool(const std::string& poolName) {
  if (poolName.empty()) return nullptr;
  for (CardPool& pool : pools)
    if (LowerCase(pool.name) == LowerCase(poolName)) return &pool;
  return nullptr;
}

CardList CardPools::GetCardsFromPoolByRarity(const CardPool* pool, const std::string& rarity, int count,
                                             bool allowDuplicates, std::vector<int>* existingUsedCards,
                                             ChestOrigin origin, bool unownedOnly) {
  if (!pool) {
    if (pools.empty()) {
      LogError("Project has no card pools defined, yet code is trying to fetch cards from a pool. There is no box.");
      return {};
    }
    pool = &pools[0];
    LogWarning("Code is trying to fetch cards from an unspecified pool. Using {}.", pool->name);
  }
  std::vector<int> ownList;
  std::vector<int>& used = existingUsedCards ? *existingUsedCards : ownList;
  const bool wantsUnowned =
      unownedOnly || (origin != ChestOrigin::Unassigned && ChurnManager::GrantUnownedCard(origin, rarity));
  const CardPool* source = wantsUnowned ? pool->GetUniquesOnlyPool() : pool;
  const CardPool::RarityPool* available = source ? Lookup(source->rarityCards, LowerCase(rarity)) : nullptr;
  if (!available || available->weight <= 0) {
    if (wantsUnowned) return GetCardsFromPoolByRarity(pool, rarity, count, allowDuplicates, &used);
    LogWarning("Pool empty, returning empty list. Pool: {}, allowDuplicates: {}, unownedOnly: {}", pool->name,
               allowDuplicates, unownedOnly);
    return {};
  }

  CardList cards = DrawByWeight(*available, count, allowDuplicates, used);
  const int missing = count - int(cards.size());
  if (wantsUnowned && missing > 0)
    std::ranges::copy(GetCardsFromPoolByRarity(pool, rarity, missing, false, &used), std::back_inserter(cards));
  return cards;
}
