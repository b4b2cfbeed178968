#include "engine/base/Format.h"
#include "game/cards/record/CardPools.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/matches/ThisMatch.h"
#include "game/cards/record/player/ChurnManager.h"

const PlayerInfoStatic* Inventory::GetPlayerInfoStatic(int id) const {
  return LookupOr(playerInfoStaticDictionary, id, nullptr);
}

bool Inventory::IsPlayerUnlocked(int id) const {
  const PlayerInfoStatic* card = GetPlayerInfoStatic(id);
  return card && !card->IsLocked();
}

int Inventory::GetPlayerCopies(int id) const { return IsPlayerUnlocked(id) ? GetPlayerInfoStatic(id)->CardCount() : 0; }

int Inventory::GetPlayerLevel(int id) const {
  const PlayerInfoStatic* card = GetPlayerInfoStatic(id);
  return card ? card->Level() : 0;
}

bool Inventory::IsPlayerUpgradeable(int id) const {
  const PlayerInfoStatic* card = GetPlayerInfoStatic(id);
  return card && card->IsUpgradeable();
}

bool Inventory::IsPlayerInActiveRoster(int id, int slot) {
  for (const auto& [type, slots] : roster())
    for (size_t i = 0; i < slots.size(); ++i)
      if (slots[i] && slots[i]->id == id && (slot < 0 || size_t(slot) == i)) return true;
  return false;
}

const PlayerInfoStatic* Inventory::BestCardForLineUp() {
  const PlayerInfoStatic* best = nullptr;
  int bestGain = 0;
  for (const PlayerInfoStatic* card : playerInfoStatic) {
    const CardList* slots = Lookup(roster(), card->type);
    if (card->IsLocked() || card->IsSelected() || !slots) continue;
    for (const PlayerInfoStatic* occupant : *slots) {
      const int gain = occupant ? card->CurrentOverall() - occupant->CurrentOverall() : 0;
      if (gain <= bestGain) continue;
      bestGain = gain;
      best = card;
    }
  }
  return best;
}

CardList Inventory::GetValidPlayersForEvent(const CardList& cards, bool useDefaultInventory,
                                            const std::vector<int>& validPlayers) const {
  CardList valid;
  for (const PlayerInfoStatic* card : cards) {
    const bool listed = Contains(validPlayers, card->id);
    if (listed || (useDefaultInventory && !card->IsLocked())) valid.push_back(card);
  }
  return valid;
}

CardList Inventory::GetValidPlayersForInventory(const CardList& cards) const {
  CardList valid;
  std::set<int> ids;
  for (const PlayerInfoStatic* card : cards) {
    // Skip cards that the player doesn't own and couldn't find, even with the season pass.
    if (card->IsNonDiscoverable(false) && card->IsLocked() && card->VipNonDiscoverable()) continue;
    if (!ids.insert(card->id).second)
      LogError("Inventory has a duplicate card {}. This causes loads of bugs", card->name);
    valid.push_back(card);
  }
  return valid;
}

const PlayerInfoStatic* Inventory::GetNonSelectedPlayer() const {
  for (const PlayerInfoStatic* card : playerInfoStatic)
    if (!card->IsSelected()) return card;
  return playerInfoStatic.empty() ? nullptr : playerInfoStatic.front();
}

std::string Inventory::GetBestRoster() const {
  std::string report = "bestroster";
  CardList chosen;
  for (const auto& [occupant, state] : ThisMatch().GetMatchupRoster(/*isPlayer*/ true)) {
    const PlayerInfoStatic* best = nullptr;
    for (const PlayerInfoStatic* card : playerInfoStatic) {
      if (!occupant || card->type != occupant->type || card->IsLocked() || Contains(chosen, card)) continue;
      if (!best || card->CurrentOverall() > best->CurrentOverall()) best = card;
    }
    report += best ? fmt::format("_{}_{}", best->id, best->CurrentOverall()) : "_-1_-1";
    if (best) chosen.push_back(best);
  }
  return report;
}

CardList Inventory::GetPoolOfAvailableCards(const std::string& cardClass, int arenaId, ChestOrigin origin,
                                            const CardList* exclusions, const CardList* inclusions,
                                            bool unownedCardsOnly, bool skipUnownedCheck) {
  const bool wantsUnowned =
      (ChurnManager::GrantUnownedCard(origin, cardClass) || unownedCardsOnly) && !skipUnownedCheck;
  CardList pool;
  for (const PlayerInfoStatic* card : playerInfoStatic) {
    if (card->rarity != cardClass || card->GetMaxLevel() < 1 || !roster().count(card->type)) continue;
    if (card->IsNonDiscoverable(false) || (exclusions && Contains(*exclusions, card))) continue;
    if (wantsUnowned && !card->IsLocked()) continue;
    const bool isIncluded = inclusions ? Contains(*inclusions, card) : card->Arena() <= arenaId;
    if (isIncluded) pool.push_back(card);
  }
  if (wantsUnowned && pool.empty())  // then cards that the player owns will do
    return GetPoolOfAvailableCards(cardClass, arenaId, origin, exclusions, inclusions, false, true);
  return pool;
}

CardList Inventory::GetPoolOfCards(int arenaId) {
  CardList pool;
  for (const PlayerInfoStatic* card : playerInfoStatic)
    if (!card->starter && card->Arena() == arenaId && roster().count(card->type)) pool.push_back(card);
  return pool;
}

CardList Inventory::GetAllPoolOfCards(int arenaId, bool nonDiscoverble) {
  CardList pool;
  for (const PlayerInfoStatic* card : playerInfoStatic)
    if (card->Arena() <= arenaId && roster().count(card->type) && card->IsNonDiscoverable(false) == nonDiscoverble)
      pool.push_back(card);
  return pool;
}

const PlayerInfoStatic* Inventory::GetRandomAvailableCard(const std::string& cardClass, int, ChestOrigin, int& cardId,
                                                          const std::string& cardPool) {
  const CardPool* pool = cardPool.empty() ? nullptr : CardPools::GetPool(cardPool);
  const CardList drawn = CardPools::GetCardsFromPoolByRarity(pool, cardClass, 1, true);
  cardId = drawn.empty() ? -1 : drawn.front()->id;
  if (!drawn.empty()) return drawn.front();
  LogWarning(
      "Pool roll returned an empty list meaning it couldn't find anything. Returning null for GetRandomAvailableCard.");
  return nullptr;
}

bool Inventory::ParseCardRewardID(const std::string& rewardId, int& cardId, const std::string& cardPool) {
  if (Contains(cardRarities, rewardId)) {
    GetRandomAvailableCard(rewardId, 0, ChestOrigin::Unassigned, cardId, cardPool);
    return false;
  }
  const std::optional<int64_t> id = ParseInteger(rewardId);
  cardId = int(id.value_or(0));
  return id.has_value();
}

CardList Inventory::GetPlayersUnlockedAtArena(int arena) const {
  CardList cards;
  for (const PlayerInfoStatic* card : playerInfoStatic)
    if (!card->IsNonDiscoverable(true) && card->Arena() == arena) cards.push_back(card);
  std::stable_sort(cards.begin(), cards.end(), [](const auto* a, const auto* b) {
    return RarityOrder(a->rarity, false) < RarityOrder(b->rarity, false);
  });
  return cards;
}

std::pair<int, int> Inventory::GetCollectionProgress() const {
  int owned = 0, collectable = 0;
  for (const PlayerInfoStatic* card : playerInfoStatic) {
    const bool isOwned = !card->IsLocked();
    owned += isOwned;
    collectable += isOwned || !card->IsNonDiscoverable(false);
  }
  return {owned, collectable};
}

std::string Inventory::UpdateEndStateCardString(std::string current, int count) {
  for (int i = count; i < numCardsInTracking; ++i) current += i == 0 ? "0_0" : "_0_0";
  return current;
}

std::string Inventory::GetEndStateCardString() { return UpdateEndStateCardString("", 0); }

std::string Inventory::GetEndStateCardString(const std::string& cardID, const std::string& cardCount) {
  return UpdateEndStateCardString(cardID + "_" + cardCount, 1);
}

std::string Inventory::GetEndStateCardString(int cardID, int cardCount) {
  return GetEndStateCardString(std::to_string(cardID), std::to_string(cardCount));
}

std::string Inventory::GetEndStateCardString(const std::string& cardID, int cardCount) {
  return GetEndStateCardString(cardID, std::to_string(cardCount));
}

std::string Inventory::GetEndStateCardString(int cardID, const std::string& cardCount) {
  return GetEndStateCardString(std::to_string(cardID), cardCount);
}

std::string Inventory::GetEndStateCardString(const std::deque<CardItem>& cardQueue) {
  std::string text;
  for (const CardItem& item : cardQueue)
    text += fmt::format("{}{}_{}", text.empty() ? "" : "_", item.cardinfo->id, item.cardCount);
  return UpdateEndStateCardString(text, int(cardQueue.size()));
}
