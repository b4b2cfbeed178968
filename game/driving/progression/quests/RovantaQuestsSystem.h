#pragma once
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/progression/quests/QuestsSystemBase.h"

namespace Rovanta {  // the card game has a QuestType as well, and NameOf would mix them up
// What a quest can ask for. The quest data refer to these by number, so their order must stay and a new one comes last.
// Whatever their names say, all kinds about missions count every mission: a quest chooses by ValidMissionTypes, with
// AllMissionTypesValid false.
enum class QuestType {
  LogIn,
  RefillGasTank,
  UseGas,
  CompleteLevels,
  TravelDistance,
  DriveForTime,
  EarnCoins,
  SpendCoins,  // not what cars and upgrades cost: it is taken without OnCoinValueChanged
  EarnDiamonds,
  SpendDiamonds,  // not what cars cost
  UpgradeCar,
  StartLevels,
  PurchaseSkins,
  UseNos,
  RefillNos,          // nothing counts so far: buying nitro raises no OnNosValueChanged
  FindFreeRoamStars,  // only for daily quests: FreeRoamMode::Setup() shows no stars for the others
  CompleteGrindLevels,
  CompleteEventLevels,
  CompleteOnlineRaces,
  OpenCrates,
  ChangeSkin,
  AttemptEventLevels
};
}  // namespace Rovanta
using Rovanta::QuestType;

// A quest of the driving game. It may count only in some kinds of missions or with some cars, and pays more the further
// the player has come in the city.
struct QuestData : QuestDataBase {
  bool AllMissionTypesValid = true;
  std::vector<MissionMarkerType> ValidMissionTypes;
  bool AllCarsValid = true;  // needed for LogIn, gas, coins and diamonds: they are reported without a car
  std::vector<int> ValidCarIds;
  // Kind i with amount i, for players who have not cleared zone 1, 2 … yet; the last ones for who has cleared all zones
  std::vector<ResourceType> Zone1RewardTypes, Zone2RewardTypes, Zone3RewardTypes, Zone4RewardTypes, Zone5RewardTypes,
      Zone6RewardTypes, Zone7RewardTypes;
  std::vector<int> Zone1RewardValues, Zone2RewardValues, Zone3RewardValues, Zone4RewardValues, Zone5RewardValues,
      Zone6RewardValues, Zone7RewardValues;

  std::optional<Rewards> RewardsInZone(int zoneId) const;  // none after the seventh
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

// Tells the quests what the player does in missions, with his cars and with his money, and pays for those he finished.
class RovantaQuestsSystem : public QuestsSystemBase {
 public:
  static constexpr float distanceToMilesRatio = 0.001f;  // from metres to kilometres, which quests count

  static bool IsQuestValid(const QuestDataBase& quest, MissionMarkerType missionType, int carId);
  // Of a daily or bonus quest, by how far the player has come. None when it has no rewards.
  std::optional<Rewards> GetRewardsForDailyQuest(int questId);
  static int GetCurrentCarId();                     // −1: none
  static MissionMarkerType GetMissionMarkerType();  // of the mission that is played; free roaming outside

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
  void OnBalanceChanged(QuestType more, QuestType less, int change, int carId);
};
