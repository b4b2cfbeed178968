#pragma once
#include "game/driving/player/cars/CarData.h"
#include "game/driving/progression/crates/CrateData.h"
#include "game/shared/core/Singleton.h"

struct RewardSource;

// Sells and opens crates. A crate costs keys and contains one random reward: a currency, a mod or a car. The bronze
// crate is free once a day, and so is the first crate that a player ever opens.
class CratesSystem : public StrictSingleton<CratesSystem> {
 public:
  struct CrateRewardInstance {
    CrateRewardTypes RewardType = CrateRewardTypes::Coin;
    int CarId = -1;                         // −1 = no car
    std::optional<CarBonusPart> BonusPart;  // empty if it wasn't a mod
  };
  using ObtainedRewards = std::vector<std::pair<CrateRewardInstance, int /*quantity*/>>;

  Event<int /*crate*/> OnCratePurchased;  // bought or opened for free
  Event<int /*crate*/, const ObtainedRewards&> OnCrateRewardsReceived;

  bool IsCratesUnlocked() const;                           // if so, the garage has a button for crates
  bool IsQuestsDataReady() const { return _initialized; }  // despite its name, for the data of the crates
  std::vector<CrateData> GetAllAvailableCrates() const { return _crateData; }
  bool GetCrateData(int crateId, CrateData& crateData) const;  // logs an error and returns false if there is none

  bool IsFreeCrateAvailable(int crateId) const;  // once per UTC day, and only for the bronze crate
  void OpenFreeCrate(int crateId);               // check IsFreeCrateAvailable() first
  bool CanBuyCrate(int crateId) const;
  bool CanBuyCrate(const CrateData& crateData) const;
  void BuyCrate(int crateId, bool isFree);  // takes keys unless it is free; does nothing if there are too few
  void BuyCrate(const CrateData& crateData, bool isFree);
  void OpenCrate(int crateId, bool isFree);  // takes no keys; `isFree` is for analytics
  void OpenCrate(const CrateData& crateData, bool isFree, bool isTutorialCrate);

  void OnCreate() override;
  MEMBERS(CratesSystem, Component, OpenFreeCrate)

 private:
  void Initialize();
  static bool CanPayFor(const CrateData& crateData);
  CrateRewardInstance AddReward(const CrateData& crateData, int rewardIndex, const RewardSource& source);
  static std::optional<CarBonusPart> AddUnusedBonusPartReward(CarBonusPartRarity rarity, const CrateData& crateData,
                                                              const RewardSource& source);
  static int AddCarReward(int tier, float duplicateProbability, const std::vector<int>& excludedCars,
                          const RewardSource& source);

  std::vector<CrateData> _crateData;
  bool _initialized = false;
};
