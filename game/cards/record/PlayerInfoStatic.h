#pragma once
#include <cmath>
#include <string>
#include <vector>

#include "engine/base/Members.h"
#include "engine/base/OrderedMap.h"

struct PlayerInfoStatic;
using CardList = std::vector<const PlayerInfoStatic*>;
using CardQuantities = engine::OrderedMap<const PlayerInfoStatic*, int>;  // how many copies of each

// Card rarities, the most common first. Quests store their index. When you add one, search game/cards for "Legendary":
// some of the lists there compile without it, and would treat its cards as common.
inline constexpr const char* cardRarities[] = {"Common", "Rare", "Epic", "Legendary"};
int RarityRank(const std::string& rarity);          // index in cardRarities; −1 if there is no such rarity
std::string RarityIcon(const std::string& rarity);  // a sprite tag for texts

// A card as the catalogue defines it, the same for all players. It stands for a truck. There is one object for each
// card, which never moves, so it is safe to keep a `const PlayerInfoStatic*`. Functions about the player's progress
// with the card read it from Inventory.
struct PlayerInfoStatic {
  int id = 0;  // index in the catalogue; save files contain it, so a new card comes last
  std::string name;
  std::string type;                       // "Striker" …: decides which slots of a line-up it fits into
  std::string baseColor, highlightColor;  // "#RRGGBB"
  int arena = 0;                          // the first arena where it can be found
  std::string rarity;                     // one of cardRarities
  bool starter = false;                   // every player owns it

  // Stats by level. `overall` is the card's pull, its strength in a match, with one entry for each level that
  // inventoryUpgrade.json gives its rarity. Cards have no other stats so far: StatsWindow could show those up to
  // `stat13`, and nothing uses those with Mod in their names.
  std::vector<int> overall, stat1, stat2, stat3, stat4, stat5;
  std::vector<float> stat6;
  std::vector<bool> stat7;
  std::vector<int> stat8;
  std::vector<float> stat9, stat10, stat11, stat12, stat13;
  std::vector<int> overallMod1, stat1Mod1, stat2Mod1, stat3Mod1, stat4Mod1, stat5Mod1;
  std::vector<float> stat6Mod1;
  std::vector<int> stat8Mod1;
  std::vector<float> stat9Mod1, stat10Mod1, stat11Mod1, stat12Mod1, stat13Mod1;
  std::vector<int> overallMod2, stat1Mod2, stat2Mod2, stat3Mod2, stat4Mod2, stat5Mod2;
  std::vector<float> stat6Mod2;
  std::vector<int> stat8Mod2;
  std::vector<float> stat9Mod2, stat10Mod2, stat11Mod2, stat12Mod2, stat13Mod2;

  int category1 = 0, category2 = 0, category3 = 0, category4 = 0;
  std::string description1, description2, description3, description4;  // only the third is shown
  bool allowCompare = false;        // whether StatsWindow compares it with the card in the line-up
  bool nonDiscoverable = false;     // can't be found without the season pass
  bool vipNonDiscoverable = false;  // can't be found with the season pass
  bool shopRareDiscovery = false;   // found less often in chests
  int discoverableSeason = 0;       // can be found from this season on
  int vipDiscoverableSeason = 0;    // the same for players with the season pass
  // By level, for a rarity that is missing in inventoryUpgrade.json.
  std::vector<int> upgradeCardCosts, upgradeCurrencyCosts, experienceGained;

  // In the player's language
  std::string Name() const;
  std::string Description3() const;
  std::string Rarity() const;
  std::string RarityIconString() const;  // a sprite tag for texts

  std::string Picture() const;  // path of the truck's picture
  std::string Icon() const;     // path of the picture of its roof piece alone

  // Where the card can be found
  bool NonDiscoverable() const;
  bool VipNonDiscoverable() const;
  bool IsNonDiscoverable(bool discoverVipCards) const;  // `discoverVipCards`: as if the player had the season pass
  bool VIPExclusive() const;                            // can only be found with the season pass
  int Arena() const;                                    // 0 for VIPExclusive cards, which can be found in every arena

  // The player's progress with the card. Setters save it.
  bool IsLocked() const;  // the player doesn't own it
  void SetIsLocked(bool value) const;
  bool IsNew() const;                      // the player hasn't looked at it yet
  bool WasJustUnlocked(int copies) const;  // whether getting this many copies has just unlocked it
  void SetIsNew(bool value) const;
  bool IsSelected() const;                          // in the selected line-up
  bool IsEventSelected() const;                     // in the line-up of the event whose window is open
  bool IsEventLocked() const;                       // chosen by the event, so the player can't replace it
  std::vector<int> RosterSlots() const;             // its slot in each line-up; −1: none
  void SetRosterSlots(int roster, int slot) const;  // its slot in one line-up
  void SetRosterSlot(int value) const;              // its slot in older versions, which had a single line-up
  int CardCount() const;                            // spare copies
  void SetCardCount(int value) const;

  // Levels count from 0. Players see the DisplayLevel, which has one scale for all rarities.
  int Level() const;
  void SetLevel(int value) const;  // never goes down
  int GetMaxLevel() const;         // number of levels, so the highest one is one less
  bool IsMaxLevel() const;
  bool IsNeverUpgradable() const;  // only checks `upgradeCardCosts`, which players.json gives every card
  int DisplayLevel() const;
  int EventDisplayLevel() const;        // in the event whose window is open
  int LevelToDisplay(int level) const;  // also for another player's card
  // Scale of the truck. It grows with the level, quickly at first.
  static float TruckSize(int displayLevel) { return 1 + 0.09f * std::sqrt(float(std::max(displayLevel, 1) - 1)); }
  // On a card there is less room to grow.
  static float TruckSizeOnCard(int displayLevel) { return 1 + 0.4f * (TruckSize(displayLevel) - 1); }
  int CurrentOverall() const;
  // Clamped to the levels that exist, because another player's game may send any number.
  int OverallAt(int level) const;

  // The next upgrade: its price in copies and in coins, and the experience it gives. 0 if there is none.
  int GetUpgradeCardCost() const;
  int GetUpgradeCurrencyCost(int level) const;
  int GetUpgradeCurrencyCost() const { return GetUpgradeCurrencyCost(Level()); }
  int GetExperienceGains(int level) const;
  int GetExperienceGains() const { return GetExperienceGains(Level()); }
  bool IsUpgradeable() const;         // the player has enough copies; coins are not checked
  void CheckIfIsUpgradeable() const;  // updates Inventory's list of upgradeable cards
  // The number of upgrades that the copies are enough for.
  int GetPendingUpgrades(int& cumulativeCost, int& cumulativeXP) const;
};
FIELDS(PlayerInfoStatic, id, name, type, baseColor, highlightColor, arena, rarity, starter, overall, stat1, stat2,
       stat3, stat4, stat5, stat6, stat7, stat8, stat9, stat10, stat11, stat12, stat13, overallMod1, stat1Mod1,
       stat2Mod1, stat3Mod1, stat4Mod1, stat5Mod1, stat6Mod1, stat8Mod1, stat9Mod1, stat10Mod1, stat11Mod1, stat12Mod1,
       stat13Mod1, overallMod2, stat1Mod2, stat2Mod2, stat3Mod2, stat4Mod2, stat5Mod2, stat6Mod2, stat8Mod2, stat9Mod2,
       stat10Mod2, stat11Mod2, stat12Mod2, stat13Mod2, category1, category2, category3, category4, description1,
       description2, description3, description4, allowCompare, nonDiscoverable, vipNonDiscoverable, shopRareDiscovery,
       discoverableSeason, vipDiscoverableSeason, upgradeCardCosts, upgradeCurrencyCosts, experienceGained)
