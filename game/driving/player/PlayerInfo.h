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

// Where a reward comes from. It only changes what is reported to analytics, by the word that SourceName() in
// PlayerInfoRewards.cpp has for it. Only the race pass gives skins, and keys from there lead on to the crates.
struct RewardSource {
  bool racePass = false, rewardedVideo = false, isFCMGranted = false, isQuestReward = false, isCrateReward = false,
       isFreeCrateReward = false, isFreeCrateTutorial = false, isRacePassVipReward = false, isLiveRaceReward = false;
  int crateId = -1, racePassTierNumber = -1;
  std::string gameMode2String;
  bool sendSearchEvent = true;
  const char* CrateName() const;  // in reports; only for what a crate gives
};

// The one place through which the game reads and changes what the player has and how far he is. Until the save files
// are loaded it answers with defaults and changes nothing.
//   PlayerInfo.cpp currencies, start   PlayerInfoGas.cpp   PlayerInfoMissions.cpp   PlayerInfoRewards.cpp
//   PlayerInfoQueries.cpp what is owned   PlayerInfoCars.cpp   PlayerInfoUpgrades.cpp   PlayerInfoBonusParts.cpp
//   PlayerInfoRacePass.cpp and free roaming   PlayerInfoOffers.cpp   PlayerInfoMigration.cpp
class PlayerInfo : public StrictSingleton<PlayerInfo> {
 public:
  // The parts that mods improve, by their PartName in CarData.json. RewardSign::OfPart() has an icon for each.
  static constexpr const char* PART_TYPES[] = {"Body", "Brakes", "Engine", "Turbo", "Wheels"};
  // The garage has a place for each display car:
  // displayCarPreviewTransforms in content/scenes/garageV2_lightBake.json.
  static constexpr int ONLINE_RACE_GAS_COST = 1, maxEnergy = 10, lowEnergy = 3, NUM_DISPLAY_CAR_SLOTS = 3;
  // PACK_1 is offered first, but its id is starterpack.02; that of PACK_2 is starterpack.01.
  // content/resources/Data/IapData.json names the same coins and diamonds. The cars are pictured in
  // starter_pack_1.json, starter_pack_2.json and new_shop_popup.json of content/templates/ui.
  static constexpr int NUM_STARTER_PACK_1_BRONZE_KEYS = 350, NUM_STARTER_PACK_1_COINS = 26500,
                       NUM_STARTER_PACK_1_DIAMONDS = 500, STARTER_PACK_1_CAR_ID = 64, NUM_STARTER_PACK_2_COINS = 50000,
                       NUM_STARTER_PACK_2_DIAMONDS = 220, STARTER_PACK_2_CAR_ID = 12, SUBSCRIPTION_BONUS_CAR_ID = 12;
  // Players' records hold points, so another number moves everybody to another level.
  static constexpr float RACE_PASS_EXPERIENCE_PER_LEVEL = 25;
  static constexpr const char* NOTIFICATION_ID_ENERGY = "Energy";

  float refillTime = 300;   // seconds for one unit of gas; refillTimer shows no hours
  std::string refillTimer;  // the countdown that the top bar shows
  std::unique_ptr<PlayerData> userData;
  int carUpgradeTotal = 0;  // levels of all owned cars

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

  // What he sets off. His record opens no windows and begins no races: those above listen.
  static inline Event<ResourceType> OnMoneyMissing;                   // he asked for what he can't pay
  static inline Event<const char* /*currency*/> OnMoneyGained;        // "Coin", "Diamond" or "Energy"
  static inline Event<> OnKeysFromRacePass;                           // they open crates
  static inline Event<const SharedMission&> OnMissionChosen;          // he is about to pay for it
  static inline Event<const std::string& /*room*/> OnOpponentWanted;  // empty: any room
  static inline Event<> OnSearchCancelled;

  // Start
  bool MigrateOldSaveData();                               // takes over what an older version had stored
  void AddUserDataInitializedCallback(Action<> callback);  // at once when the record is ready
  void ProcessCarData();                                   // counts carUpgradeTotal anew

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
  bool HasChosenName() const;  // rather than that of a guest
  bool FreeGasGiven() const;
  bool IsZone2UnlockOfferShown() const;
  std::vector<int> CurrentDisplayCarIds();  // the first time it also chooses them, and stores that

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
  // The others are written through `userData`.

  // Gas
  void AddEnergy(int amount, bool reward);  // up to a full tank
  void ConsumeEnergy(int amount);
  void ScheduleNotification(int energyToRefill);
  std::string RefillTimer() const { return Energy() >= maxEnergy ? "0:00" : refillTimer; }

  // Missions
  MissionPlayableReason GetMissionPlayableInfo(const MissionData& mission);
  void PlayMission(const SharedMission& mission, MissionPlayableReason playableInfo, bool restart, bool isTutorial,
                   const std::string& roomId = {});
  void SendMissionStartEvents(const std::string& type, int missionNumber, ResourceItem missionCost, bool isFree,
                              const std::string& type2 = {}, const std::string& gameMode2 = {},
                              bool isOnlineRace = false);
  void CancelSearch();   // for an opponent
  void GiveBackStart();  // what the last PlayMission took: gas, money or an event's try
  void OnOnlineRaceStarted(int raceCourseId, int otherPlayerCarId);
  bool MissionComplete(int zoneIndex, const MissionData& mission, int playerPosition = 1);  // true: one-time rewards
  void AddScaledRewards(const Rewards& rewards, float multiplier);
  static Rewards ScaledRewards(const Rewards& rewards, float multiplier);     // only coins and diamonds become less
  std::pair<Rewards, Rewards> GetMissionRewards(const MissionData& mission);  // what this play pays, and the other
  int GetMissionProgress(int zoneIndex, MissionMarkerType type) const;
  void ResetMissionProgress(int zoneIndex, MissionMarkerType type);
  bool IsMissionComplete(const MissionData& mission) const;
  bool CanPlayMission(const MissionData& mission) const;
  bool IsLastBossMission(int zoneIndex, const MissionData& mission) const;  // asked once its success has been counted
  bool IsMissionLocked(const MissionData* mission, int zoneId) const;
  int GetMissionUnlocksAtBoss(const MissionData* mission, int zoneId) const;
  static bool IsTutorialShown();  // the first steps are done
  bool UserCompletedAnyMissions(int zoneIndex) const;
  DateTime GetNextMissionFreeTime() const;  // of the day's event; its first attempt is free and its rewards come once
  bool IsMissionFreeAttemptOnCooldown() const { return CurrentEventAttempted(); }
  bool IsMissionRewardsOnCooldown() const { return CurrentEventCompleted(); }
  DateTime GetMissionLastAttemptedTimestamp(const MissionData& mission) const;
  bool IsZoneCleared(int zoneId) const;
  int GetMaxPlayableZoneID() const;
  bool IsFreeRoamZoneAvailable(int zone) const;  // as TemporaryZoneUnlocks.cpp knows
  void UpdateDistanceTravelled(float distanceSinceLastUpdate);
  void IncreaseLevel();

  // Rewards and prices
  bool HasResource(ResourceItem resource) const;
  void SpendResource(ResourceItem resource);        // callers ask HasResource first
  void AddCurrency(ResourceType type, int change);  // stops at the limits of int; every grant comes through here
  void AddReward(ResourceType type, int quantity, const RewardSource& source = {});
  void AddRewards(const Rewards& rewards, const RewardSource& source = {});
  void AddRewards(const std::vector<ResourceItem>& rewards, const RewardSource& source = {});
  void CloseRacePassAndTriggerCratesFTUE();

  // What is owned
  const CarSaveData* FindOwnedCar(int carId) const;  // none when it is not owned
  bool OwnsCar(int carId) const { return FindOwnedCar(carId); }
  bool OwnsAnyCar() const;
  int GetQuantityOfCarOwned(int carId) const;
  int GetCarLevel(int carId) const;
  int GetCurrentCarLevel() const { return GetCarLevel(CurrentCarId()); }
  bool DoesCarHaveBonusPartEquipped(int carId, const std::string& partName) const;
  int GetBonusPartStarsForCar(int carId) const;  // −1 when it is not owned
  const CarBonusPart* GetEquippedBonusPartForCar(int carId, const std::string& partName) const;
  void AddGeneralInfoToEvent(StandardModule::PlayerStat& e, bool isOnlineRace = false) const;
  std::string GetGenericGameModeInfo(int carId = -1) const;
  // For reports, "0_0_1_0_0_0_0_0": one place for each currency. Empty for what is none.
  static std::string Amounts(ResourceItem item);
  static std::string AllAmounts(const std::vector<ResourceItem>& items);  // several in one text

  // Cars
  bool CanBuyCar(int carId, ResourceType rType) const { return CanPay(carId, rType, 1); }
  bool CanBuyOfferCar(int carId, ResourceType rType) const { return CanPay(carId, rType, CarDataInfo::offerDivisor); }
  // Both take the price whatever he has: callers ask one of the above first. They differ only in what is reported.
  void BuyCar(int carId, ResourceType rType, bool isOnOffer);
  void UnlockCar(int carId, ResourceType rType, bool isOnOffer);
  void GrantFreeCar(const std::vector<int>& carIds);  // one that is not owned yet
  std::vector<CarBonusPart> ScrapDuplicatesOfCar(int carId);
  void ChooseCar(int carId);  // one that comes from a stand changes places with the one that he drove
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
  int UpgradeCost(int carId, const std::string& partName) const;  // −1: there is nothing to buy
  bool CanUpgradePart(int carId, const std::string& partName) const;
  bool TryGetCheapestAffordableUpgradePartName(int carId, std::string& partName) const;
  bool CanUpgradeCar(int carId) const {
    std::string part;
    return TryGetCheapestAffordableUpgradePartName(carId, part);
  }
  std::string CheapestPartName(int carId) const;
  void UpgradeCarPart(int carId, const std::string& partName, bool isFCMGranted);
  int NosCost(int carId) const;
  int NosAmount(int carId) const;  // −1: unlimited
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
  // Whether the part would fit the car is not asked.
  bool HasUnusedBonusPartForCarAndType(int carId, const std::string& partName) const;
  void EquipBonusPartForCar(int carId, const CarBonusPart& bonusPart);
  std::vector<std::string> AddSkinRewards(const std::vector<ResourceItem>& rewards, bool isRacePass,
                                          bool isRacePassVipReward, int racePassTierNumber);
  void UnlockSkin(const std::string& skinGuid);

  // Race pass and free roam
  int GetNumRacePassLevelsCompleted() const {
    return int(float(RacePassExperience()) / RACE_PASS_EXPERIENCE_PER_LEVEL);
  }
  float GetProgressTowardNextRacePassLevel() const;
  bool OwnsRacePassItem(int itemId) const;
  bool CanCaimRacePassItem(int itemId) const;
  void ClaimRacePassItem(int itemId, std::vector<RacePassItemObtained>* obtainedItems = nullptr);  // adds to them
  void EraseRacePassProgress();
  OrderedMap<int, std::vector<bool>> GetFreeRoamObjectives();
  int GetFreeRoamRemainingObjectiveSets() const;
  static bool freeRoamObjectiveSetComplete(const std::vector<bool>& objective);
  void CompleteFreeRoamObjectiveSet(int objectiveId);
  void CompleteFreeRoamObjective(int objectiveId, int index);

  // What was bought in the store, and asking for a rating
  void OfferPurchased(const std::string& skuID, int currency, int premiumCurrency);
  void KeyOfferPurchased(const std::string& skuID, int bronzeKeys, int silverKeys, int goldKeys);
  void StarterPackPurchased(const std::string& productId);
  void AddFreeBonusSubscriptionCar(const std::string& productId);
  std::string SaleSkuToShow() const;  // the package that the shop features, or empty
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
  void SetCounted(Saved<int>& stored, int old, int value, CurrencyEvent& changed);
  void TakeOverOldSaves();
  void ChangeCar(int carId,
                 const std::function<void(CarSaveData&)>& change);  // stored at once, without an announcement
  void AddCar(int carId, ResourceType boughtWith);
  void AddCarOrCopy(int carId, ResourceType boughtWith = ResourceType::Coin);
  static bool UnlimitedGas();  // for trying out
  bool CanPay(int carId, ResourceType rType, int divisor) const;
  void Acquire(int carId, ResourceType rType, bool isOnOffer, bool unlocked);
  void BoughtProduct(const std::string& skuID);

  bool _initialized = false;
  struct {
    ResourceItem price;
    bool freeTry = false;  // of the day's event
  } startCharge;           // what the last PlayMission took
  std::vector<Action<>> onInitializedCallback;
  std::vector<CarBonusPart> _partRewards;  // those of the claim that is going on
};
