#pragma once
#include "game/core/Singleton.h"

namespace engine {
class Image;
}
struct ChestInfo;
enum class ChestType : int;
enum class ChestOrigin : int;

// Play together fills the Crowd Chest, the content's "goal chest".
struct GoalChestInfo {
  std::string chestName;  // its tag, but for the spaces
  int chestTarget = 0;    // points for one chest; ask EffectiveTarget
  int chestCooldown = 0;  // hours between two openings
  std::string ChestName() const;
  int EffectiveTarget() const;
  int EffectiveCooldown() const;
};
FIELDS(GoalChestInfo, chestName, chestTarget, chestCooldown)

// What the daily deals pay out, and what they ask for a card that the player has not got yet.
struct DailyDealInfo {
  int commonPayout = 0, rarePayout = 0, epicPayout = 0, epicMaxPayout = 0, legendaryPayout = 0;
  int newCardCommonPrice = 0, newCardRarePrice = 0, newCardEpicPrice = 0, newCardLegendaryPrice = 0;
};
FIELDS(DailyDealInfo, commonPayout, rarePayout, epicPayout, epicMaxPayout, legendaryPayout, newCardCommonPrice,
       newCardRarePrice, newCardEpicPrice, newCardLegendaryPrice)

// The catalogue of chests: what each kind holds in each arena, and the way in which all of them are opened.
class Chests : public Singleton<Chests> {
 public:
  using ChestType = ::ChestType;
  using ChestOrigin = ::ChestOrigin;
  static constexpr int MAX_CHESTS_AT_ONCE = 10;

  static inline bool chestsFullReminderShown = false;  // until a place is free again

  Chests();
  ~Chests() override;

  void LoadChestsData();  // once the bundles are ready; the main scene waits for it

  // A definition is shared and stays where it is: what is changed in it holds for the next opening. A kind without one
  // for this arena gives its last one; none for a kind that is not in the catalogue.
  ChestInfo* GetChestInfo(ChestType chestType, int arenaID) const;
  ChestInfo* GetChestInfo(ChestType chestType) const;
  const GoalChestInfo& GetGoalChestInfo() const { return goalChestInfo; }
  const DailyDealInfo& GetDailyDealInfo() const { return dailyDealInfo; }

  static ChestType ParseChestType(const std::string& name);  // throws for a name that is no kind
  static std::string GetChestNameFromType(ChestType type);
  static std::string ChestName(const ChestInfo& chestInfo);
  static std::string GetChestSprite(ChestType chestType, bool open = false);  // path of the picture; empty: none
  static Image* SetChestSprite(ChestType chestType, Image* image);

  // Gives the player what comes out, and shows it. `giveRuby`: with the gems of the definition.
  void OpenChest(ChestInfo& chestInfo, int arenaId, bool giveRuby, ChestOrigin origin,
                 const std::string& chestOriginSuffix = {}, int numTimes = 1);
  void ResetBonusCosmetics(ChestInfo& chestInfo);

  // What opening goal chests costs, and how many the points pay for.
  static void RemoveChestCost(ChestOrigin chestOrigin, int amountOfChests);
  static int GetMaxChests(ChestOrigin chestOrigin);

  MEMBERS(Chests, Component)

 private:
  struct Catalogue;
  std::unique_ptr<Catalogue> catalogue;
  GoalChestInfo goalChestInfo;
  DailyDealInfo dailyDealInfo;
};
