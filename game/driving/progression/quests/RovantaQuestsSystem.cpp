#include "game/driving/progression/quests/RovantaQuestsSystem.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(RovantaQuestsSystem)

namespace {

constexpr int noCar = -1;

}  // namespace

std::optional<Rewards> QuestData::RewardsInZone(int zoneId) const {
  const std::pair<const std::vector<ResourceType>&, const std::vector<int>&> zones[] = {
      {Zone1RewardTypes, Zone1RewardValues}, {Zone2RewardTypes, Zone2RewardValues},
      {Zone3RewardTypes, Zone3RewardValues}, {Zone4RewardTypes, Zone4RewardValues},
      {Zone5RewardTypes, Zone5RewardValues}, {Zone6RewardTypes, Zone6RewardValues},
      {Zone7RewardTypes, Zone7RewardValues}};
  if (zoneId < 0 || zoneId >= int(std::size(zones))) return {};
  const auto& [types, values] = zones[zoneId];
  if (types.size() != values.size())
    LogError("[RovantaQuestsSystem] quest {} has {} kinds of rewards with {} amounts in zone {}", QuestID, types.size(),
             values.size(), zoneId + 1);
  Rewards rewards;
  for (size_t i = 0; i < std::min(types.size(), values.size()); ++i) rewards[types[i]] = values[i];
  return rewards;
}

Quests QuestsDataSO::Copies(const std::vector<QuestData>& all) {
  Quests quests;
  for (const QuestData& quest : all) quests.push_back(std::make_shared<QuestData>(quest));
  return quests;
}

std::unique_ptr<QuestsDataBaseSO> RovantaQuestsSystem::ReadQuestData(const std::string& text) const {
  auto data = std::make_unique<QuestsDataSO>();
  FromText(text, "QuestData", *data);
  for (std::vector<QuestData>* quests : {&data->AllDailyQuests, &data->AllBonusQuests})
    for (QuestData& quest : *quests) quest.Icon = std::filesystem::path(quest.Icon).filename();  // as the theme has it
  return data;
}

// Which quests a report counts for

bool RovantaQuestsSystem::IsQuestValid(const QuestDataBase& quest, MissionMarkerType missionType, int carId) {
  const QuestData& data = static_cast<const QuestData&>(quest);
  return (data.AllMissionTypesValid || Contains(data.ValidMissionTypes, missionType)) &&
         (data.AllCarsValid || Contains(data.ValidCarIds, carId));
}

int RovantaQuestsSystem::GetCurrentCarId() {
  GameplayManager* game = GameplayManager::IfAvailable();
  const VKX_CarControllerV3* car = game ? game->GetCurrentCar() : nullptr;
  return car ? car->carId : noCar;
}

MissionMarkerType RovantaQuestsSystem::GetMissionMarkerType() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  return game && game->currentMissionData ? game->currentMissionData->markerType : MissionMarkerType::FreeRoam;
}

void RovantaQuestsSystem::Report(QuestType kind, float amount, MissionMarkerType missionType, int carId) {
  if (!IsQuestDataReady()) return;
  AddQuestProgress(amount, int(kind),
                   [=](const QuestDataBase& quest) { return IsQuestValid(quest, missionType, carId); });
}

// What the player does

void RovantaQuestsSystem::OnQuestsInitialized() { Report(QuestType::LogIn, 1, MissionMarkerType::FreeRoam, noCar); }

void RovantaQuestsSystem::InitializeQuestsCallbacks() {
  static_assert(CountUpTo<QuestType::AttemptEventLevels>() == 22, "who reports what the player does for the new kind?");
  OnQuestsReset.Add(this, &RovantaQuestsSystem::OnQuestsInitialized);  // playing past midnight counts as a login, too
  GameplayManager::OnMissionStart.Add(this, &RovantaQuestsSystem::OnMissionStart);
  GameplayManager::OnMissionComplete.Add(this, &RovantaQuestsSystem::OnMissionComplete);
  GameplayManager::OnMissionQuit.Add(this, &RovantaQuestsSystem::OnMissionQuit);
  FreeRoamMode::OnFreeRoamCollectibleCollected.Add(this, [this](FreeRoamMode::CollectibleType kind) {
    if (kind == FreeRoamMode::CollectibleType::Star)
      Report(QuestType::FindFreeRoamStars, 1, MissionMarkerType::FreeRoam, GetCurrentCarId());
  });
  Skins::SkinDb::OnSelectedSkinChanged.Add(
      this, [this] { Report(QuestType::ChangeSkin, 1, GetMissionMarkerType(), GetCurrentCarId()); });

  if (CratesSystem* crates = CratesSystem::IfAvailable())
    crates->OnCratePurchased.Add(
        this, [this] { Report(QuestType::OpenCrates, 1, GetMissionMarkerType(), GetCurrentCarId()); });
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player) return;
  player->OnDistanceTravelledUpdated.Add(this, [this](float metres) {
    Report(QuestType::TravelDistance, metres * distanceToMilesRatio, GetMissionMarkerType(), GetCurrentCarId());
  });
  player->OnUserGasRefilled.Add(this, [this](int change, int) {
    if (change > 0) Report(QuestType::RefillGasTank, 1, GetMissionMarkerType(), noCar);
  });
  player->OnGasValueChanged.Add(this, [this](int change, int) {
    if (change < 0) Report(QuestType::UseGas, float(-change), GetMissionMarkerType(), noCar);
  });
  player->OnCoinValueChanged.Add(
      this, [this](int change, int) { OnBalanceChanged(QuestType::EarnCoins, QuestType::SpendCoins, change, noCar); });
  player->OnDiamondValueChanged.Add(this, [this](int change, int) {
    OnBalanceChanged(QuestType::EarnDiamonds, QuestType::SpendDiamonds, change, noCar);
  });
  player->OnNosValueChanged.Add(this, [this](int change, int) {
    OnBalanceChanged(QuestType::RefillNos, QuestType::UseNos, change, GetCurrentCarId());
  });
  player->OnCarPartUpgraded.Add(this, [this](int carId, const std::string&, int) {
    Report(QuestType::UpgradeCar, 1, GetMissionMarkerType(), carId);
  });
  player->OnBonusPartApplied.Add(this, [this](int carId, const CarBonusPart&) {
    Report(QuestType::UpgradeCar, 1, GetMissionMarkerType(), carId);
  });
  player->OnSkinUnlocked.Add(
      this, [this] { Report(QuestType::PurchaseSkins, 1, GetMissionMarkerType(), GetCurrentCarId()); });
}

void RovantaQuestsSystem::OnBalanceChanged(QuestType earned, QuestType spent, int change, int carId) {
  if (change != 0) Report(change > 0 ? earned : spent, float(std::abs(change)), GetMissionMarkerType(), carId);
}

// Every mission counts for all of these types. Each quest selects missions by its ValidMissionTypes.
void RovantaQuestsSystem::OnMissionStart(MissionMarkerType missionType) {
  for (const QuestType kind : {QuestType::StartLevels, QuestType::AttemptEventLevels})
    Report(kind, 1, missionType, GetCurrentCarId());
}

void RovantaQuestsSystem::OnMissionComplete(MissionMarkerType missionType) {
  for (const QuestType kind : {QuestType::CompleteLevels, QuestType::CompleteGrindLevels,
                               QuestType::CompleteEventLevels, QuestType::CompleteOnlineRaces})
    Report(kind, 1, missionType, GetCurrentCarId());
}

// Every drive ends with this event, whether it was won, lost or abandoned.
void RovantaQuestsSystem::OnMissionQuit(MissionMarkerType missionType) {
  GameplayManager* game = GameplayManager::IfAvailable();
  if (const VKX_CarControllerV3* car = game ? game->GetCurrentCar() : nullptr)
    Report(QuestType::DriveForTime, car->timePlayed, missionType, car->carId);
}

// If the game is closed during a drive or on its result screen, the time still counts.
void RovantaQuestsSystem::OnQuit() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  using enum GameState;
  if (game && IsOneOf(game->gameState, {IN_PLAYING, GAME_PAUSE, MISSION_SUCCESS, MISSION_FAIL}))
    OnMissionQuit(GetMissionMarkerType());
}

// Rewards

std::optional<Rewards> RovantaQuestsSystem::GetRewardsForDailyQuest(int questId) {
  if (!PlayerInfo::Available()) return {};
  const int zone = PlayerInfo::Instance()->GetMaxPlayableZoneID();
  for (const Quests* quests : {&_currentDailyQuests, &_currentBonusQuests})
    for (const auto& quest : *quests)
      if (quest->QuestID == questId) return static_cast<const QuestData&>(*quest).RewardsInZone(zone);
  return {};
}

void RovantaQuestsSystem::AddQuestRewards(const QuestDataBase& quest) {
  const std::optional<Rewards> rewards = GetRewardsForDailyQuest(quest.QuestID);
  if (!rewards) return;
  RewardSource source;
  source.isQuestReward = true;
  source.gameMode2String = fmt::format("daily_{}_{}", quest.QuestID, quest.QuestTitle);
  PlayerInfo::Instance()->AddRewards(*rewards, source);
}
