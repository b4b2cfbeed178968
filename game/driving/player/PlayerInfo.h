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

// Whether the player can start a mission now, and if not, why.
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

// Where a reward comes from, for analytics: see SourceName() in PlayerInfoRewards.cpp. The season pass is treated
// differently in the game, too: only this source gives skins, and keys from it start the guide to the crates.
struct RewardSource {
  bool racePass = false;  // the season pass
  bool rewardedVideo = false;
  bool isFCMGranted = false;  // a push message
  bool isQuestReward = false;
  bool isCrateReward = false;  // also set for free crates
  bool isFreeCrateReward = false;
  bool isFreeCrateTutorial = false;
  bool isRacePassVipReward = false;  // from the premium track of the season pass
  bool isLiveRaceReward = false;
  int crateId = -1;
  int racePassTierNumber = -1;    // level of the season pass
  std::string gameMode2String;    // replaces the reward's description in the report
  bool sendSearchEvent = true;    // whether to report the reward; mods are always reported
  const char* CrateName() const;  // for analytics, if a crate gave the reward
};

// Reads and changes what the player owns and has achieved. Until the save data is loaded, it returns defaults and
// changes nothing.
//
// Some names differ from the game's texts: Energy is gas, the currency that missions cost. Nos is nitro. A bonus part
// is a mod, which improves one part of a car. An event attempt pays for the event of the day. A car's level is its
// number of stars, and its tier is the zone that it is made for.
//
// Most groups of functions below have a source of their own, such as PlayerInfoGas.cpp. Those about owned cars are in
// PlayerInfoQueries.cpp, and those about buying and choosing cars in PlayerInfoCars.cpp.
class PlayerInfo : public StrictSingleton<PlayerInfo> {
 public:
  // The parts that mods improve, as named by PartName in CarData.json. RewardSign::OfPart() has an icon for each.
  static constexpr const char* PART_TYPES[] = {"Body", "Brakes", "Engine", "Turbo", "Wheels"};
  static constexpr int ONLINE_RACE_GAS_COST = 1;
  static constexpr int maxEnergy = 10;  // a full tank; rewards may overfill it
  static constexpr int lowEnergy = 3;   // this much gas or less counts as low
  // The garage needs a position for each display slot: displayCarPreviewTransforms in
  // content/scenes/garageV2_lightBake.json.
  static constexpr int NUM_DISPLAY_CAR_SLOTS = 3;
  // Starter packs. The coins and diamonds are also in content/resources/Data/IapData.json, and pictures of the cars in
  // starter_pack_1.json, starter_pack_2.json and new_shop_popup.json of content/templates/ui.
  // Pack 1 is offered first, but its product id is starterpack.02.
  static constexpr int NUM_STARTER_PACK_1_BRONZE_KEYS = 350;
  static constexpr int NUM_STARTER_PACK_1_COINS = 26500;
  static constexpr int NUM_STARTER_PACK_1_DIAMONDS = 500;
  static constexpr int STARTER_PACK_1_CAR_ID = 64;
  // Pack 2 has the product id starterpack.01.
  static constexpr int NUM_STARTER_PACK_2_COINS = 50000;
  static constexpr int NUM_STARTER_PACK_2_DIAMONDS = 220;
  static constexpr int STARTER_PACK_2_CAR_ID = 12;
  static constexpr int SUBSCRIPTION_BONUS_CAR_ID = 12;
  // Save data only contains experience points, so changing this would change every player's level.
  static constexpr float RACE_PASS_EXPERIENCE_PER_LEVEL = 25;
  static constexpr const char* NOTIFICATION_ID_ENERGY = "Energy";

  float refillTime = 300;  // seconds per unit of gas; less than an hour, since refillTimer only has minutes and seconds
  std::string refillTimer;               // time until the next unit of gas, "04:59"
  std::unique_ptr<PlayerData> userData;  // null until the save data is loaded
  int carUpgradeTotal = 0;               // stars of all owned cars together

  // Arguments: the change, and the new value. OnNosValueChanged is only raised when nitro is used, not when it is
  // bought. OnUserGasRefilled is raised before OnGasValueChanged when the player refills gas in PopupAskGas. It passes
  // the refill minus the gas so far, and the refill.
  using CurrencyEvent = Event<int, int>;
  CurrencyEvent OnUserGasRefilled, OnGasValueChanged, OnCoinValueChanged, OnDiamondValueChanged, OnNosValueChanged,
      OnBronzeKeyValueChanged, OnSilverKeyValueChanged, OnGoldKeyValueChanged, OnRacePassExperienceValueChanged;
  std::array<CurrencyEvent*, 3> KeyEvents() {
    return {&OnBronzeKeyValueChanged, &OnSilverKeyValueChanged, &OnGoldKeyValueChanged};
  }

  // A reward that the player has claimed from the season pass.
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
  Event<int> OnCarAcquired;                               // car
  Event<int, const std::string&, int> OnCarPartUpgraded;  // car, part, new level
  Event<int, const CarBonusPart&> OnBonusPartApplied;     // car, mod
  Event<const std::string&> OnSkinUnlocked;

  // Raised for higher layers of the game, which open popups, start races and so on.
  static inline Event<ResourceType> OnCannotAfford;             // the currency that the player has too little of
  static inline Event<const char* /*currency*/> OnMoneyGained;  // "Coin", "Diamond" or "Energy"
  static inline Event<> OnKeysFromRacePass;                     // starts the guide to the crates
  static inline Event<const SharedMission&> OnMissionChosen;    // before the player pays for the mission
  // The player searches for an opponent, in this room only or, if the name is empty, in any room.
  static inline Event<const std::string& /*room*/> OnOpponentSearched;
  static inline Event<> OnSearchCancelled;

  // Startup
  bool MigrateOldSaveData();  // imports save data of older versions; returns false if that failed
  // Calls `callback` as soon as the save data is loaded, or at once if it already is.
  void AddUserDataInitializedCallback(Action<> callback);
  void ProcessCarData();  // recalculates carUpgradeTotal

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
  int LastPlayedZoneIdClip() const;  // the last zone whose welcome was shown or isn't needed; −1 = none
  int PlayerLevel() const;
  int PlayerTutorialLevel() const;         // a step of FirstSteps
  int PlayerTutorialBossLevel() const;     // above 0 once the boss of the tutorial is beaten
  bool PlayerTutorialCoinGranted() const;  // whether the player got the diamonds for their first car
  int PlayerZoneCompleteLevel() const;     // number of zones that were completed
  int CurrentEventMissionNumber() const;
  bool CurrentEventAttempted() const;
  bool CurrentEventCompleted() const;
  const std::string& Nickname() const;
  bool HasChosenName() const;  // false for a generated guest name
  bool FreeGasGiven() const;   // whether the player has had their only free refill
  bool IsZone2UnlockOfferShown() const;
  // The cars beside the current one in the garage, by display slot; −1 = empty. The first call selects the cars and
  // saves them.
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
  // Other values are written through `userData`.
  static PlayerData* DataIfLoaded();  // `userData` of the player, or null

  // Gas
  void AddEnergy(int amount, bool reward);  // up to a full tank; `reward` also raises OnUserGasRefilled
  void ConsumeEnergy(int amount);           // the tutorial costs none
  // Schedules the notification that the tank is full again. 0 only cancels the previous one.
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
  // Counts the mission as completed, and gives its rewards. Returns whether those were the one-time rewards.
  bool MissionComplete(int zoneIndex, const MissionData& mission, int playerPosition = 1);
  void AddScaledRewards(const Rewards& rewards, float multiplier);
  static Rewards ScaledRewards(const Rewards& rewards, float multiplier);  // only scales coins and diamonds
  // Returns the rewards for the next win, then the others. The first win gives the one-time rewards, any later one the
  // usual rewards.
  std::pair<Rewards, Rewards> GetMissionRewards(const MissionData& mission);
  int GetMissionProgress(int zoneIndex, MissionMarkerType type) const;
  void ResetMissionProgress(int zoneIndex, MissionMarkerType type);
  bool IsMissionComplete(const MissionData& mission) const;
  bool CanPlayMission(const MissionData& mission) const;
  // Whether the player has won all missions of this type in the zone. Call this after MissionComplete().
  bool IsLastBossMission(int zoneIndex, const MissionData& mission) const;
  bool IsMissionLocked(const MissionData* mission, int zoneId) const;
  int GetMissionUnlocksAtBoss(const MissionData* mission, int zoneId) const;  // boss races that must be won first
  static bool IsTutorialShown();                                              // whether the tutorial is completed
  bool UserCompletedAnyMissions(int zoneIndex) const;
  // For the event of the day. The first attempt is free, and the event can only be won once.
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
  // `quantity` has the meaning of ResourceItem::value: for a car, it is the car's id.
  void AddReward(ResourceType type, int quantity, const RewardSource& source = {});
  void AddRewards(const Rewards& rewards, const RewardSource& source = {});
  void AddRewards(const std::vector<ResourceItem>& rewards, const RewardSource& source = {});
  void CloseRacePassAndTriggerCratesFTUE();  // raises OnKeysFromRacePass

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
  std::string GetGenericGameModeInfo(int carId = -1) const;  // car, skin and mods, for analytics; −1 = the current car
  // For analytics: "0_0_1_0_0_0_0_0", with one number per currency. Empty if the item isn't a currency.
  static std::string Amounts(ResourceItem item);
  static std::string AllAmounts(const std::vector<ResourceItem>& items);

  // Buying and choosing cars
  bool CanBuyCar(int carId, ResourceType rType) const { return CanPay(carId, rType, 1); }
  bool CanBuyOfferCar(int carId, ResourceType rType) const { return CanPay(carId, rType, CarDataInfo::offerDivisor); }
  // BuyCar() and UnlockCar() take the price without checking the balance, so call CanBuyCar() or CanBuyOfferCar()
  // first. The two only differ in what they report to analytics.
  void BuyCar(int carId, ResourceType rType, bool isOnOffer);
  void UnlockCar(int carId, ResourceType rType, bool isOnOffer);
  void GrantFreeCar(const std::vector<int>& carIds);  // a random one that the player doesn't own yet
  // Replaces each spare copy of the car with a mod, and returns the mods.
  std::vector<CarBonusPart> ScrapDuplicatesOfCar(int carId);
  void ChooseCar(int carId);  // if the car is in a display slot, it swaps with the current car
  void SetGarageDisplayCar(int carId, int slotIndex);

  // Upgrades and nitro
  int GetCurrentCarTier() const;
  bool GetOwnsCarInTier(int tierId) const;
  int GetCarPartLevel(int carId, const std::string& partName) const;
  int GetCurrentCarPartLevel(const std::string& partName) const { return GetCarPartLevel(CurrentCarId(), partName); }
  int GetBasePartsLevel(int carId) const;  // without the stars of mods
  // By part name, with the stars of mods. Empty if the player doesn't own the car.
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
  std::string CheapestPartName(int carId) const;  // even if the player can't afford it
  void UpgradeCarPart(int carId, const std::string& partName, bool isFCMGranted);
  int NosCost(int carId) const;
  int NosAmount(int carId) const;  // −1 = unlimited
  bool CanPurchaseNos(int carId) const;
  void PurchaseNos(int carId);
  bool ConsumeNos(int carId);

  // Bonus parts (mods) and skins. An unused part is one that the player owns but hasn't fitted to a car.
  template <class T>
  using Stacked = std::vector<std::pair<T, int>>;  // different items, with the number of each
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
  // Unlocks a skin for each reward of that type. Returns their guids, or empty ones once the player has all skins.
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
  void EraseRacePassProgress();  // back to level 1, with nothing claimed
  // Which objects the player has found, by the id of their set (`objectiveId` below)
  OrderedMap<int, std::vector<bool>> GetFreeRoamObjectives();
  int GetFreeRoamRemainingObjectiveSets() const;
  static bool freeRoamObjectiveSetComplete(const std::vector<bool>& objectives);
  void CompleteFreeRoamObjectiveSet(int objectiveId);
  void CompleteFreeRoamObjective(int objectiveId, int index);

  // Store purchases, notifications and ratings
  void OfferPurchased(const std::string& skuID, int currency, int premiumCurrency);
  void KeyOfferPurchased(const std::string& skuID, int bronzeKeys, int silverKeys, int goldKeys);
  void StarterPackPurchased(const std::string& productId);
  void AddFreeBonusSubscriptionCar(const std::string& productId);
  std::string SaleSkuToShow() const;  // the package featured in the shop; empty if none
  void ScheduleNotification(int notificationId, const std::string& type);  // only stores it; nothing reads it so far
  void DeleteNotificaiton(int notificationId);
  void Rating();  // asks the player to rate the game

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(PlayerInfo, Component, refillTime)

  PlayerInfo();
  ~PlayerInfo() override;

 private:
  Routine InitializeUserDataWhenReady();
  void SetBalance(Saved<int>& stored, int old, int value, CurrencyEvent& changed);
  void MigrateAllSaves();
  // Changes the save data of an owned car. It is saved immediately, but without raising PlayerDataChanged.
  void ChangeCar(int carId, const std::function<void(CarSaveData&)>& change);
  void AddCar(int carId, ResourceType boughtWith);
  void AddCarOrCopy(int carId, ResourceType boughtWith = ResourceType::Coin);
  static bool UnlimitedGas();  // included in some subscriptions
  bool CanPay(int carId, ResourceType rType, int divisor) const;
  void Acquire(int carId, ResourceType rType, bool isOnOffer, bool unlocked);  // for BuyCar() and UnlockCar()
  void ChargeForMission(const MissionData& mission, bool free);
  void RecordPurchase(const std::string& skuID);

  bool _initialized = false;
  struct {
    ResourceItem price;
    bool freeAttempt = false;  // at the event of the day
  } startCharge;               // what the last PlayMission() took from the player
  std::vector<Action<>> onInitializedCallback;
  std::vector<CarBonusPart> _partRewards;  // mods that the current claim has given
};
