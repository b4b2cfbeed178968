#include "game/driving/progression/crates/CratesSystem.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/tutorial/CratesFTUE.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(CratesSystem)

using CrateRewardInstance = CratesSystem::CrateRewardInstance;

namespace {

constexpr int freeCrateId = 0;
constexpr const char *openedBeforeKey = "_hasOpenedCrateBefore", *lastFreeCrateKey = "_lastOpenedFreeCrateTime";

// Returns a random index. The higher its weight, the more likely it is.
int DrawByWeight(const std::vector<float>& weights) {
  float total = 0;
  for (const float weight : weights) total += weight;
  const float draw = Random::ForRewards().Range(0.f, total);
  float sum = 0;
  for (size_t i = 0; i < weights.size(); ++i) {
    sum += weights[i];
    if (sum > draw) return int(i);
  }
  return int(weights.size()) - 1;
}

// If all weights are 0, returns the first tier.
int DrawTier(const std::vector<float>& weights) {
  const bool hasWeight = std::ranges::any_of(weights, [](float weight) { return weight > 0; });
  return hasWeight ? DrawByWeight(weights) : 0;
}

// The cars of a tier that a crate can contain: those that the player owns, and the others.
struct Candidates {
  std::vector<int> owned, others;

  Candidates(int tier, const std::vector<int>& excluded) {
    for (const CarDataInfo* car : CarDataManager::Instance()->GetPlayableCarsOfTier(tier)) {
      if (std::ranges::count(excluded, car->Id) > 0) continue;
      std::vector<int>& cars = PlayerInfo::Instance()->OwnsCar(car->Id) ? owned : others;
      cars.push_back(car->Id);
    }
  }
  // Returns −1 if there is no car. If one list is empty, uses the other one, whatever `wantsOwned` says.
  int Draw(bool wantsOwned) const {
    const bool drawsOwned = others.empty() || (wantsOwned && !owned.empty());
    const std::vector<int>& cars = drawsOwned ? owned : others;
    return cars.empty() ? -1 : Random::ForRewards().OneOf(cars);
  }
};

}  // namespace

void CratesSystem::OnCreate() {
  StrictSingleton::OnCreate();
  if (!_initialized) Initialize();
}

void CratesSystem::Initialize() {
  if (!AssetManager::Available()) return LogError("AssetManager not available!");
  const TextAsset data = AssetManager::instance()->LoadCratesData();
  if (!data || data->empty()) return LogError("Unable to load crates data! May not be present in asset bundle.");
  _initialized = Guard("[CratesSystem] CratesData",
                       [&] { _crateData = ObscuredDataUtils::FromJson<std::vector<CrateData>>(*data, false); });
}

// For a player who updated from a version without guides, this also marks the guides as seen.
bool CratesSystem::IsCratesUnlocked() const {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!player || !GameplayManager::Available()) return false;
  CratesFTUE::SkipFtuesForUpgradedPlayer();
  const bool seen = Find<CratesFTUE>(Inactive::Include) && CratesFTUE::HasCratesTutorialBeenShown();
  const bool hasKey = player->BronzeKey() > 0 || player->SilverKey() > 0 || player->GoldKey() > 0;
  return (seen || hasKey) && GameplayManager::IsTutorialShown();
}

bool CratesSystem::GetCrateData(int crateId, CrateData& crateData) const {
  const auto found = std::ranges::find(_crateData, crateId, &CrateData::CrateID);
  if (found == _crateData.end()) {
    LogError("Unable to find crate with crateId: {} in crate data. Make sure it exists!", crateId);
    return false;
  }
  crateData = *found;
  return true;
}

bool CratesSystem::IsFreeCrateAvailable(int crateId) const {
  if (crateId != freeCrateId) return false;
  const DateTime now = GameClock::UtcNow(), last = QvPrefs::GetDate(lastFreeCrateKey, DateTime());
  return now.Year() != last.Year() || now.DayOfYear() != last.DayOfYear();
}

void CratesSystem::OpenFreeCrate(int crateId) {
  QvPrefs::SetDate(lastFreeCrateKey, GameClock::UtcNow());
  BuyCrate(crateId, /*isFree*/ true);
}

bool CratesSystem::CanBuyCrate(int crateId) const {
  CrateData crate;
  return GetCrateData(crateId, crate) && CanBuyCrate(crate);
}

bool CratesSystem::CanBuyCrate(const CrateData& crateData) const {
  return IsFreeCrateAvailable(crateData.CrateID) || CanPayFor(crateData);
}

bool CratesSystem::CanPayFor(const CrateData& crateData) {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  return player &&
         std::ranges::all_of(crateData.CrateCosts, [&](const ResourceItem& cost) { return player->HasResource(cost); });
}

void CratesSystem::BuyCrate(int crateId, bool isFree) {
  CrateData crate;
  if (GetCrateData(crateId, crate)) BuyCrate(crate, isFree);
}

void CratesSystem::BuyCrate(const CrateData& crateData, bool isFree) {
  const bool isFirstCrate = !QvPrefs::GetBool(openedBeforeKey);
  if (isFirstCrate) QvPrefs::SetBool(openedBeforeKey, true);
  if (isFirstCrate || isFree) {
    OpenCrate(crateData, /*isFree*/ true, /*isTutorialCrate*/ false);
    return OnCratePurchased.Raise(crateData.CrateID);
  }
  if (!CanPayFor(crateData)) return;
  for (const ResourceItem& cost : crateData.CrateCosts) PlayerInfo::Instance()->AddCurrency(cost.rType, -cost.value);
  OnCratePurchased.Raise(crateData.CrateID);
  OpenCrate(crateData, /*isFree*/ false, /*isTutorialCrate*/ false);
}

void CratesSystem::OpenCrate(int crateId, bool isFree) {
  CrateData crate;
  if (GetCrateData(crateId, crate)) OpenCrate(crate, isFree, /*isTutorialCrate*/ false);
}

void CratesSystem::OpenCrate(const CrateData& crateData, bool isFree, bool isTutorialCrate) {
  if (!PlayerInfo::Available())
    return LogError("Attempted to open a crate while PlayerInfo is not available! this will lead to issues!");
  std::vector<float> weights;
  for (const CrateReward& reward : crateData.CrateRewards) weights.push_back(reward.Probability);
  const int drawn = DrawByWeight(weights);  // −1 if the crate has no rewards
  const RewardSource source{.isCrateReward = true,
                            .isFreeCrateReward = isFree,
                            .isFreeCrateTutorial = isTutorialCrate,
                            .crateId = crateData.CrateID};
  const CrateRewardInstance reward = AddReward(crateData, drawn, source);
  const int quantity = drawn < 0 ? 0 : crateData.CrateRewards[drawn].Quantity;
  OnCrateRewardsReceived.Raise(crateData.CrateID, {{reward, quantity}});
}

CrateRewardInstance CratesSystem::AddReward(const CrateData& crateData, int rewardIndex, const RewardSource& source) {
  if (rewardIndex < 0 || rewardIndex >= int(crateData.CrateRewards.size())) {
    LogError("Error when adding crate rewards: index {} is out of range. Num rewards: {}", rewardIndex,
             crateData.CrateRewards.size());
    return {};
  }
  const CrateReward& reward = crateData.CrateRewards[rewardIndex];
  CrateRewardInstance given{.RewardType = reward.Type};
  if (const auto currency = CurrencyOf(reward.Type))
    PlayerInfo::Instance()->AddReward(*currency, reward.Quantity, source);
  else if (const auto rarity = ModRarityOf(reward.Type))
    given.BonusPart = AddUnusedBonusPartReward(*rarity, crateData, source);
  else if (const auto tier = CarTierOf(reward.Type))
    given.CarId = AddCarReward(*tier, reward.DuplicateProbability, crateData.ExcludedCarIds, source);
  return given;
}

std::optional<CarBonusPart> CratesSystem::AddUnusedBonusPartReward(CarBonusPartRarity rarity,
                                                                   const CrateData& crateData,
                                                                   const RewardSource& source) {
  const char* const errorPrefix = "Error when assigning bonus parts reward from crate:";
  if (!CarDataManager::Available()) {
    LogError("{} CarDataManager is unavailable!", errorPrefix);
    return {};
  }
  const int tier = DrawTier(crateData.CarPartTierProbabilities);
  const auto& ownedChances = crateData.CarPartOfOwnedCarProbability;
  if (tier >= int(ownedChances.size())) {
    LogError("{} the crate has no chances for tier {}!", errorPrefix, tier);
    return {};
  }
  const Candidates cars(tier, crateData.ExcludedCarIds);
  const int car = cars.Draw(Random::ForRewards().Chance(ownedChances[tier]));
  if (car < 0) {
    LogError("There's some kind of bug in CratesSystem.AddUnusedBonusPartReward");
    Log("{} there is no car of tier {} for which it may give one!", errorPrefix, tier);
    return {};
  }
  const std::optional<CarBonusPart> part = PlayerInfo::GenerateUnusedBonusPartForCar(car, rarity);
  PlayerInfo::Instance()->AddUnusedBonusPart(part, source, /*fromTutorial*/ false);
  return part;
}

int CratesSystem::AddCarReward(int tier, float duplicateProbability, const std::vector<int>& excludedCars,
                               const RewardSource& source) {
  if (!CarDataManager::Available()) {
    LogError("Error when assigning car reward from crate: CarDataManager is unavailable!");
    return -1;
  }
  if (CarDataManager::Instance()->GetPlayableCarsOfTier(tier).empty()) {
    LogError("Error when assigning car reward from crate. No cars with tier {} exist!", tier);
    return -1;
  }
  const int car = Candidates(tier, excludedCars).Draw(Random::ForRewards().Chance(duplicateProbability));
  if (car < 0) {
    LogError("There's some kind of bug in CratesSystem.AddCarReward");
    Log("The crate excludes all cars of tier {}", tier);
    return -1;
  }
  PlayerInfo::Instance()->AddReward(ResourceType::Car, car, source);
  return car;
}
