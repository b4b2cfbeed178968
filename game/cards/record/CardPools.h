#pragma once
#include <set>

#include "engine/base/OrderedMap.h"
#include "game/Game.h"

struct PlayerInfoStatic;
enum class ChestOrigin : int;

// A card in a pool, and how likely it is among those of its rarity.
struct CardPoolItem {
  int infoStaticId = 0;
  std::string type, rarity;
  float weight = 0;

  const PlayerInfoStatic* GetInfoStatic() const;  // none while there is no Inventory
};
FIELDS(CardPoolItem, infoStaticId, type, rarity, weight)

// Cards to be drawn at random. The pool lists some with their weights, and adds all others that the player may find.
class CardPool {
 public:
  std::string name;
  bool ignoreArena = false;          // also cards of later arenas
  bool enforceExplicitCards = true;  // of the pool `allCards`: if it lists no card of a rarity, that is reported
  float defaultWeight = 1;
  std::vector<CardPoolItem> cards;

  // What can be drawn now, by rarity in lower case.
  struct Drawn {
    std::vector<CardPoolItem> items;
    float weight = 0;  // of all together
  };
  OrderedMap<std::string, Drawn> rarityCards;

  void Parse(bool uniquesOnly);  // for the player's present arena, pass and cards
  const CardPool* GetUniquesOnlyPool() const { return uniquesOnlyPool.get(); }  // cards that he does not own

 private:
  bool CanUse(const PlayerInfoStatic& card, const std::set<int>& used, bool uniquesOnly) const;
  std::shared_ptr<const CardPool> uniquesOnlyPool;
};
FIELDS(CardPool, name, ignoreArena, enforceExplicitCards, defaultWeight, cards)

// All pools of the content. Chests, rewards, deals and the exchange draw from them.
class CardPools {
 public:
  static constexpr const char* allCards = "BasicCardPool";  // its name in cardPools.json, which cards.py writes

  static void Init();  // each time the cards have loaded
  static void ProcessArenaUpdate(int newArena);
  static void ProcessVIPUpdate(bool vipStatus);
  static void ProcessNewCardUpdate(int newCount);
  static void ParsePools();

  static CardPool* GetPool(const std::string& poolName);  // none when there is no such pool
  // `existingUsedCards` are not drawn again unless duplicates are allowed, and the new ones are added to them. Without
  // a pool the first one is used. Fewer than `count` come when there are no more.
  static std::vector<const PlayerInfoStatic*> GetCardsFromPoolByRarity(const CardPool* pool, const std::string& rarity,
                                                                       int count, bool allowDuplicates,
                                                                       std::vector<int>* existingUsedCards,
                                                                       ChestOrigin origin, bool unownedOnly);
  static inline std::vector<CardPool> pools;
};

struct WeightedTableUtils {
  // The weights of the second list with their sum kept; the lightest get the share that the lightest of the first has.
  static std::vector<float> RebalanceWeightList(const std::vector<float>& balancedList,
                                                std::vector<float> unbalancedList);
};
