#pragma once
#include <cmath>
#include <string>
#include <vector>

#include "engine/base/Members.h"
#include "engine/base/OrderedMap.h"

struct PlayerInfoStatic;
using CardList = std::vector<const PlayerInfoStatic*>;
using CardQuantities = engine::OrderedMap<const PlayerInfoStatic*, int>;  // how many copies of each

// The rarities of cards, the most common first. Quests know them by their place here. For a further one, look for
// "Legendary" in game/cards: some of the lists there compile without it, and would take its cards for common ones.
inline constexpr const char* cardRarities[] = {"Common", "Rare", "Epic", "Legendary"};
int RarityRank(const std::string& rarity);          // its place among them; −1: there is no such rarity
std::string RarityIcon(const std::string& rarity);  // within texts

// A card as the catalogue describes it, the same for everybody. There is one object for each card, which never moves,
// so `const PlayerInfoStatic*` can be kept. Its functions also tell the player's progress with the card, which the
// collection (Inventory) holds.
struct PlayerInfoStatic {
  int id = 0;  // its place in the catalogue; players' records hold it, so a new card comes last
  std::string name;
  std::string type;                       // "Striker" …: its kind, a group of every line-up
  std::string baseColor, highlightColor;  // "#RRGGBB"
  int arena = 0;                          // the first one where it can be found
  std::string rarity;                     // one of cardRarities
  bool starter = false;                   // everybody has it

  // All by level. `overall` is its pull, for as many levels as inventoryUpgrade.json gives its rarity. No card has any
  // of the others so far: StatsWindow could show the stats, and nothing uses those with Mod.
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
  bool allowCompare = false;                                           // with the one in the line-up
  bool nonDiscoverable = false, vipNonDiscoverable = false;            // never found, without or with the season's pass
  bool shopRareDiscovery = false;                                      // rarer in chests
  int discoverableSeason = 0, vipDiscoverableSeason = 0;               // found from that season on
  // By level, for a rarity without a row in the table of upgrades.
  std::vector<int> upgradeCardCosts, upgradeCurrencyCosts, experienceGained;

  // In the player's language
  std::string Name() const;
  std::string Description3() const;
  std::string Rarity() const;
  std::string RarityIconString() const;  // an icon within texts

  std::string Picture() const;  // the path of its truck
  std::string Icon() const;     // of its roof piece alone

  // Where it can be found
  bool NonDiscoverable() const;
  bool VipNonDiscoverable() const;
  bool IsNonDiscoverable(bool discoverVipCards) const;  // by this player
  bool VIPExclusive() const;                            // only with the season's pass
  int Arena() const;                                    // 0 for VIPExclusive cards: found everywhere

  // The player's progress with it. Changes are stored.
  bool IsLocked() const;  // he does not own it
  void SetIsLocked(bool value) const;
  bool IsNew() const;               // not yet looked at
  bool CameWith(int copies) const;  // just now: the first of them is the card itself
  void SetIsNew(bool value) const;
  bool IsSelected() const;  // in the present line-up
  bool IsEventSelected() const;
  bool IsEventLocked() const;
  std::vector<int> RosterSlots() const;             // its place in each line-up, −1 for none
  void SetRosterSlots(int roster, int slot) const;  // its place in one of them
  void SetRosterSlot(int value) const;              // from older versions with a single line-up
  int CardCount() const;                            // spare copies
  void SetCardCount(int value) const;

  // Levels count from 0; what the player reads is DisplayLevel, on one scale for all rarities.
  int Level() const;
  void SetLevel(int value) const;  // only upwards
  int GetMaxLevel() const;         // how many levels there are, so the highest one is one less
  bool IsMaxLevel() const;
  bool IsNeverUpgradable() const;  // by `upgradeCardCosts` alone, which players.json gives every card
  int DisplayLevel() const;
  int EventDisplayLevel() const;
  int LevelToDisplay(int level) const;  // also for a card of another player
  // It grows with the level, at first by much.
  static float TruckSize(int displayLevel) { return 1 + 0.09f * std::sqrt(float(std::max(displayLevel, 1) - 1)); }
  int CurrentOverall() const;
  int OverallAt(int level) const;  // of the nearest level that there is: another player's program may send any

  // The next upgrade: its price in copies and in coins, and the experience it gives. 0 when there is none.
  int GetUpgradeCardCost() const;
  int GetUpgradeCurrencyCost(int level) const;
  int GetUpgradeCurrencyCost() const { return GetUpgradeCurrencyCost(Level()); }
  int GetExperienceGains(int level) const;
  int GetExperienceGains() const { return GetExperienceGains(Level()); }
  bool IsUpgradeable() const;  // there are enough copies
  void CheckIfIsUpgradeable() const;
  int GetPendingUpgrades(int& cumulativeCost, int& cumulativeXP) const;  // how many its copies pay for
};
FIELDS(PlayerInfoStatic, id, name, type, baseColor, highlightColor, arena, rarity, starter, overall, stat1, stat2,
       stat3, stat4, stat5, stat6, stat7, stat8, stat9, stat10, stat11, stat12, stat13, overallMod1, stat1Mod1,
       stat2Mod1, stat3Mod1, stat4Mod1, stat5Mod1, stat6Mod1, stat8Mod1, stat9Mod1, stat10Mod1, stat11Mod1, stat12Mod1,
       stat13Mod1, overallMod2, stat1Mod2, stat2Mod2, stat3Mod2, stat4Mod2, stat5Mod2, stat6Mod2, stat8Mod2, stat9Mod2,
       stat10Mod2, stat11Mod2, stat12Mod2, stat13Mod2, category1, category2, category3, category4, description1,
       description2, description3, description4, allowCompare, nonDiscoverable, vipNonDiscoverable, shopRareDiscovery,
       discoverableSeason, vipDiscoverableSeason, upgradeCardCosts, upgradeCurrencyCosts, experienceGained)
