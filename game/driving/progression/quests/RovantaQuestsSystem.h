#pragma once
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/progression/quests/QuestsSystemBase.h"

namespace Rovanta {  // the card game has a QuestType as well, and NameOf() would confuse the two
// What a quest can ask for. The quest data contains these numbers, so add new ones at the end. Whatever their names
// say, all types about missions count every mission. A quest selects missions by ValidMissionTypes, with
// AllMissionTypesValid set to false.
enum class QuestType {
  LogIn,
  RefillGasTank,
  UseGas,
  CompleteLevels,
  TravelDistance,
  DriveForTime,
  EarnCoins,
  SpendCoins,  // except for cars and upgrades, which are paid for without raising OnCoinValueChanged
  EarnDiamonds,
  SpendDiamonds,  // except for cars
  UpgradeCar,
  StartLevels,
  PurchaseSkins,
  UseNos,
  RefillNos,          // has no effect so far: buying nitro doesn't raise OnNosValueChanged
  FindFreeRoamStars,  // only for daily quests: FreeRoamMode::Setup() shows no stars for bonus quests
  CompleteGrindLevels,
  CompleteEventLevels,
  // Counts missions like the others, but no live races, since those raise OnLiveRaceComplete instead.
  CompleteOnlineRaces,
  OpenCrates,
  ChangeSkin,
  AttemptEventLevels
};
}  // namespace Rovanta
using Rovanta::QuestType;

// A quest of the driving game. It can be limited to some types of missions or to some cars. The rewards depend on how
// many zones the player has cleared.
struct QuestData : QuestDataBase {
  bool AllMissionTypesValid = true;
  std::vector<MissionMarkerType> ValidMissionTypes;
  bool AllCarsValid = true;  // must be true for LogIn, gas, coins and diamonds, which are reported without a car
  std::vector<int> ValidCarIds;
  // Reward types and their amounts, for players who haven't cleared zone 1, 2 … yet. The last ones are for players who
  // have cleared all zones.
  std::vector<ResourceType> Zone1RewardTypes, Zone2RewardTypes, Zone3RewardTypes, Zone4RewardTypes, Zone5RewardTypes,
      Zone6RewardTypes, Zone7RewardTypes;
  std::vector<int> Zone1RewardValues, Zone2RewardValues, Zone3RewardValues, Zone4RewardValues, Zone5RewardValues,
      Zone6RewardValues, Zone7RewardValues;

  std::optional<Rewards> RewardsInZone(int zoneId) const;  // empty after the seventh
};
FIELDS_OF(QuestData, QuestDataBase, AllMissionTypesValid, ValidMissionTypes, AllCarsValid, ValidCarIds,
          Zone1RewardTypes, Zone1RewardValues, Zone2RewardTypes, Zone2RewardValues, Zone3RewardTypes, Zone3RewardValues,
          Zone4RewardTypes, Zone4RewardValues, Zone5RewardTypes, Zone5RewardValues, Zone6RewardTypes, Zone6RewardValues,
          Zone7RewardTypes, Zone7RewardValues)

class QuestsDataSO : public QuestsDataBaseSO {
 public:
  std::vector<QuestData> AllDailyQuests, AllBonusQuests;
  Quests GetDailyQuestsData() const override { return Copies(AllDailyQuests); }
  Quests GetBonusQuestsData() const override { return Copies(AllBonusQuests); }

 private:
  static Quests Copies(const std::vector<QuestData>& all);
};
FIELDS(QuestsDataSO, version, AllDailyQuests, AllBonusQuests)

// Reports to the quests what the player does in missions, with cars and with money, and gives the rewards.
class RovantaQuestsSystem : public QuestsSystemBase {
 public:
  // Despite its name, this converts metres to kilometres, which quests count.
  static constexpr float distanceToMilesRatio = 0.001f;

  static bool IsQuestValid(const QuestDataBase& quest, MissionMarkerType missionType, int carId);
  // For a current daily or bonus quest, depending on how many zones the player has cleared. Empty for other quests.
  std::optional<Rewards> GetRewardsForDailyQuest(int questId);
  static int GetCurrentCarId();                     // −1: none
  static MissionMarkerType GetMissionMarkerType();  // of the current mission; otherwise free roaming

  void OnQuit() override;
  MEMBERS(RovantaQuestsSystem, QuestsSystemBase)

 protected:
  std::unique_ptr<QuestsDataBaseSO> ReadQuestData(const std::string& text) const override;
  void InitializeQuestsCallbacks() override;
  void AddQuestRewards(const QuestDataBase& quest) override;
  void OnQuestsInitialized() override;

 private:
  void Report(QuestType kind, float amount, MissionMarkerType missionType, int carId);
  void OnMissionStart(MissionMarkerType missionType);
  void OnMissionComplete(MissionMarkerType missionType);
  void OnMissionQuit(MissionMarkerType missionType);
  void OnBalanceChanged(QuestType earned, QuestType spent, int change, int carId);
};
