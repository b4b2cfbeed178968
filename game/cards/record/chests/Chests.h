#pragma once
#include "engine/base/Task.h"
#include "game/shared/core/Singleton.h"

namespace engine {
class Image;
}
struct ChestInfo;
enum class CardType : int;
enum class ChestType : int;
enum class ChestOrigin : int;

// The crowd chest, which fills up with points from co-op matches. Content calls it the "goal chest".
struct GoalChestInfo {
  std::string chestName;
  int chestTarget = 0;    // points for one chest; 0: the default
  int chestCooldown = 0;  // hours between two openings

  std::string ChestName() const;
  int Target() const;    // `chestTarget`, or the default if it is missing
  int Cooldown() const;  // the same for `chestCooldown`; hours
};
FIELDS(GoalChestInfo, chestName, chestTarget, chestCooldown)

// Fallback for the daily deals while their own data can't be read: prices, and numbers of copies.
struct DailyDealInfo {
  int commonPayout = 0, rarePayout = 0, epicPayout = 0, epicMaxPayout = 0, legendaryPayout = 0;
  int newCardCommonPrice = 0, newCardRarePrice = 0, newCardEpicPrice = 0, newCardLegendaryPrice = 0;
};
FIELDS(DailyDealInfo, commonPayout, rarePayout, epicPayout, epicMaxPayout, legendaryPayout, newCardCommonPrice,
       newCardRarePrice, newCardEpicPrice, newCardLegendaryPrice)

// Keeps the catalogue of chests: what each type contains in each arena, its name and its picture. All chests are opened
// by OpenChest(). The first call of Instance() starts to load the catalogue on another thread.
class Chests : public Singleton<Chests> {
 public:
  using ChestType = ::ChestType;
  using ChestOrigin = ::ChestOrigin;
  static constexpr int MAX_CHESTS_AT_ONCE = 10;
  static constexpr int GOAL_CHEST_TARGET = 24;    // points, unless chestsNew.json has a value
  static constexpr int defaultGoalCooldown = 24;  // hours, unless chestsNew.json has a value

  // Preferences of the goal chest. The first is 1 during the cooldown after an opening; the second is the time of that
  // opening, in ticks.
  static constexpr const char *goalCoolingKey = "goalChestOnCooldown", *goalOpenedKey = "LastGoalChestOpen";

  static inline Event<ChestOrigin, int> OnOpened;      // where the chests came from, and how many were opened
  static inline bool chestsFullReminderShown = false;  // reset when a slot is free again

  Chests();
  ~Chests() override;

  void LoadChestsData();
  static CardType ReadCardRarityData(const std::string& json, CardType known);  // adds the rarities that chests hold

  // The definition is shared and never moves. Changes to it apply to the next opening. If an arena has none, this
  // returns the last one of the type; null if the type has none.
  ChestInfo* GetChestInfo(ChestType chestType, int arenaID);
  ChestInfo* GetChestInfo(ChestType chestType);                            // the first one of the type
  static ChestInfo* FindByName(const std::string& typeName, int arenaID);  // null if there is no such type
  const GoalChestInfo& GetGoalChestInfo();
  const DailyDealInfo& GetDailyDealInfo();

  static ChestType ParseChestType(const std::string& name);  // throws if there is no such type
  static std::string GetChestNameFromType(ChestType type);
  static std::string ChestName(const ChestInfo& chestInfo);
  static std::string GetChestSprite(ChestType chestType, bool open = false);  // the picture's path; empty: none
  static Image* SetChestSprite(ChestType chestType, Image* image);            // does nothing if there is no picture
  static std::vector<int> CurrentEmotes(const ChestInfo& chestInfo);  // including the bonus ones, without duplicates
  static std::vector<int> CurrentAvatars(const ChestInfo& chestInfo);

  // False until the player's save data and cards have loaded. Check this before the player pays or uses anything up.
  static bool CanBeOpened();
  // Gives the player what the chest contains, and shows it. `giveRuby` includes the gems of the definition.
  void OpenChest(ChestInfo& chestInfo, int arenaId, bool giveRuby, ChestOrigin origin,
                 const std::string& chestOriginSuffix = {}, int numTimes = 1);
  static void ResetBonusCosmetics(ChestInfo& chestInfo);

  // Goal chests are paid with points.
  static void RemoveChestCost(ChestOrigin chestOrigin, int amountOfChests);  // also starts the cooldown
  static int GetMaxChests(ChestOrigin chestOrigin);  // how many the player's points pay for, up to MAX_CHESTS_AT_ONCE

  void OnCreate() override;
  MEMBERS(Chests, Component)

 private:
  struct Catalogue;
  using LoadTask = Task<std::shared_ptr<Catalogue>>;
  Catalogue& Read();  // blocks until the catalogue has loaded

  LoadTask loading;
  std::shared_ptr<Catalogue> catalogue;
  CardType typeOfCards{};  // the rarities that chests can contain
};
