#pragma once
#include "game/driving/player/CarSaveData.h"
#include "game/driving/player/GameProgressData.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/shared/core/Singleton.h"

namespace StandardModule {
class PlayerStat;
}
namespace Skins {
struct SkinInfo;
}

class PlayerData;
template <class T>
class Saved;

enum class MissionPlayableReason {
  Playable,
  FreePlayable,
  NotEnoughGas,
  NotEnoughDiamond,
  NotEnoughCoin,
  AlreadyCleared,
  CarTierNotMatched,
  UpgradeRequired,
  UpgradeRecommended,
  RequirementNotSatisfied,
  TutorialPickOtherMission,
  MultiplayerPlayable,
  NotEnoughEventAttempts
};

// Where a reward comes from, for analytics: see SourceName() in PlayerInfoRewards.cpp. Only the season pass gives
// skins, and keys from it start the guide to the crates.
struct RewardSource {
  bool racePass = false, rewardedVideo = false, isFCMGranted = false, isQuestReward = false, isCrateReward = false,
       isFreeCrateReward = false, isFreeCrateTutorial = false, isRacePassVipReward = false, isLiveRaceReward = false;
  int crateId = -1, racePassTierNumber = -1;
  std::string gameMode2String;
  bool sendSearchEvent = true;
  const char* CrateName() const;  // for analytics, if a crate gave the reward
};

// Reads and changes what the player owns and has achieved. Until the save data is loaded, it returns defaults and
// changes nothing.
//   PlayerInfo.cpp currencies, startup   PlayerInfoGas.cpp   PlayerInfoMissions.cpp   PlayerInfoRewards.cpp
//   PlayerInfoQueries.cpp owned cars   PlayerInfoCars.cpp   PlayerInfoUpgrades.cpp   PlayerInfoBonusParts.cpp
//   PlayerInfoRacePass.cpp season pass and free roaming   PlayerInfoOffers.cpp   PlayerInfoMigration.cpp
class PlayerInfo : public StrictSingleton<PlayerInfo> {
 public:
  // The parts that mods improve, as named by PartName in CarData.json. RewardSign::OfPart() has an icon for each.
  static constexpr const char* PART_TYPES[] = {"Body", "Brakes", "Engine", "Turbo", "Wheels"};
  // The garage needs a position for each display slot: displayCarPreviewTransforms in
  // content/scenes/garageV2_lightBake.json.
  static constexpr int ONLINE_RACE_GAS_COST = 1, maxEnergy = 10, lowEnergy = 3, NUM_DISPLAY_CAR_SLOTS = 3;
  // PACK_1 is offered first, but its product id is starterpack.02, and that of PACK_2 is starterpack.01. The coins and
  // diamonds are also in content/resources/Data/IapData.json, and pictures of the cars in starter_pack_1.json,
  // starter_pack_2.json and new_shop_popup.json of content/templates/ui.
  static constexpr int NUM_STARTER_PACK_1_BRONZE_KEYS = 350, NUM_STARTER_PACK_1_COINS = 26500,
                       NUM_STARTER_PACK_1_DIAMONDS = 500, STARTER_PACK_1_CAR_ID = 64, NUM_STARTER_PACK_2_COINS = 50000,
                       NUM_STARTER_PACK_2_DIAMONDS = 220, STARTER_PACK_2_CAR_ID = 12, SUBSCRIPTION_BONUS_CAR_ID = 12;
  // Save data contains points, so changing this would change every player's level.
  static constexpr float RACE_PASS_EXPERIENCE_PER_LEVEL = 25;
  static constexpr const char* NOTIFICATION_ID_ENERGY = "Energy";

  float refillTime = 300;   // seconds per unit of gas; refillTimer has no hours
  std::string refillTimer;  // countdown in the top bar
  std::unique_ptr<PlayerData> userData;
  int carUpgradeTotal = 0;  // total level of all owned cars

  // (change, new value)
  using CurrencyEvent = Event<int, int>;
  CurrencyEvent OnUserGasRefilled, OnGasValueChanged, OnCoinValueChanged, OnDiamondValueChanged, OnNosValueChanged,
      OnBronzeKeyValueChanged, OnSilverKeyValueChanged, OnGoldKeyValueChanged, OnRacePassExperienceValueChanged;
  std::array<CurrencyEvent*, 3> KeyEvents() {
    return {&OnBronzeKeyValueChanged, &OnSilverKeyValueChanged, &OnGoldKeyValueChanged};
  }
  struct RacePassItemObtained {
    ResourceType Type = ResourceType::Coin;
    int Quantity = 0;
    std::string SkinGuid;
    int CarId = 0;
    bool IsPremium = false;
    int UnlockedAtTier = 0;
    std::optional<CarBonusPart> BonusPart;
    std::string UniqueId() const { return fmt::format("{}{}{}", NameOf(Type), SkinGuid, CarId); }
  };
  Event<const std::vector<RacePassItemObtained>&> OnRacePassItemClaimed;
  Event<float> OnDistanceTravelledUpdated;  // metres since the last report
  Event<const CarBonusPart&> OnCarBonusPartObtained;
  Event<int> OnCarAcquired;
  Event<int, const std::string&, int> OnCarPartUpgraded;  // car, part, new level
  Event<int, const CarBonusPart&> OnBonusPartApplied;
  Event<const std::string&> OnSkinUnlocked;

  // Raised for higher layers of the game, which open popups, start races and so on.
  static inline Event<ResourceType> OnCannotAfford;                     // the player can't pay for something
  static inline Event<const char* /*currency*/> OnMoneyGained;          // "Coin", "Diamond" or "Energy"
  static inline Event<> OnKeysFromRacePass;                             // starts the guide to the crates
  static inline Event<const SharedMission&> OnMissionChosen;            // before the player pays for it
  static inline Event<const std::string& /*room*/> OnOpponentSearched;  // empty: any room
  static inline Event<> OnSearchCancelled;

  // Startup
  bool MigrateOldSaveData();  // imports save data of older versions; returns false if that failed
  void AddUserDataInitializedCallback(Action<> callback);  // called at once if the save data is loaded
  void ProcessCarData();                                   // recalculates carUpgradeTotal

  // Currencies and simple values
  int Coin() const;
  int Diamond() const;
  int Energy() const;
  int BronzeKey() const;
  int SilverKey() const;
  int GoldKey() const;
  int RacePassExperience() const;
  int EventAttempts() const;
  int CurrentCarId() const;
  int CurrentZoneId() const;
  int LastPlayedZoneIdClip() const;
  int PlayerLevel() const;
  int PlayerTutorialLevel() const;
  int PlayerTutorialBossLevel() const;
  bool PlayerTutorialCoinGranted() const;
  int PlayerZoneCompleteLevel() const;
  int CurrentEventMissionNumber() const;
  bool CurrentEventAttempted() const;
  bool CurrentEventCompleted() const;
  const std::string& Nickname() const;
  bool HasChosenName() const;  // false for a generated guest name
  bool FreeGasGiven() const;
  bool IsZone2UnlockOfferShown() const;
  // By display slot; −1 = empty. The first call selects the cars and saves them.
  std::vector<int> CurrentDisplayCarIds();

  void SetCoin(int value);
  void SetDiamond(int value);
  void SetEnergy(int value);
  void SetEventAttempts(int value);
  void SetBronzeKey(int value);
  void SetSilverKey(int value);
  void SetGoldKey(int value);
  void SetRacePassExperience(int value);
  void SetCurrentCarId(int carId);
  void SetCurrentEventMissionNumber(int number);
  void SetCurrentEventAttempted(bool value);
  void SetCurrentEventCompleted(bool value);
  // The other values are written through `userData`.

  // Gas
  void AddEnergy(int amount, bool reward);  // at most up to a full tank
  void ConsumeEnergy(int amount);
  void ScheduleNotification(int energyToRefill);
  std::string RefillTimer() const { return Energy() >= maxEnergy ? "0:00" : refillTimer; }

  // Missions
  MissionPlayableReason GetMissionPlayableInfo(const MissionData& mission);
  enum class StartType { Normal, Restart, Tutorial };  // for analytics
  void PlayMission(const SharedMission& mission, MissionPlayableReason playableInfo,
                   StartType start = StartType::Normal, const std::string& roomId = {});
  void SendMissionStartEvents(const std::string& type, int missionNumber, ResourceItem missionCost, bool isFree,
                              const std::string& type2 = {}, const std::string& gameMode2 = {},
                              bool isOnlineRace = false);
  void CancelSearch();        // for an opponent
  void RefundMissionStart();  // refunds the last PlayMission(): gas, currency or the event's free attempt
  void OnOnlineRaceStarted(int raceCourseId, int otherPlayerCarId);
  // Returns whether one-time rewards were given.
  bool MissionComplete(int zoneIndex, const MissionData& mission, int playerPosition = 1);
  void AddScaledRewards(const Rewards& rewards, float multiplier);
  static Rewards ScaledRewards(const Rewards& rewards, float multiplier);  // only scales coins and diamonds
  // Returns what a win pays now, and the mission's other rewards.
  std::pair<Rewards, Rewards> GetMissionRewards(const MissionData& mission);
  int GetMissionProgress(int zoneIndex, MissionMarkerType type) const;
  void ResetMissionProgress(int zoneIndex, MissionMarkerType type);
  bool IsMissionComplete(const MissionData& mission) const;
  bool CanPlayMission(const MissionData& mission) const;
  // Only correct after the win has been counted.
  bool IsLastBossMission(int zoneIndex, const MissionData& mission) const;
  bool IsMissionLocked(const MissionData* mission, int zoneId) const;
  int GetMissionUnlocksAtBoss(const MissionData* mission, int zoneId) const;
  static bool IsTutorialShown();  // whether the tutorial is completed
  bool UserCompletedAnyMissions(int zoneIndex) const;
  // For the event of the day: its first attempt is free, and it can only be won once.
  DateTime GetNextMissionFreeTime() const;
  bool IsMissionFreeAttemptOnCooldown() const { return CurrentEventAttempted(); }
  bool IsMissionRewardsOnCooldown() const { return CurrentEventCompleted(); }
  DateTime GetMissionLastAttemptedTimestamp(const MissionData& mission) const;
  bool IsZoneCleared(int zoneId) const;
  int GetMaxPlayableZoneID() const;
  bool IsFreeRoamZoneAvailable(int zone) const;  // implemented in TemporaryZoneUnlocks.cpp
  void UpdateDistanceTravelled(float distanceSinceLastUpdate);
  void IncreaseLevel();

  // Rewards and prices
  bool HasResource(ResourceItem resource) const;
  void SpendResource(ResourceItem resource);        // check HasResource() first
  void AddCurrency(ResourceType type, int change);  // clamped to the range of int
  void AddReward(ResourceType type, int quantity, const RewardSource& source = {});
  void AddRewards(const Rewards& rewards, const RewardSource& source = {});
  void AddRewards(const std::vector<ResourceItem>& rewards, const RewardSource& source = {});
  void CloseRacePassAndTriggerCratesFTUE();

  // Owned cars
  const CarSaveData* FindOwnedCar(int carId) const;  // null if the player doesn't own it
  bool OwnsCar(int carId) const { return FindOwnedCar(carId); }
  bool OwnsAnyCar() const;
  int GetQuantityOfCarOwned(int carId) const;
  int GetCarLevel(int carId) const;
  int GetCurrentCarLevel() const { return GetCarLevel(CurrentCarId()); }
  bool DoesCarHaveBonusPartEquipped(int carId, const std::string& partName) const;
  int GetBonusPartStarsForCar(int carId) const;  // −1 if the player doesn't own the car
  const CarBonusPart* GetEquippedBonusPartForCar(int carId, const std::string& partName) const;
  void AddGeneralInfoToEvent(StandardModule::PlayerStat& e, bool isOnlineRace = false) const;
  std::string GetGenericGameModeInfo(int carId = -1) const;
  // For analytics: "0_0_1_0_0_0_0_0", with one number per currency. Empty if the item isn't a currency.
  static std::string Amounts(ResourceItem item);
  static std::string AllAmounts(const std::vector<ResourceItem>& items);

  // Cars
  bool CanBuyCar(int carId, ResourceType rType) const { return CanPay(carId, rType, 1); }
  bool CanBuyOfferCar(int carId, ResourceType rType) const { return CanPay(carId, rType, CarDataInfo::offerDivisor); }
  // Both take the price without checking the balance: call one of the functions above first. They only differ in what
  // they report to analytics.
  void BuyCar(int carId, ResourceType rType, bool isOnOffer);
  void UnlockCar(int carId, ResourceType rType, bool isOnOffer);
  void GrantFreeCar(const std::vector<int>& carIds);  // a random one that the player doesn't own yet
  std::vector<CarBonusPart> ScrapDuplicatesOfCar(int carId);
  void ChooseCar(int carId);  // if the car is in a display slot, it swaps with the current car
  void SetGarageDisplayCar(int carId, int slotIndex);

  // Upgrades and nitro
  int GetCurrentCarTier() const;
  bool GetOwnsCarInTier(int tierId) const;
  int GetCarPartLevel(int carId, const std::string& partName) const;
  int GetCurrentCarPartLevel(const std::string& partName) const { return GetCarPartLevel(CurrentCarId(), partName); }
  int GetBasePartsLevel(int carId) const;
  std::optional<OrderedMap<std::string, int>> GetPartsLevel(int carId) const;
  std::string GetCurrentCarLevelProgress() const;
  std::string GetCarLevelProgress(int carId) const;  // "2/25"
  bool IsFullyUpgraded(int carId) const;
  int UpgradeCost(int carId, const std::string& partName) const;  // −1 if there is nothing to buy
  bool CanUpgradePart(int carId, const std::string& partName) const;
  bool TryGetCheapestAffordableUpgradePartName(int carId, std::string& partName) const;
  bool CanUpgradeCar(int carId) const {
    std::string part;
    return TryGetCheapestAffordableUpgradePartName(carId, part);
  }
  std::string CheapestPartName(int carId) const;
  void UpgradeCarPart(int carId, const std::string& partName, bool isFCMGranted);
  int NosCost(int carId) const;
  int NosAmount(int carId) const;  // −1 = unlimited
  bool CanPurchaseNos(int carId) const;
  void PurchaseNos(int carId);
  bool ConsumeNos(int carId);

  // Bonus parts and skins
  template <class T>
  using Stacked = std::vector<std::pair<T, int>>;
  static std::optional<CarBonusPart> GenerateUnusedUniversalBonusPart(int tier, CarBonusPartRarity rarity);
  static std::optional<CarBonusPart> GenerateUnusedBonusPartForCar(int carId, CarBonusPartRarity rarity);
  void AddUnusedBonusPart(const std::optional<CarBonusPart>& part, const RewardSource& source,
                          bool isBonusPartFromTutorial);
  Stacked<CarBonusPart> GetUnusedBonusPartsForCar(int carId) const {
    return GetUnusedBonusPartsForCarAndPartName(carId, "");
  }
  Stacked<CarBonusPart> GetUnusedBonusPartsForCarAndPartName(int carId, const std::string& partName) const;
  // Ignores `carId`: returns true even if the part doesn't fit that car.
  bool HasUnusedBonusPartForCarAndType(int carId, const std::string& partName) const;
  void EquipBonusPartForCar(int carId, const CarBonusPart& bonusPart);
  std::vector<std::string> AddSkinRewards(const std::vector<ResourceItem>& rewards, bool isRacePass,
                                          bool isRacePassVipReward, int racePassTierNumber);
  void UnlockSkin(const std::string& skinGuid);

  // Season pass and free roaming
  int GetNumRacePassLevelsCompleted() const {
    return int(float(RacePassExperience()) / RACE_PASS_EXPERIENCE_PER_LEVEL);
  }
  float GetProgressTowardNextRacePassLevel() const;
  bool OwnsRacePassItem(int itemId) const;
  bool CanCaimRacePassItem(int itemId) const;
  // Adds what the player got to `obtainedItems`.
  void ClaimRacePassItem(int itemId, std::vector<RacePassItemObtained>* obtainedItems = nullptr);
  void EraseRacePassProgress();
  OrderedMap<int, std::vector<bool>> GetFreeRoamObjectives();
  int GetFreeRoamRemainingObjectiveSets() const;
  static bool freeRoamObjectiveSetComplete(const std::vector<bool>& objective);
  void CompleteFreeRoamObjectiveSet(int objectiveId);
  void CompleteFreeRoamObjective(int objectiveId, int index);

  // Store purchases, notifications and ratings
  void OfferPurchased(const std::string& skuID, int currency, int premiumCurrency);
  void KeyOfferPurchased(const std::string& skuID, int bronzeKeys, int silverKeys, int goldKeys);
  void StarterPackPurchased(const std::string& productId);
  void AddFreeBonusSubscriptionCar(const std::string& productId);
  std::string SaleSkuToShow() const;  // the package featured in the shop; empty if none
  void ScheduleNotification(int notificationId, const std::string& type);
  void DeleteNotificaiton(int notificationId);
  void Rating();

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(PlayerInfo, Component, refillTime)

  PlayerInfo();
  ~PlayerInfo() override;

 private:
  Routine InitializeUserDataWhenReady();
  void SetBalance(Saved<int>& stored, int old, int value, CurrencyEvent& changed);
  void MigrateAllSaves();
  // Saved immediately, but without raising PlayerDataChanged.
  void ChangeCar(int carId, const std::function<void(CarSaveData&)>& change);
  void AddCar(int carId, ResourceType boughtWith);
  void AddCarOrCopy(int carId, ResourceType boughtWith = ResourceType::Coin);
  static bool UnlimitedGas();  // for testing
  bool CanPay(int carId, ResourceType rType, int divisor) const;
  void Acquire(int carId, ResourceType rType, bool isOnOffer, bool unlocked);
  void ChargeForMission(const MissionData& mission, bool free);
  void RecordPurchase(const std::string& skuID);

  bool _initialized = false;
  struct {
    ResourceItem price;
    bool freeAttempt = false;  // the daily event's
  } startCharge;               // what the last PlayMission() took
  std::vector<Action<>> onInitializedCallback;
  std::vector<CarBonusPart> _partRewards;  // mods that the current claim has given
};
