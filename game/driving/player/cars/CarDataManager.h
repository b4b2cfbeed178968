#pragma once
#include <deque>

#include "game/driving/player/cars/CarData.h"
#include "game/shared/core/Singleton.h"

// Provides the data of all cars. It starts with the built-in catalogue, and takes over the cars of a newer, remote one
// once the content bundles are loaded. Parts and upgrade prices always come from the built-in catalogue.
class CarDataManager : public Singleton<CarDataManager> {
 public:
  std::optional<CarStaticData> staticData;  // empty until loaded
  static const CarStaticData* Catalogue() { return Instance()->staticData ? &*Instance()->staticData : nullptr; }
  Event<> OnRemoteCarsLoaded;

  // Null if there is no car with this id. The pointer stays valid for the whole run, even if a merge replaces the data.
  const CarDataInfo* GetCarData(int carId) const;
  std::vector<const CarDataInfo*> GetPlayableCarsOfTier(int tier) const;
  // Bundled cars are those whose models are downloaded on demand.
  bool HasBundledCars() const { return !GetBundledCars().empty(); }
  std::vector<const CarDataInfo*> GetBundledCars() const;
  int TotalPlayableCars() const { return totalPlayableCars; }
  int TotalPossibleUpgrades() const { return totalPossibleUpgrades; }

  void MergeCarData(const std::string& json);
  void OnCreate() override;
  MEMBERS(CarDataManager, Component)

 private:
  void LoadData();
  void CalculateCarStats();
  void CountStars();          // updates PlayerInfo::carUpgradeTotal
  void TryMergeRemoteData();  // cars and skins
  void MergeRemoteCarData();  // does nothing the second time
  void TriggerCarBundleDownload();
  int ReplaceCars(std::vector<CarDataInfo> remote);  // returns how many cars are new

  std::deque<std::vector<CarDataInfo>> replaced;  // by a merge; kept because pointers to these cars must stay valid
  int totalPlayableCars = 0, totalPossibleUpgrades = 0;
  bool _hasAttemptedRemoteMerge = false;
};
