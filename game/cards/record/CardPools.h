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
  // For the pool `allCards`: log an error if the only cards of a rarity that can be drawn are missing in its list.
  bool enforceExplicitCards = true;
  float defaultWeight = 1;
  std::vector<CardPoolItem> cards;

  // The cards that can be drawn now, by rarity in lower case.
  struct RarityPool {
    std::vector<CardPoolItem> items;
    float weight = 0;  // sum of all items
  };
  OrderedMap<std::string, RarityPool> rarityCards;

  void Parse(bool uniquesOnly);  // updates rarityCards for the player's current arena, pass and cards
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
  static void ParsePools();

  static CardPool* GetPool(const std::string& poolName);  // null if there is no such pool
  // Draws cards and adds them to `existingUsedCards`, which are not drawn again unless duplicates are allowed. If
  // `pool` is null, the first pool is used. Returns fewer than `count` cards if there are no more. For some origins,
  // ChurnManager may ask for cards that the player doesn't own, as `unownedOnly` does; owned ones then fill the rest.
  static std::vector<const PlayerInfoStatic*> GetCardsFromPoolByRarity(const CardPool* pool, const std::string& rarity,
                                                                       int count, bool allowDuplicates,
                                                                       std::vector<int>* existingUsedCards = nullptr,
                                                                       ChestOrigin origin = {},
                                                                       bool unownedOnly = false);
  static inline std::vector<CardPool> pools;
};

struct WeightedTableUtils {
  // Changes the second list, but not its sum: its lowest weights get the same fraction of the sum as the lowest ones in
  // the first list.
  static std::vector<float> RebalanceWeightList(const std::vector<float>& balancedList,
                                                std::vector<float> unbalancedList);
};
