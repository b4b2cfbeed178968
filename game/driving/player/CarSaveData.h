#pragma once
#include "engine/base/OrderedMap.h"
#include "game/driving/player/cars/CarData.h"

// A car that the player owns. Levels are kept part by part; `carLevel` is what older versions kept for the whole car,
// and no part counts as less.
struct CarSaveData {
  int quantityOwned = 1;
  int carId = 0;
  ResourceType rType = ResourceType::Coin;  // what it was bought with
  int carLevel = 0;
  int nosAmount = 0;
  OrderedMap<std::string, CarBonusPart> _appliedBonusParts;  // by part name
  OrderedMap<std::string, int> carPartLevel;

  CarSaveData() = default;
  CarSaveData(int id, int level, ResourceType purchasedCurrency, const std::vector<CarPartInfo>& parts);

  bool InitalizeCarParts();  // from the catalogue; false when the car has its part levels already
  int GetBasePartsLevel() const;
  int GetCarBonusPartStars() const;
  int TotalCarLevel() const { return GetBasePartsLevel() + GetCarBonusPartStars(); }
  int GetPartLevelForCarPart(const std::string& partName) const;  // −1, and logged, when there is no such part
  OrderedMap<std::string, int> GetCarPartLevel() const;           // with the stars of bonus parts
  int UpgradeCarPart(const std::string& partName);                // gives the new level
  const CarBonusPart* GetEquippedBonusPart(const std::string& partName) const;
  bool HasBonusPartEquipped(const std::string& partName) const { return GetEquippedBonusPart(partName); }
  void EquipBonusPart(const CarBonusPart& part) { _appliedBonusParts[part.PartName] = part; }  // in place of another
  void UpgradeNos() { ++nosAmount; }
  bool ConsumeNos();

 private:
  int Level(const std::string& partName, int stored) const;  // the effective one, see `carLevel`
};
FIELDS(CarSaveData, quantityOwned, carId, rType, carLevel, nosAmount, _appliedBonusParts, carPartLevel)

// Products that are sold once.
struct PurchasedIAPData {
  std::vector<std::string> purchasedSkuIds;
  bool IsSkuIDAlreadyPurchased(const std::string& skuID) const { return Contains(purchasedSkuIds, skuID); }
  void AddPurchasedSkuID(const std::string& skuID) {
    if (!IsSkuIDAlreadyPurchased(skuID)) purchasedSkuIds.push_back(skuID);
  }
};
FIELDS(PurchasedIAPData, purchasedSkuIds)
