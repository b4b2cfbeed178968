#pragma once
#include <deque>

#include "game/driving/player/cars/CarData.h"
#include "game/shared/core/Singleton.h"

// The one place that knows every car of the game. It reads the built-in catalogue when first asked, and takes over the
// cars of a newer one once the content bundles are there. Parts and the prices of their stars stay the built-in ones.
class CarDataManager : public Singleton<CarDataManager> {
 public:
  std::optional<CarStaticData> staticData;  // none until loaded
  static const CarStaticData* Catalogue() { return Instance()->staticData ? &*Instance()->staticData : nullptr; }
  Event<> OnRemoteCarsLoaded;

  // None when no car has this id. Records stay good for the whole run, also after a merge has replaced them.
  const CarDataInfo* GetCarData(int carId) const;
  std::vector<const CarDataInfo*> GetPlayableCarsOfTier(int tier) const;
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
  void CountStars();  // of the player
  void TryMergeRemoteData();
  void MergeRemoteCarData();
  void TriggerCarBundleDownload();
  int Merge(std::vector<CarDataInfo> remote);  // returns how many cars are new

  std::deque<std::vector<CarDataInfo>> replaced;
  int totalPlayableCars = 0, totalPossibleUpgrades = 0;
  bool _hasAttemptedRemoteMerge = false;
};
