#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"

using Assets::Scripts::PlayerStat;

bool PlayerInfo::CanPay(int carId, ResourceType rType, int divisor) const {
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carId);
  if (!car || OwnsCar(carId)) return false;
  if (rType == ResourceType::Diamond) return car->Diamond >= 1 && Diamond() >= car->Diamond / divisor;
  return rType == ResourceType::Coin && car->Coin >= 1 && Coin() >= car->Coin / divisor;
}

// The currency that a car was bought with decides the price of its upgrades for good. With anything but coins, diamonds
// and FCMGrant, the car could never be upgraded.
void PlayerInfo::AddCar(int carId, ResourceType boughtWith) {
  const auto& catalogue = CarDataManager::Instance()->staticData;
  userData->ownedCars.Add(
      CarSaveData(carId, 0, boughtWith, catalogue ? catalogue->CarUpgrade : std::vector<CarPartInfo>()));
  userData->currentCarId = carId;
  OnCarAcquired.Raise(carId);
}

void PlayerInfo::AddCarOrCopy(int carId, ResourceType boughtWith) {
  if (!OwnsCar(carId)) return AddCar(carId, boughtWith);
  ChangeCar(carId, [](CarSaveData& car) { ++car.quantityOwned; });
  ChooseCar(carId);
  OnCarAcquired.Raise(carId);
}

void PlayerInfo::BuyCar(int carId, ResourceType rType, bool isOnOffer) { Acquire(carId, rType, isOnOffer, false); }
void PlayerInfo::UnlockCar(int carId, ResourceType rType, bool isOnOffer) { Acquire(carId, rType, isOnOffer, true); }

void PlayerInfo::Acquire(int carId, ResourceType rType, bool isOnOffer, bool unlocked) {
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carId);
  if (!car || !userData) return;
  const std::string carBefore = GetGenericGameModeInfo(), carBought = fmt::format("{}_0_none", carId);
  const bool gift = rType == ResourceType::FCMGrant;
  const int divisor = isOnOffer ? CarDataInfo::offerDivisor : 1;
  std::string price;  // for analytics; always the full price, even during a sale
  if (gift) {
    price = AllAmounts({{ResourceType::Coin, car->Coin}, {ResourceType::Diamond, car->Diamond}});
  } else if (rType == ResourceType::Diamond) {
    userData->diamond = Diamond() - car->Diamond / divisor;
    price = Amounts({rType, car->Diamond});
  } else if (rType == ResourceType::Coin) {
    userData->coin = Coin() - car->Coin / divisor;
    price = Amounts({rType, car->Coin});
  } else {
    LogError("[PlayerInfo] car {} costs nothing in {}", carId, NameOf(rType));
  }
  AddCarOrCopy(carId, rType);
  PlayerStat stat = PlayerStat::Report("Search", {.counter = "currency_grant",
                                                  .type = gift ? "fcm_grant" : "buy_car",
                                                  .game_mode = unlocked ? carBought : carBefore,
                                                  .game_mode_2 = unlocked ? "" : carBought,
                                                  .end_state = price});
  if (userData->ownedCars->size() > 1) stat.SendEvent("Multi_Car");
}

void PlayerInfo::GrantFreeCar(const std::vector<int>& carIds) {
  std::vector<int> missing;
  for (const int id : carIds)
    if (!OwnsCar(id)) missing.push_back(id);
  if (missing.empty() || !userData) return;
  const int carId = Random::ForRewards().OneOf(missing);
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carId);
  if (!car) return LogError("[PlayerInfo] there is no car {} to give", carId);
  AddCar(carId, ResourceType::Diamond);
  PlayerStat::Report("Search", {.counter = "currency_grant",
                                .type = "free_car",
                                .game_mode = fmt::format("{}_0_none", carId),
                                .end_state = Amounts({ResourceType::Diamond, car->Diamond})});
}

std::vector<CarBonusPart> PlayerInfo::ScrapDuplicatesOfCar(int carId) {
  std::vector<CarBonusPart> parts;
  if (!userData) {
    LogError("Error in ScrapDuplicateCar: userData is null!");
    return parts;
  }
  for (int copies = GetQuantityOfCarOwned(carId); copies > 1; --copies) {
    // Prefers a part for which the player has no unused mod.
    std::string name = PART_TYPES[Random::ForRewards().Range(0, int(std::size(PART_TYPES)))];
    for (const char* type : PART_TYPES) {
      const bool alreadyGiven =
          std::any_of(parts.begin(), parts.end(), [&](const CarBonusPart& part) { return part.PartName == type; });
      if (alreadyGiven || HasUnusedBonusPartForCarAndType(carId, type)) continue;
      name = type;
      break;
    }
    parts.push_back({name, StarsOf(CarBonusPartRarity::Rare), -1, {carId}, int(CarBonusPartRarity::Rare)});
  }
  for (const CarBonusPart& part : parts) AddUnusedBonusPart(part, {}, /*isBonusPartFromTutorial*/ false);
  ChangeCar(carId, [](CarSaveData& car) { car.quantityOwned = 1; });
  return parts;
}

void PlayerInfo::ChooseCar(int carId) {
  const int previousCar = CurrentCarId();
  const std::vector<int> slots = CurrentDisplayCarIds();
  const auto slot = std::ranges::find(slots, carId);
  SetCurrentCarId(carId);
  if (slot != slots.end()) SetGarageDisplayCar(previousCar, int(slot - slots.begin()));
}

void PlayerInfo::SetGarageDisplayCar(int carId, int slotIndex) {
  if (!userData || slotIndex < 0 || slotIndex >= NUM_DISPLAY_CAR_SLOTS) return;
  if (CurrentDisplayCarIds()[slotIndex] == carId) return;
  userData->currentDisplayCarIds.Change([&](std::vector<int>& ids) {
    const auto otherSlot = carId == -1 ? ids.end() : std::find(ids.begin(), ids.end(), carId);
    if (otherSlot != ids.end()) *otherSlot = ids[slotIndex];  // the two cars swap slots
    ids[slotIndex] = carId;
  });
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::DisplayCarsChanged);
}
