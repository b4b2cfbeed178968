#pragma once
#include "engine/base/OrderedMap.h"
#include "game/driving/player/cars/CarData.h"

// A car that the player owns. Each part has its own level. Older versions only had `carLevel` for the whole car, which
// is still the minimum for most parts: see Level().
struct CarSaveData {
  int quantityOwned = 1;
  int carId = 0;
  ResourceType rType = ResourceType::Coin;  // the currency it was bought with
  int carLevel = 0;
  int nosAmount = 0;
  OrderedMap<std::string, CarBonusPart> _appliedBonusParts;  // by part name
  OrderedMap<std::string, int> carPartLevel;

  CarSaveData() = default;
  CarSaveData(int id, int level, ResourceType purchasedCurrency, const std::vector<CarPartInfo>& parts);

  bool InitalizeCarParts();  // from the catalogue, if there are none yet; returns whether anything changed
  int GetBasePartsLevel() const;
  int GetCarBonusPartStars() const;
  int TotalCarLevel() const { return GetBasePartsLevel() + GetCarBonusPartStars(); }
  int GetPartLevelForCarPart(const std::string& partName) const;  // without mods; −1 if there is no such part
  OrderedMap<std::string, int> GetCarPartLevel() const;           // with the stars of mods
  int UpgradeCarPart(const std::string& partName);                // returns the new level
  const CarBonusPart* GetEquippedBonusPart(const std::string& partName) const;
  bool HasBonusPartEquipped(const std::string& partName) const { return GetEquippedBonusPart(partName); }
  void EquipBonusPart(const CarBonusPart& part) { _appliedBonusParts[part.PartName] = part; }  // replaces the old one
  void UpgradeNos() { ++nosAmount; }
  bool ConsumeNos();

 private:
  int Level(const std::string& partName, int stored) const;  // at least `carLevel`, for most parts
};
FIELDS(CarSaveData, quantityOwned, carId, rType, carLevel, nosAmount, _appliedBonusParts, carPartLevel)

// Ids of the packages and packs of keys that the player has bought.
struct PurchasedIAPData {
  std::vector<std::string> purchasedSkuIds;
  bool IsSkuIDAlreadyPurchased(const std::string& skuID) const { return Contains(purchasedSkuIds, skuID); }
  void AddPurchasedSkuID(const std::string& skuID) {
    if (!IsSkuIDAlreadyPurchased(skuID)) purchasedSkuIds.push_back(skuID);
  }
};
FIELDS(PurchasedIAPData, purchasedSkuIds)
