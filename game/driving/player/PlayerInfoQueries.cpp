#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/shared/analytics/PlayerStat.h"

const CarSaveData* PlayerInfo::FindOwnedCar(int carId) const {
  if (userData)
    for (const CarSaveData& car : userData->ownedCars.Get())
      if (car.carId == carId) return &car;
  return nullptr;
}

int PlayerInfo::GetQuantityOfCarOwned(int carId) const {
  const CarSaveData* car = FindOwnedCar(carId);
  return car ? car->quantityOwned : 0;
}

int PlayerInfo::GetCarLevel(int carId) const {
  const CarSaveData* car = FindOwnedCar(carId);
  return car ? car->TotalCarLevel() : 0;
}

bool PlayerInfo::DoesCarHaveBonusPartEquipped(int carId, const std::string& partName) const {
  if (!userData) LogError("Error in DoesCarHaveBonusPartEquipped: userData is null!");
  return userData && GetEquippedBonusPartForCar(carId, partName);
}

int PlayerInfo::GetBonusPartStarsForCar(int carId) const {
  if (!userData) {
    LogError("Error in GetBonusStarsForCar: userData is null!");
    return 0;
  }
  const CarSaveData* car = FindOwnedCar(carId);
  return car ? car->GetCarBonusPartStars() : -1;
}

const CarBonusPart* PlayerInfo::GetEquippedBonusPartForCar(int carId, const std::string& partName) const {
  if (!userData) LogError("Error in GetEquippedBonusPart: userData is null!");
  const CarSaveData* car = FindOwnedCar(carId);
  return car ? car->GetEquippedBonusPart(partName) : nullptr;
}

// PlayerStat's constructor in GamePlayerStat.cpp fills the same fields. `boss_info` lists the zone, then the progress
// of four types of missions, each after the number of its MissionMarkerType.
void PlayerInfo::AddGeneralInfoToEvent(StandardModule::PlayerStat& e, bool isOnlineRace) const {
  if (!userData) return;
  e.currentLevel = userData->lastPlayedMissionNumber;
  e.price = float(isOnlineRace ? MissionMarkerType::LiveRace : userData->lastPlayedMissionMarkerType.Get());
  e.moves = LastPlayedZoneIdClip();
  e.score = Diamond();
  e.currentBalance = Coin();
  e.grantBalance = Energy();
  const int zone = userData->currentZoneId;
  e.boss_info = fmt::format("{}_0_{}_1_{}_2_{}_3_{}", zone, GetMissionProgress(zone, MissionMarkerType::Boss),
                            GetMissionProgress(zone, MissionMarkerType::Grind),
                            GetMissionProgress(zone, MissionMarkerType::Story),
                            GetMissionProgress(zone, MissionMarkerType::FreeRoam));
}

// For analytics: car, level, skin (if a car is in the scene) and stars of each mod. "u" marks a mod for a whole tier.
std::string PlayerInfo::GetGenericGameModeInfo(int carId) const {
  if (carId == -1) carId = CurrentCarId();
  const auto part = [&](const char* name) {
    const CarBonusPart* equipped = GetEquippedBonusPartForCar(carId, name);
    return equipped ? fmt::format("{}{}", equipped->NumStars, equipped->ValidForAllCarsOfTier == -1 ? "" : "u") : "-1";
  };
  const Skins::SkinDb* skins = CurrentCar() ? Skins::SkinDb::Instance() : nullptr;
  const Skins::SkinInfo* skin = skins ? skins->GetSelectedSkinByCarID(carId) : nullptr;
  static_assert(std::size(PART_TYPES) == 5, "reports name each part: a further one comes last");
  return fmt::format("{}_{}_{}_{}_{}_{}_{}_{}", carId, GetCarLevel(carId),
                     skin ? skin->name + "_" + skin->guid : "None_-1", part("Engine"), part("Body"), part("Brakes"),
                     part("Turbo"), part("Wheels"));
}
