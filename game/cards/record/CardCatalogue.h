#pragma once
#include "game/cards/record/PlayerInfoStatic.h"

// The records of all cards and of the player's progress with them, as they are stored.

// A section of the collection, and a group of cards in every line-up.
struct InventoryInfo {
  std::string title, subtitle;
  std::string type;     // of its cards
  int rosterCount = 0;  // how many of them a line-up holds
};
FIELDS(InventoryInfo, title, subtitle, type, rosterCount)

struct InventoryCatalog {
  std::vector<InventoryInfo> inventory;
  bool UseNativeScrollRect = false;
};
FIELDS(InventoryCatalog, inventory, UseNativeScrollRect)

// What the upgrades of a rarity cost and the experience they give, from each level to the next.
struct InventoryItemUpgrade {
  std::string type, rarity;
  std::vector<int> currency;    // coins
  std::vector<int> required;    // copies; as many entries as there are levels, so the last one is never paid
  std::vector<int> experience;  // of the player
};
FIELDS(InventoryItemUpgrade, type, rarity, currency, required, experience)

struct InventoryItemUpgradeCatalog {
  std::vector<InventoryItemUpgrade> upgrade;
};
FIELDS(InventoryItemUpgradeCatalog, upgrade)

class UpgradeInfoData {
 public:
  std::map<std::string, InventoryItemUpgrade> data;  // by rarity
  int maxLevel = 0;                                  // of the card with most levels

  bool ContainsKey(const std::string& rarity) const { return data.count(rarity) > 0; }
  const InventoryItemUpgrade& operator[](const std::string& rarity) const { return data.at(rarity); }  // must exist
  void Add(const std::string& rarity, const InventoryItemUpgrade& row);                                // must be new
};

struct PlayerInfoStaticCatalog {
  std::vector<PlayerInfoStatic> playerStatic;
};
FIELDS(PlayerInfoStaticCatalog, playerStatic)

// The highest values among the cards of a kind: bars are drawn against them.
struct PlayerTypeInfo {
  std::string type;
  int overallMax = 0, stat1Max = 0, stat2Max = 0, stat3Max = 0, stat4Max = 0, stat5Max = 0;
  float stat6Max = 0;
  bool stat7Max = false;
  int stat8Max = 0;
  float stat9Max = 0, stat10Max = 0, stat11Max = 0, stat12Max = 0, stat13Max = 0;

  void Include(const PlayerInfoStatic& card);
};

// The player's progress with a card.
struct PlayerInfoDynamic {
  static constexpr int lineUps = 4;
  static constexpr int mostCopies = 1'000'000'000;  // more are lost

  int id = 0;
  bool isLocked = false;
  bool isSelected = false;  // from older versions with a single line-up, like `rosterSlot`
  int level = 0;
  int cardCount = 0;  // spare copies: the one that unlocked it does not count
  bool isNew = false;
  int rosterSlot = 0;
  // Its place within its kind, in each line-up; −1 for none
  std::vector<int> rosterSlots = std::vector<int>(lineUps, -1);

  bool isInLoadouts() const;  // in any of them
  std::string ToString() const;
};
FIELDS(PlayerInfoDynamic, id, isLocked, isSelected, level, cardCount, isNew, rosterSlot, rosterSlots)

struct PlayerInfoDynamicCatalog {
  std::vector<PlayerInfoDynamic> playerDynamic;
};
FIELDS(PlayerInfoDynamicCatalog, playerDynamic)
