// Options for what the player owns, and for progress.
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/progression/crates/CratesButton.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/quests/QuestsSystemBase.h"
#include "game/driving/shop/PurchaseItemController.h"
#include "game/driving/tutorial/CratesFTUE.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/tester/SROptions.h"

namespace {

PlayerInfo& Player() { return *PlayerInfo::Instance(); }

void GiveMoney(int coins, int diamonds) { Player().OfferPurchased(/*skuID*/ "", coins, diamonds); }
void Spend(ResourceType type, int amount) { Player().SpendResource({type, amount}); }

void RemoveCar(int id, const char* name) {
  bool owned = false;
  Player().userData->ownedCars.Change([&](std::vector<CarSaveData>& cars) {
    owned = std::erase_if(cars, [&](const CarSaveData& car) { return car.carId == id; }) > 0;
    return owned;  // false: there is nothing to save
  });
  if (owned)
    Log("Removed {} (car ID {}) from player collection", name, id);
  else
    Log("{} (car ID {}) not found in player collection", name, id);
}

CarBonusPart RandomPart() {
  const auto& names = PlayerInfo::PART_TYPES;
  return {.PartName = names[Random::Range(0, int(std::size(names)))], .NumStars = 1};
}

constexpr int lastZone = MissionDataManager::MaxZoneCount - 1;

// `zone` counts from 0, but players see it counting from 1.
void GoToZone(int zone) {
  Player().userData->currentZoneId = zone;
  Log("Set CurrentZoneId to {}", zone);
}

bool IsPlayingMission() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (game && game->gameState == GameState::IN_PLAYING && game->currentMissionData) return true;
  LogWarning("[SRDebug] no mission is played");
  return false;
}

void ClearDailyFlag(const char* key) { SaveFileManager::GetSaveFile("CarSave").Set(key, false, /*forceSave*/ true); }

}  // namespace

// The names of saved values in this class have to match those in PlayerData.h, ModsFTUE.cpp, QuestsButton.cpp and
// StarterPackScreenManager.cpp. Otherwise its options reset nothing.
class EconomyOptions : public OptionGroup {
 public:
  // Currencies and keys
  void AddLotsOfGold() { GiveMoney(100'000, 0); }
  void AddLotsOfDiamonds() { GiveMoney(0, 10'000); }
  void AddCoins(int amount) {
    amount = std::clamp(amount, 1, 999'999);
    GiveMoney(amount, 0);
    Log("Added {} coins", amount);
  }
  void AddDiamonds(int amount) {
    amount = std::clamp(amount, 1, 99'999);
    GiveMoney(0, amount);
    Log("Added {} diamonds", amount);
  }
  void AddLotsOfEventAttempts() {
    if (auto* shop = Find<PurchaseItemController>(Inactive::Include)) shop->PurchaseEventAttempts(10, /*productID*/ "");
  }
  void Add100BronzeKeys() { Player().AddReward(ResourceType::BronzeKey, 100); }
  void Add50SilverKeys() { Player().AddReward(ResourceType::SilverKey, 50); }
  void Add10GoldKeys() { Player().AddReward(ResourceType::GoldKey, 10); }
  void AddTonsOfKeys() {
    for (const ResourceType key : {ResourceType::BronzeKey, ResourceType::SilverKey, ResourceType::GoldKey})
      Player().AddReward(key, 1000);
  }
  void ResetCoin() {
    Spend(ResourceType::Coin, Player().Coin());
    Log("[SRDebug] Reset coins to 0");
  }
  void ResetDiamond() {
    Spend(ResourceType::Diamond, Player().Diamond());
    Log("[SRDebug] Reset diamonds to 0");
  }
  void ResetAllCurrency() {
    Spend(ResourceType::Coin, Player().Coin());
    Spend(ResourceType::Diamond, Player().Diamond());
  }
  void ResetEventAttempts() { Spend(ResourceType::EventAttempt, Player().EventAttempts()); }
  void ResetBronzeKey() {
    Spend(ResourceType::BronzeKey, Player().BronzeKey());
    Log("[SRDebug] Reset bronze keys to 0");
  }
  void ResetSilverKey() {
    Spend(ResourceType::SilverKey, Player().SilverKey());
    Log("[SRDebug] Reset silver keys to 0");
  }
  void ResetGoldKey() {
    Spend(ResourceType::GoldKey, Player().GoldKey());
    Log("[SRDebug] Reset gold keys to 0");
  }

  // Cars
  void AddE30() { Player().AddReward(ResourceType::Car, 0); }
  void AddAllCars() {
    const CarStaticData* catalogue = CarDataManager::Catalogue();
    if (!catalogue || !PlayerInfo::Available() || !Player().userData)
      return LogError("CarDataManager, PlayerInfo, or car data is not available");
    int added = 0, skipped = 0;
    Player().userData->ownedCars.Change([&](std::vector<CarSaveData>& cars) {
      for (const CarDataInfo& car : catalogue->CarsData) {
        if (car.Npc) continue;
        if (std::ranges::any_of(cars, [&](const CarSaveData& owned) { return owned.carId == car.Id; })) {
          ++skipped;
          continue;
        }
        cars.emplace_back(car.Id, /*level*/ 0, ResourceType::Coin, catalogue->CarUpgrade);
        ++added;
      }
    });
    if (added)
      Log("Added {} cars to player collection (skipped {} already owned)", added, skipped);
    else
      Log("No new cars to add (skipped {} already owned)", skipped);
  }
  void RemoveR34() { RemoveCar(PlayerInfo::STARTER_PACK_1_CAR_ID, "R34"); }
  void Remove911() { RemoveCar(PlayerInfo::STARTER_PACK_2_CAR_ID, "911"); }
  void RemoveStarterPackCars() {
    RemoveR34();
    Remove911();
    Log("Removed both starter pack cars (R34 and 911)");
  }
  void SetDisplayCars() {
    constexpr int shown[] = {0, 1, 105};  // there is no car 105, so the third display slot stays empty
    Player().userData->currentDisplayCarIds = std::vector<int>(std::begin(shown), std::end(shown));
    for (int slot = 0; slot < int(std::size(shown)); ++slot) Player().SetGarageDisplayCar(shown[slot], slot);
  }
  void UpgradeAllCars() {
    constexpr int rounds = 10;
    const CarStaticData* catalogue = CarDataManager::Catalogue();
    if (!catalogue) return;
    for (const CarDataInfo& car : catalogue->CarsData)
      for (int i = 0; i < rounds && Player().OwnsCar(car.Id) && Player().CanUpgradeCar(car.Id); ++i)
        for (const CarPartInfo& part : catalogue->CarUpgrade)
          if (Player().CanUpgradePart(car.Id, part.PartName))
            Player().UpgradeCarPart(car.Id, part.PartName, /*isFCMGranted*/ false);
  }
  void AddRandomOneStarBonusPartForCurrentCar() {
    CarBonusPart part = RandomPart();
    part.ValidCarIds = {Player().CurrentCarId()};
    Player().AddUnusedBonusPart(part, {}, /*isBonusPartFromTutorial*/ false);
    Log("Added bonus part for car with id: {}. part type: {}.", Player().CurrentCarId(), part.PartName);
  }
  void AddRandomUniversalOneStarPartForTier1() {
    CarBonusPart part = RandomPart();
    part.ValidForAllCarsOfTier = 1;
    Player().AddUnusedBonusPart(part, {}, /*isBonusPartFromTutorial*/ false);
    Log("Added universal bonus part. part type: {}.", part.PartName);
  }

  // Zones, missions and guides
  void UnlockCurrentZone() {  // marks the bosses of all earlier zones as beaten
    const int zone = Player().CurrentZoneId(), boss = int(MissionMarkerType::Boss);
    Player().userData->playerZoneCompleteLevel = std::max(Player().PlayerZoneCompleteLevel(), zone);
    Player().userData->gameProgress.Change([&](GameProgressData& progress) {
      for (int earlierZone = 0; earlierZone < zone; ++earlierZone) {
        const int bosses = MissionDataManager::Instance()->GetMaxMissionCount(earlierZone, MissionMarkerType::Boss);
        while (progress.GetMissionProgress(earlierZone, boss) < bosses) progress.MissionComplete(earlierZone, boss);
      }
    });
  }
  void SetZoneId2() { GoToZone(2); }
  void SetZoneId3() { GoToZone(3); }
  void SetZoneId4() { GoToZone(4); }
  void SetZoneId5() { GoToZone(5); }
  void SetZoneId(int zoneId) { GoToZone(std::clamp(zoneId, 0, lastZone)); }
  void CompleteCurrentLevel() {
    if (IsPlayingMission()) GameplayManager::Instance()->MissionComplete(/*floor*/ 0, /*distance*/ 0);
  }
  void FailCurrentLevel() {
    if (IsPlayingMission())
      GameplayManager::Instance()->FailMission(GameEndReason::Fallen, /*speed*/ 0, /*floor*/ 0, /*distance*/ 0);
  }
  void SkipTutorial() {
    if (GameplayManager::IsTutorialShown()) return;  // it is completed already
    PlayerData& player = *Player().userData;
    player.currentZoneId = 1;
    player.playerTutorialLevel = FirstSteps::Done;
    player.playerTutorialBossLevel = 1;
    CompleteCurrentLevel();
  }
  void ResetCratesTutorial() { CratesFTUE::SetHasCratesTutorialBeenShown(false); }
  void StartCratesTutorial() {
    const std::string scene = Scene::Active()->name;
    Log("[SRDebug] Current scene: {}", scene);
    CratesFTUE* guide = Find<CratesFTUE>(Inactive::Include);
    if (!guide)
      return LogError(
          "[SRDebug] Could not find CratesFTUE component in scene '{}'. Make sure you're in the garage scene and the "
          "CratesFTUE component exists.",
          scene);
    Log("[SRDebug] Found CratesFTUE on object: {} (active: {})", guide->object->name, guide->object->Active());
    if (!guide->object->Active()) {
      guide->object->SetActive(true);
      Log("[SRDebug] Activated the tutorial's object");
    }
    if (auto* button = Find<CratesButton>(Inactive::Include); button && !button->object->Active()) {
      button->object->SetActive(true);
      Log("[SRDebug] Activated CratesButton for tutorial");
    }
    QvPrefs::SetBool("_hasModsTutorialBeenShown", true);
    Log("[SRDebug] Set ModsTutorialBeenShown to true (required for crates unlock)");
    ResetCratesTutorial();
    Log("[SRDebug] Reset HasCratesTutorialBeenShown to false");
    Log("[SRDebug] GameplayManager.IsTutorialShown: {}", GameplayManager::IsTutorialShown());
    if (const CratesSystem* crates = CratesSystem::IfAvailable())
      Log("[SRDebug] CratesSystem.IsCratesUnlocked(): {}", crates->IsCratesUnlocked());
    else
      LogWarning("[SRDebug] CratesSystem.Instance is null");
    guide->StartTutorialPhase1();
  }
  void ResetModsTutorial() { QvPrefs::SetBool("_hasModsTutorialBeenShown", false); }

  // Season pass, quests, events and popups
  void Add100RacePassXP() { Player().SetRacePassExperience(Player().RacePassExperience() + 100); }
  void Add10RacePassXP() { Player().SetRacePassExperience(Player().RacePassExperience() + 10); }
  void ResetRacePass() {
    if (auto* pass = RacePassDataManager::IfAvailable()) pass->RacePassSeasonReset(pass->GetLastLoadedRacePassSeason());
  }
  void ResetQuests() {
    if (auto* quests = QuestsSystemBase::IfAvailable()) quests->ResetQuests();
  }
  void ResetQuestRewardsReminderPopup() { QvPrefs::DeleteKey("_lastQuestReminderPopupTime"); }
  void ResetDailyEventRewards() { ClearDailyFlag("completedCurrentEventMission"); }
  void ResetEventDailyFreeAttempt() { ClearDailyFlag("attemptedCurrentEventMission"); }
  void ResetStarterPackPopups() {
    for (const char* key :
         {"_wasStarterPack1Purchased", "_wasStarterPack1Shown", "_wasStarterPack2Purchased", "_wasStarterPack2Shown"})
      QvPrefs::SetBool(key, false);
  }

  MEMBERS(EconomyOptions, OptionGroup, AddLotsOfGold, AddLotsOfDiamonds, AddCoins, AddDiamonds, AddLotsOfEventAttempts,
          Add100BronzeKeys, Add50SilverKeys, Add10GoldKeys, AddTonsOfKeys, ResetCoin, ResetDiamond, ResetAllCurrency,
          ResetEventAttempts, ResetBronzeKey, ResetSilverKey, ResetGoldKey, AddE30, AddAllCars, RemoveR34, Remove911,
          RemoveStarterPackCars, SetDisplayCars, UpgradeAllCars, AddRandomOneStarBonusPartForCurrentCar,
          AddRandomUniversalOneStarPartForTier1, UnlockCurrentZone, SetZoneId2, SetZoneId3, SetZoneId4, SetZoneId5,
          SetZoneId, CompleteCurrentLevel, FailCurrentLevel, SkipTutorial, ResetCratesTutorial, StartCratesTutorial,
          ResetModsTutorial, Add100RacePassXP, Add10RacePassXP, ResetRacePass, ResetQuests,
          ResetQuestRewardsReminderPopup, ResetDailyEventRewards, ResetEventDailyFreeAttempt, ResetStarterPackPopups)
};
REGISTER(EconomyOptions)

namespace {

const OptionsOf<EconomyOptions> economy({
    {"AddLotsOfGold", "Currency - Add", "Add 100,000 gold coins to player wallet"},
    {"AddLotsOfDiamonds", "Currency - Add", "Add 10,000 diamonds to player wallet"},
    {"AddCoins", "Currency - Add Flexible", "Add custom amount of coins to player wallet (1-999999)", 1, 999'999},
    {"AddDiamonds", "Currency - Add Flexible", "Add custom amount of diamonds to player wallet (1-99999)", 1, 99'999},
    {"AddLotsOfEventAttempts", "Currency - Add", "Add 10 event attempts to player account"},
    {"Add100BronzeKeys", "Currency - Keys", "Add 100 Bronze Keys for opening crates"},
    {"Add50SilverKeys", "Currency - Keys", "Add 50 Silver Keys for opening crates"},
    {"Add10GoldKeys", "Currency - Keys", "Add 10 Gold Keys for opening crates"},
    {"AddTonsOfKeys", "Currency - Keys", "Add 1000 of each key type (Bronze, Silver, Gold)"},
    {"ResetCoin", "Currency - Reset", "Reset coins to zero"},
    {"ResetDiamond", "Currency - Reset", "Reset diamonds to zero"},
    {"ResetAllCurrency", "Currency - Reset", "Reset ALL currency (coins and diamonds) to zero"},
    {"ResetEventAttempts", "Currency - Reset", "Reset event attempts to zero"},
    {"ResetBronzeKey", "Currency - Reset Keys", "Reset Bronze Keys to zero"},
    {"ResetSilverKey", "Currency - Reset Keys", "Reset Silver Keys to zero"},
    {"ResetGoldKey", "Currency - Reset Keys", "Reset Gold Keys to zero"},
    {"AddE30", "Car Collection - Add Specific Cars"},
    {"AddAllCars", "Car Collection - Add Specific Cars", "Add ALL playable cars to player's garage (excludes NPCs)"},
    {"RemoveR34", "Car Collection - Remove Specific Cars", "Remove R34 (Car ID 64) from player's garage"},
    {"Remove911", "Car Collection - Remove Specific Cars", "Remove 911 (Car ID 12) from player's garage"},
    {"RemoveStarterPackCars", "Car Collection - Remove Specific Cars",
     "Remove both starter pack cars (R34 and 911) from garage"},
    {"SetDisplayCars", "Car Collection - Display Setup", "Set up specific cars for garage display (Cars 0, 1, 105)"},
    {"UpgradeAllCars", "Car Collection - Upgrades", "Upgrade ALL owned cars to maximum level (up to 10 attempts each)"},
    {"AddRandomOneStarBonusPartForCurrentCar", "Car Collection - Parts",
     "Add a random 1-star bonus part for the currently selected car"},
    {"AddRandomUniversalOneStarPartForTier1", "Car Collection - Parts",
     "Add a random 1-star universal bonus part for Tier 1 cars"},
    {"UnlockCurrentZone", "Zone & Level Management", "Unlocks the player's current zone for progression"},
    {"SetZoneId2", "Zone & Level Management", "Set player's current zone to Zone 2 (City)"},
    {"SetZoneId3", "Zone & Level Management", "Set player's current zone to Zone 3 (Desert)"},
    {"SetZoneId4", "Zone & Level Management", "Set player's current zone to Zone 4 (Snow)"},
    {"SetZoneId5", "Zone & Level Management", "Set player's current zone to Zone 5 (Final)"},
    {"SetZoneId", "Zone & Level Management - Flexible", "Set player to any zone (0-5)", 0, lastZone},
    {"CompleteCurrentLevel", "Zone & Level Management", "Instantly complete the current level/mission"},
    {"FailCurrentLevel", "Zone & Level Management", "Instantly fail the current level/mission"},
    {"SkipTutorial", "Tutorial & Onboarding", "Skip the entire tutorial sequence and advance to main game"},
    {"ResetCratesTutorial", "Tutorial & Onboarding - Crates", "Reset the crates tutorial so it will show again"},
    {"StartCratesTutorial", "Tutorial & Onboarding - Crates", "Force start the crates tutorial (for testing)"},
    {"ResetModsTutorial", "Tutorial & Onboarding - Mods", "Reset the mods tutorial so it will show again"},
    {"Add100RacePassXP", "Race Pass & XP", "Add 100 XP to the Race Pass progression"},
    {"Add10RacePassXP", "Race Pass & XP", "Add 10 XP to the Race Pass progression"},
    {"ResetRacePass", "Race Pass & XP", "Reset the current Race Pass season to beginning"},
    {"ResetQuests", "Quests & Events", "Reset all current quests to initial state"},
    {"ResetQuestRewardsReminderPopup", "Quests & Events", "Reset quest rewards reminder popup to show again"},
    {"ResetDailyEventRewards", "Quests & Events", "Reset daily event rewards so they can be claimed again"},
    {"ResetEventDailyFreeAttempt", "Quests & Events", "Reset daily free event attempt so it can be used again"},
    {"ResetStarterPackPopups", "IAP & Monetization", "Reset starter pack popups to show again"},
});

}  // namespace
