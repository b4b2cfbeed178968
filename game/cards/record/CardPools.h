#pragma once
#include <set>

#include "engine/base/OrderedMap.h"
#include "game/Game.h"

struct PlayerInfoStatic;
enum class ChestOrigin : int;

// A card in a pool, with its weight among the cards of its rarity.
struct CardPoolItem {
  int infoStaticId = 0;
  std::string type, rarity;
  float weight = 0;

  const PlayerInfoStatic* GetInfoStatic() const;  // null while there is no Inventory
};
FIELDS(CardPoolItem, infoStaticId, type, rarity, weight)

// Cards to draw from at random. Content lists some of them with weights. All others that the player can find are added
// with the default weight.
class CardPool {
 public:
  std::string name;
  bool ignoreArena = false;  // include cards of arenas that the player has not reached
  // Only for the pool `allCards`: log an error if a rarity has cards to draw, but `cards` lists none of them.
  bool enforceExplicitCards = true;
  float defaultWeight = 1;
  std::vector<CardPoolItem> cards;

  // The cards of one rarity that can be drawn now.
  struct RarityPool {
    std::vector<CardPoolItem> items;
    float weight = 0;  // the sum of the items' weights
  };
  OrderedMap<std::string, RarityPool> rarityCards;  // by rarity, in lower case

  // Updates rarityCards for the player's current arena, pass and cards. `uniquesOnly` leaves out cards that they own.
  void Parse(bool uniquesOnly);
  const CardPool* GetUniquesOnlyPool() const { return uniquesOnlyPool.get(); }  // without cards that the player owns

 private:
  bool CanUse(const PlayerInfoStatic& card, const std::set<int>& used, bool uniquesOnly) const;
  std::shared_ptr<const CardPool> uniquesOnlyPool;
};
FIELDS(CardPool, name, ignoreArena, enforceExplicitCards, defaultWeight, cards)

// All card pools of the content. Chests, rewards, deals and the card exchange draw from them.
class CardPools {
 public:
  static constexpr const char* allCards = "BasicCardPool";  // the pool's name in cardPools.json, which cards.py writes

  static void Init();  // call it each time the cards have loaded
  static void ProcessArenaUpdate(int newArena);
  static void ProcessVIPUpdate(bool vipStatus);
  static void ProcessNewCardUpdate(int newCount);
  static void ParsePools();  // updates all pools, as each of the three above does

  static CardPool* GetPool(const std::string& poolName);  // null if there is no such pool
  // Draws `count` cards, or fewer if there are no more, and adds their ids to `existingUsedCards`. Unless duplicates
  // are allowed, cards in that list aren't drawn. If `pool` is null, the first pool is used. With `unownedOnly`, or if
  // ChurnManager wants it for this origin, cards that the player owns are only drawn when there are no others.
  static std::vector<const PlayerInfoStatic*> GetCardsFromPoolByRarity(const CardPool* pool, const std::string& rarity,
                                                                       int count, bool allowDuplicates,
                                                                       std::vector<int>* existingUsedCards = nullptr,
                                                                       ChestOrigin origin = {},
                                                                       bool unownedOnly = false);
  static inline std::vector<CardPool> pools;
};

struct WeightedTableUtils {
  // Keeps rare cards rare while some of the others can't be drawn. In the second list, the lowest weights get the same
  // fraction of the sum as the lowest weight has in the first. The sum stays the same.
  static std::vector<float> RebalanceWeightList(const std::vector<float>& balancedList,
                                                std::vector<float> unbalancedList);
};
