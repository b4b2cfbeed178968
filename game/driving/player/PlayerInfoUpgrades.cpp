#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"

using Assets::Scripts::PlayerStat;

namespace {

const CarDataInfo* Info(int carId) { return CarDataManager::Instance()->GetCarData(carId); }
const CarStaticData* Catalogue() { return CarDataManager::Catalogue(); }

// Returns the first of the cheapest parts, or an empty string if there is nothing to buy.
template <class Filter>
std::string CheapestPart(const PlayerInfo& player, int carId, Filter&& isEligible) {
  std::string best;
  int lowestCost = std::numeric_limits<int>::max();
  if (!player.OwnsCar(carId) || !Catalogue()) return best;
  for (const CarPartInfo& part : Catalogue()->CarUpgrade) {
    const int cost = player.UpgradeCost(carId, part.PartName);
    if (cost > 0 && cost < lowestCost && isEligible(part)) {
      lowestCost = cost;
      best = part.PartName;
    }
  }
  return best;
}

}  // namespace

int PlayerInfo::GetCurrentCarTier() const {
  const CarDataInfo* car = Info(CurrentCarId());
  return car ? car->Tier : 0;
}

bool PlayerInfo::GetOwnsCarInTier(int tierId) const {
  if (!userData) return false;
  const auto& cars = userData->ownedCars.Get();
  return std::any_of(cars.begin(), cars.end(), [&](const CarSaveData& car) {
    const CarDataInfo* info = Info(car.carId);
    return info && info->Tier == tierId;
  });
}

int PlayerInfo::GetCarPartLevel(int carId, const std::string& partName) const {
  if (!userData) {
    LogError("Error in GetCarPartLevel: userData is null");
    return -1;
  }
  if (const CarSaveData* car = FindOwnedCar(carId)) return car->GetPartLevelForCarPart(partName);
  LogError("Error in GetCarPartLevel: CarData for id: {} not found in ownedCars!", carId);
  return 0;
}
int PlayerInfo::GetBasePartsLevel(int carId) const {
  const CarSaveData* car = FindOwnedCar(carId);
  return car ? car->GetBasePartsLevel() : 0;
}
std::optional<OrderedMap<std::string, int>> PlayerInfo::GetPartsLevel(int carId) const {
  const CarSaveData* car = FindOwnedCar(carId);
  return car ? std::optional(car->GetCarPartLevel()) : std::nullopt;
}

std::string PlayerInfo::GetCurrentCarLevelProgress() const { return GetCarLevelProgress(CurrentCarId()); }
std::string PlayerInfo::GetCarLevelProgress(int carId) const {
  // A starter car (tier −1) only has the stars of its engine, a fifth of the usual number. No car has this tier so far.
  constexpr int starterStarDivisor = 5;
  const int level = GetCarLevel(carId), maxLevel = Catalogue() ? Catalogue()->MaxLevel() : 0;
  if (const CarDataInfo* car = Info(carId); car && car->Tier == -1)
    return fmt::format("{}/{}", level, maxLevel / starterStarDivisor);
  const std::string text = fmt::format("{}/{}", level, maxLevel);
  return level > maxLevel ? "<color=\"orange\">" + text + "</color>" : text;
}

bool PlayerInfo::IsFullyUpgraded(int carId) const {
  return OwnsCar(carId) && Catalogue() && GetBasePartsLevel(carId) >= Catalogue()->MaxLevel();
}

// The price depends on the currency that the car was bought with, but is always paid in coins. Stars of a mod count as
// levels.
int PlayerInfo::UpgradeCost(int carId, const std::string& partName) const {
  const CarSaveData* car = FindOwnedCar(carId);
  const CarDataInfo* info = Info(carId);
  if (!car || !info || !Catalogue()) return -1;
  return Catalogue()->GetUpgradeCost(car->rType, info->Tier, LookupOr(car->GetCarPartLevel(), partName, 0), partName);
}

bool PlayerInfo::CanUpgradePart(int carId, const std::string& partName) const {
  const auto levels = GetPartsLevel(carId);
  if (!levels || !Catalogue()) return false;
  const int cost = UpgradeCost(carId, partName);
  return LookupOr(*levels, partName, 0) < Catalogue()->MaxUpgradeLevel(partName) && cost >= 0 && Coin() >= cost;
}

bool PlayerInfo::TryGetCheapestAffordableUpgradePartName(int carId, std::string& partName) const {
  partName = CheapestPart(*this, carId, [&](const CarPartInfo& part) {
    return !part.SubscriptionOnly && CanUpgradePart(carId, part.PartName);
  });
  return !partName.empty();
}

std::string PlayerInfo::CheapestPartName(int carId) const {
  return CheapestPart(*this, carId, [](const CarPartInfo&) { return true; });
}

void PlayerInfo::UpgradeCarPart(int carId, const std::string& partName, bool isFCMGranted) {
  const auto levels = GetPartsLevel(carId);
  const int level = levels ? LookupOr(*levels, partName, 0) : 0;
  const int cost = UpgradeCost(carId, partName);
  // Granted upgrades are free, but can't exceed the maximum level.
  const bool allowed = isFCMGranted ? levels && Catalogue() && level < Catalogue()->MaxUpgradeLevel(partName)
                                    : CanUpgradePart(carId, partName);
  if (!allowed) return OnCannotAfford.Raise(ResourceType::Coin);
  if (!isFCMGranted) userData->coin = Coin() - cost;  // not with SetCoin(), so that quests don't count it as spent
  int newLevel = 0;
  ChangeCar(carId, [&](CarSaveData& car) { newLevel = car.UpgradeCarPart(partName); });
  OnCarPartUpgraded.Raise(carId, partName, newLevel);
  ++carUpgradeTotal;

  PlayerStat::Report("Search",
                     {.counter = "currency_grant",
                      .type = isFCMGranted ? "fcm_grant" : "buy_upgrade",
                      .game_mode = GetGenericGameModeInfo(),
                      .game_mode_2 = fmt::format("{}_{}_{}_{}", carId, GetCarLevel(carId), partName, level + 1),
                      .end_state = Amounts({ResourceType::Coin, std::max(cost, 0)})});
}

int PlayerInfo::NosCost(int carId) const {
  const CarDataInfo* car = Info(carId);
  if (!car || !Catalogue()) return 0;
  const auto& costs = Catalogue()->NosCost;  // by tier
  return car->Tier >= 0 && car->Tier < int(costs.size()) ? costs[car->Tier] : 0;
}

int PlayerInfo::NosAmount(int carId) const {
  const CarDataInfo* info = Info(carId);
  if (info && info->UseNos) return -1;
  const CarSaveData* car = FindOwnedCar(carId);
  return car ? car->nosAmount : 0;
}

bool PlayerInfo::CanPurchaseNos(int carId) const {
  const CarDataInfo* info = Info(carId);
  return OwnsCar(carId) && info && !info->UseNos && Diamond() >= NosCost(carId);
}

void PlayerInfo::PurchaseNos(int carId) {
  if (!CanPurchaseNos(carId)) return OnCannotAfford.Raise(ResourceType::Diamond);
  const int cost = NosCost(carId);
  SetDiamond(Diamond() - cost);
  ChangeCar(carId, [](CarSaveData& car) { car.UpgradeNos(); });
  PlayerStat::Report("Search", {.counter = "currency_grant",
                                .type = "buy_nos",
                                .game_mode = fmt::format("{}_{}_nos", carId, GetCarLevel(carId)),
                                .end_state = Amounts({ResourceType::Diamond, cost})})
      .SendEvent("Buy_Nos");
}

bool PlayerInfo::ConsumeNos(int carId) {
  const int charges = NosAmount(carId);
  if (!OwnsCar(carId) || charges == 0) return false;
  if (charges == -1) return true;  // unlimited
  ChangeCar(carId, [](CarSaveData& car) { car.ConsumeNos(); });
  OnNosValueChanged.Raise(-1, charges - 1);
  return true;
}
