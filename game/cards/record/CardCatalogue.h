#pragma once
#include "game/cards/record/PlayerInfoStatic.h"

// Data types of the card catalogue and of the player's progress with each card, as they are stored.

// A card type: a section of the collection, and a group of slots in every line-up.
struct InventoryInfo {
  std::string title, subtitle;
  std::string type;     // the type of its cards
  int rosterCount = 0;  // slots for this type in a line-up
};
FIELDS(InventoryInfo, title, subtitle, type, rosterCount)

struct InventoryCatalog {
  std::vector<InventoryInfo> inventory;
  bool UseNativeScrollRect = false;  // nothing reads it so far
};
FIELDS(InventoryCatalog, inventory, UseNativeScrollRect)

// What upgrades cost and the experience they give, for all cards of a rarity. Each list has one entry per level.
struct InventoryItemUpgrade {
  std::string type, rarity;
  std::vector<int> currency;    // coins
  std::vector<int> required;    // copies; the last entry is never paid, because the card can't go any higher
  std::vector<int> experience;  // points for the player
};
FIELDS(InventoryItemUpgrade, type, rarity, currency, required, experience)

struct InventoryItemUpgradeCatalog {
  std::vector<InventoryItemUpgrade> upgrade;
};
FIELDS(InventoryItemUpgradeCatalog, upgrade)

class UpgradeInfoData {
 public:
  std::map<std::string, InventoryItemUpgrade> data;  // by rarity
  int maxLevel = 0;                                  // the most levels that any card has

  bool ContainsKey(const std::string& rarity) const { return data.count(rarity) > 0; }
  // Throws if there is none.
  const InventoryItemUpgrade& operator[](const std::string& rarity) const { return data.at(rarity); }
  void Add(const std::string& rarity, const InventoryItemUpgrade& row);  // throws if there is one already
};

struct PlayerInfoStaticCatalog {
  std::vector<PlayerInfoStatic> playerStatic;
};
FIELDS(PlayerInfoStaticCatalog, playerStatic)

// The highest stats among all cards of a type. Stat bars are drawn relative to them.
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
  static constexpr int maxCopies = 1'000'000'000;  // any more are lost

  int id = 0;
  bool isLocked = false;
  // When loaded, the card goes into slot `rosterSlot` of every line-up. Set for starters, and by older versions.
  bool isSelected = false;
  int level = 0;
  int cardCount = 0;  // spare copies, not counting the one that unlocked the card
  bool isNew = false;
  int rosterSlot = 0;  // its slot in older versions, which had a single line-up
  // Its slot among the cards of its type, in each line-up; −1: not in that line-up
  std::vector<int> rosterSlots = std::vector<int>(lineUps, -1);

  bool isInLoadouts() const;  // in any line-up
  std::string ToString() const;
};
FIELDS(PlayerInfoDynamic, id, isLocked, isSelected, level, cardCount, isNew, rosterSlot, rosterSlots)

struct PlayerInfoDynamicCatalog {
  std::vector<PlayerInfoDynamic> playerDynamic;
};
FIELDS(PlayerInfoDynamicCatalog, playerDynamic)
