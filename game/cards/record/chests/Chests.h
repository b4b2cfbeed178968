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

// The chest that is filled by playing together: the content's "goal chest".
struct GoalChestInfo {
  std::string chestName;
  int chestTarget = 0;    // points for one chest; 0: the usual number
  int chestCooldown = 0;  // hours between two openings

  std::string ChestName() const;
  int Target() const;    // these two fill in what the content leaves out
  int Cooldown() const;  // hours
};
FIELDS(GoalChestInfo, chestName, chestTarget, chestCooldown)

// What cards cost in the daily deals, and how many copies there are, while those deals' own data can't be read.
struct DailyDealInfo {
  int commonPayout = 0, rarePayout = 0, epicPayout = 0, epicMaxPayout = 0, legendaryPayout = 0;
  int newCardCommonPrice = 0, newCardRarePrice = 0, newCardEpicPrice = 0, newCardLegendaryPrice = 0;
};
FIELDS(DailyDealInfo, commonPayout, rarePayout, epicPayout, epicMaxPayout, legendaryPayout, newCardCommonPrice,
       newCardRarePrice, newCardEpicPrice, newCardLegendaryPrice)

// The catalogue of chests: what each kind holds in each arena, its name and picture, and the one function that opens
// them all. It is read on another thread from the first call of Instance() on.
class Chests : public Singleton<Chests> {
 public:
  using ChestType = ::ChestType;
  using ChestOrigin = ::ChestOrigin;
  static constexpr int MAX_CHESTS_AT_ONCE = 10;
  static constexpr int GOAL_CHEST_TARGET = 24, usualGoalCooldown = 24;  // points, hours; chestsNew.json overrides both

  // Preferences of the goal chest: 1 while it cools after an opening, and the ticks of that opening.
  static constexpr const char *goalCoolingKey = "goalChestOnCooldown", *goalOpenedKey = "LastGoalChestOpen";

  static inline Event<ChestOrigin, int> OnOpened;      // where they came from, how many at once
  static inline bool chestsFullReminderShown = false;  // until a place is free again

  Chests();
  ~Chests() override;

  void LoadChestsData();
  static CardType ReadCardRarityData(const std::string& json, CardType known);  // which rarities chests hold

  // A definition is shared and never moves: what is changed in it counts for the next opening. An arena without one
  // takes the last of its kind; none for a kind that does not exist.
  ChestInfo* GetChestInfo(ChestType chestType, int arenaID);
  ChestInfo* GetChestInfo(ChestType chestType);                   // the first one
  static ChestInfo* Named(const std::string& kind, int arenaID);  // none for a word that is no kind
  const GoalChestInfo& GetGoalChestInfo();
  const DailyDealInfo& GetDailyDealInfo();

  static ChestType ParseChestType(const std::string& name);  // throws for a name that is no kind
  static std::string GetChestNameFromType(ChestType type);
  static std::string ChestName(const ChestInfo& chestInfo);
  static std::string GetChestSprite(ChestType chestType, bool open = false);  // the picture's path; empty: none
  static Image* SetChestSprite(ChestType chestType, Image* image);            // unchanged when there is none
  static std::vector<int> CurrentEmotes(const ChestInfo& chestInfo);          // with the bonus ones, each once
  static std::vector<int> CurrentAvatars(const ChestInfo& chestInfo);

  // False while the files of the player or of his cards cannot be read. Ask before anything is paid or used up.
  static bool CanBeOpened();
  // Gives the player what is in it, and shows it. With `giveRuby` the gems of the definition come too.
  void OpenChest(ChestInfo& chestInfo, int arenaId, bool giveRuby, ChestOrigin origin,
                 const std::string& chestOriginSuffix = {}, int numTimes = 1);
  static void ResetBonusCosmetics(ChestInfo& chestInfo);

  // Goal chests are paid with points.
  static void RemoveChestCost(ChestOrigin chestOrigin, int amountOfChests);
  static int GetMaxChests(ChestOrigin chestOrigin);  // that the points pay for, at once

  void OnCreate() override;
  MEMBERS(Chests, Component)

 private:
  struct Catalogue;
  using Reading = Task<std::shared_ptr<Catalogue>>;
  Catalogue& Read();  // waits until the catalogue is read

  Reading reading;
  std::shared_ptr<Catalogue> catalogue;
  CardType typeOfCards{};
};
