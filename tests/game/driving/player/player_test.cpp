#include "engine/platform/Files.h"
#include "engine/platform/Notifications.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/player/missions/FreeRoamDataManager.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/NotificationsManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/InAnotherRun.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct Player : PlayerFixture {
  void EndTutorial() { player->userData->playerTutorialLevel = FirstSteps::Done; }
  // Two boss races, one side mission that can be repeated, one event.
  void MakeMissions() {
    auto& zones = MissionDataManager::Instance()->missionData;
    zones.assign(1, {});
    for (const auto& [type, count] :
         {std::pair(MissionMarkerType::Boss, 2), {MissionMarkerType::Grind, 1}, {MissionMarkerType::Event, 1}}) {
      MissionMarkerInfo group{0, type, 0, {}};
      for (int i = 1; i <= count; ++i) {
        auto mission = std::make_shared<MissionData>();
        mission->zoneId = 0;
        mission->markerType = type;
        mission->MissionNumber = i;
        mission->cost = {ResourceType::Gas, 1};
        mission->rewards[ResourceType::Coin] = 125;
        group.missions.push_back(mission);
      }
      zones[0][type] = group;
    }
  }
  SharedMission Mission(MissionMarkerType type, int stage = 0) {
    return MissionDataManager::Instance()->GetMissionData(0, type, stage);
  }
};

TEST_F(Player, StartsWithAFullTankAndAName) {
  EXPECT_EQ(player->Coin(), 0);
  EXPECT_EQ(player->Energy(), 10);
  EXPECT_EQ(player->RacePassExperience(), 25);
  EXPECT_EQ(player->LastPlayedZoneIdClip(), -1);
  EXPECT_TRUE(player->Nickname().starts_with("Guest_"));
  for (const auto& [name, chosen] : {std::pair(player->Nickname(), false), {"Guest", false}, {"Ada", true}}) {
    player->userData->nickname = name;
    EXPECT_EQ(player->HasChosenName(), chosen) << name;
  }
  int called = 0;
  player->AddUserDataInitializedCallback([&] { ++called; });
  EXPECT_EQ(called, 1);
}

TEST_F(Player, CurrenciesReportChangesAndAreSaved) {
  const struct {
    const char* name;
    int (PlayerInfo::*get)() const;
    void (PlayerInfo::*set)(int);
    PlayerInfo::CurrencyEvent PlayerInfo::* changed;
  } cases[] = {{"coin", &PlayerInfo::Coin, &PlayerInfo::SetCoin, &PlayerInfo::OnCoinValueChanged},
               {"diamond", &PlayerInfo::Diamond, &PlayerInfo::SetDiamond, &PlayerInfo::OnDiamondValueChanged},
               {"gas", &PlayerInfo::Energy, &PlayerInfo::SetEnergy, &PlayerInfo::OnGasValueChanged},
               {"bronze", &PlayerInfo::BronzeKey, &PlayerInfo::SetBronzeKey, &PlayerInfo::OnBronzeKeyValueChanged},
               {"silver", &PlayerInfo::SilverKey, &PlayerInfo::SetSilverKey, &PlayerInfo::OnSilverKeyValueChanged},
               {"gold", &PlayerInfo::GoldKey, &PlayerInfo::SetGoldKey, &PlayerInfo::OnGoldKeyValueChanged},
               {"pass", &PlayerInfo::RacePassExperience, &PlayerInfo::SetRacePassExperience,
                &PlayerInfo::OnRacePassExperienceValueChanged}};
  std::string gained;  // currencies whose gains are animated
  PlayerInfo::OnMoneyGained.Add([&](const char* kind) { gained += std::string(kind) + " "; });
  for (const auto& c : cases) {
    std::vector<std::pair<int, int>> told;
    (player->*c.changed).Add([&](int change, int now) { told.emplace_back(change, now); });
    const int before = (player->*c.get)();
    for (const int value : {80, 80, 50}) (player->*c.set)(value);
    EXPECT_EQ(told, (std::vector<std::pair<int, int>>{{80 - before, 80}, {-30, 50}})) << c.name;
  }
  EXPECT_EQ(gained, "Coin Diamond Energy ");
  Restart();
  for (const auto& c : cases) EXPECT_EQ((player->*c.get)(), 50) << c.name;
}

TEST_F(Player, GasRefillsWhileTheGameIsClosed) {
  const struct {
    const char* name;
    int gas;
    double away;  // seconds
    int then;
  } cases[] = {{"one period", 9, 300, 10},
               {"just over three periods", 4, 1000, 7},
               {"a night", 2, 36000, 10},
               {"not yet", 4, 290, 4},
               {"more than a full tank", 13, 900, 13}};
  EndTutorial();
  for (const auto& c : cases) {
    QvPrefs::SetString("EnergyExhaustTime", "");
    player->SetEnergy(c.gas);
    auto* timer = (new SceneObject)->Add<Qv::Energy::EnergyTimeHandler>();
    app.Step();
    Destroy(timer->object);
    app.Step();
    Time::AdvanceFakeClock(c.away);
    timer = (new SceneObject)->Add<Qv::Energy::EnergyTimeHandler>();
    app.Step();
    EXPECT_EQ(player->Energy(), c.then) << c.name;
    Destroy(timer->object);
    app.Step();
  }
}

TEST_F(Player, GasRefillsWhilePlayingAndANotificationIsDueWhenFull) {
  EndTutorial();
  SceneObject* manager = new SceneObject;
  manager->Add<NotificationsManager>();
  manager->Add<QvGameManager>();
  manager->Add<Qv::Energy::EnergyTimeHandler>();
  player->SetEnergy(10);
  player->ConsumeEnergy(2);
  ASSERT_EQ(Notifications::Scheduled().size(), 1u);
  app.Run(1);
  EXPECT_EQ(player->RefillTimer(), "04:59");
  app.Run(300, 0.1f);
  EXPECT_EQ(player->Energy(), 9) << "gas also refills while playing";
  player->AddEnergy(10, true);
  EXPECT_EQ(player->Energy(), 10);
  EXPECT_EQ(player->RefillTimer(), "0:00");
  EXPECT_TRUE(Notifications::Scheduled().empty()) << "the notification about the full tank is cancelled";
  player->ConsumeEnergy(2);
  player->AddReward(ResourceType::Gas, 5);
  EXPECT_TRUE(Notifications::Scheduled().empty()) << "a reward fills the tank, too";
}

TEST_F(Player, GasRefillsAfterTheClockWasAhead) {
  EndTutorial();
  player->SetEnergy(5);
  const DateTime tomorrow = QvGameManager::GetUtcNow().AddSeconds(86400);  // saved while the clock was ahead
  QvPrefs::SetString("EnergyExhaustTime", std::to_string(tomorrow.Packed()));
  (new SceneObject)->Add<Qv::Energy::EnergyTimeHandler>();
  app.Run(301, 1);
  EXPECT_EQ(player->Energy(), 6);
  player->SetEnergy(10);
  GameClock::advancingDays = 1;
  player->SetEnergy(5);
  GameClock::advancingDays = 0;  // the right time is known only now
  app.Run(310, 1);
  EXPECT_EQ(player->Energy(), 6);
}

TEST_F(Player, AMissionCostsGasAndPaysByPlace) {
  MakeMissions();
  EndTutorial();
  const auto boss = Mission(MissionMarkerType::Boss), side = Mission(MissionMarkerType::Grind);
  (new SceneObject)->Add<QvGameManager>();
  player->SetEnergy(0);
  EXPECT_EQ(player->GetMissionPlayableInfo(*boss), MissionPlayableReason::NotEnoughGas);
  player->SetEnergy(10);
  EXPECT_EQ(player->GetMissionPlayableInfo(*boss), MissionPlayableReason::Playable);
  player->PlayMission(boss, MissionPlayableReason::Playable);
  EXPECT_EQ(player->Energy(), 9);
  EXPECT_FALSE(player->MissionComplete(0, *boss, 2));
  EXPECT_EQ(player->Coin(), 0) << "only the first place pays here";
  boss->oneTimeRewards[ResourceType::Diamond] = 20;
  Mission(MissionMarkerType::Boss, 1)->oneTimeRewards[ResourceType::Diamond] = 20;
  EXPECT_TRUE(player->MissionComplete(0, *Mission(MissionMarkerType::Boss, 1), 1));
  EXPECT_EQ(player->Diamond(), 20);
  EXPECT_TRUE(player->IsZoneCleared(0));
  EXPECT_EQ(player->GetMissionPlayableInfo(*boss), MissionPlayableReason::AlreadyCleared);
  for (int i = 0; i < 2; ++i) player->MissionComplete(0, *side);
  EXPECT_EQ(player->Coin(), 250) << "a side mission pays every time";
  EXPECT_EQ(player->GetMissionProgress(0, MissionMarkerType::Grind), 1);
  player->AddScaledRewards({{ResourceType::Coin, 125}}, 0.5f);
  EXPECT_EQ(player->Coin(), 312) << "62.5 coins are rounded to the even number";

  const int gas = 13;  // a gift may exceed the full tank
  player->SetEnergy(gas);
  player->PlayMission(side, MissionPlayableReason::MultiplayerPlayable);
  player->CancelSearch();
  EXPECT_EQ(player->Energy(), gas) << "a cancelled search refunds exactly what it cost";
  player->RefundMissionStart();
  EXPECT_EQ(player->Energy(), gas) << "the refund is paid only once";
  EXPECT_EQ(player->RefillTimer(), "0:00");
  Restart();
  EXPECT_EQ(player->GetMissionProgress(0, MissionMarkerType::Boss), 2);
  player->userData->playerZoneCompleteLevel = 1;  // the player has seen the message
  MissionDataManager::Instance()->missionData[0][MissionMarkerType::Boss].missions.push_back(boss);
  EXPECT_TRUE(player->IsZoneCleared(0)) << "a new boss doesn't reopen a cleared zone";
}

TEST_F(Player, KeepsProgressAfterRestartsKillsAndDamagedFiles) {
  MakeMissions();
  EndTutorial();
  const auto play = [this] {
    player->AddReward(ResourceType::Coin, 200'000);
    if (!player->OwnsCar(20)) player->BuyCar(20, ResourceType::Coin, false);
    player->UpgradeCarPart(20, "Engine", false);
    const int done = player->GetMissionProgress(0, MissionMarkerType::Boss);
    const auto race = Mission(MissionMarkerType::Boss, std::min(done, 1));
    player->PlayMission(race, MissionPlayableReason::Playable);
    player->MissionComplete(0, *race);
    player->AddEnergy(1, true);
    app.Step();
    SaveFileManager::FinishSaving();
  };
  const auto summary = [this] {
    return fmt::format("{} coins, {} gas, car {} at level {}, {} races", player->Coin(), player->Energy(),
                       player->CurrentCarId(), player->GetCurrentCarLevel(),
                       player->GetMissionProgress(0, MissionMarkerType::Boss));
  };
  play();
  const std::string first = summary();
  Restart();
  EXPECT_EQ(summary(), first);

  const auto told = Files::DataFolder() / "told";
  InAnotherRun([&] {
    play();
    Files::Write(told, summary());
    ::kill(::getpid(), SIGKILL);
  });
  Restart();
  EXPECT_EQ(summary(), Files::Read(told));
  EXPECT_NE(summary(), first);

  const std::string before = summary();
  play();
  Files::Write(Files::DataFolder() / "CarSave", "damaged");
  Restart();
  EXPECT_EQ(summary(), before);
}

TEST_F(Player, ReportsWhyAMissionCannotBePlayed) {
  using Reason = MissionPlayableReason;
  MakeMissions();
  EndTutorial();
  (new SceneObject)->Add<QvGameManager>();
  player->BuyCar(20, ResourceType::FCMGrant, false);
  const int tier = player->GetCurrentCarTier();
  const auto none = [] {};
  const auto broke = [this] { player->SetEnergy(0); };
  const auto experienced = [this] {  // applies to all rows below, too
    player->userData->gameProgress.Change(
        [](GameProgressData& progress) { progress.MissionComplete(0, int(MissionMarkerType::Story)); });
  };
  const struct {
    const char* name;
    std::function<void(MissionData&)> mission;
    std::function<void()> player;
    Reason reason;
  } cases[] = {
      {"nothing missing", [](auto&) {}, none, Reason::Playable},
      {"a car of the wrong tier", [=](auto& m) { m.requires_[UpgradeType::Tier] = tier + 1; }, broke,
       Reason::CarTierNotMatched},
      {"a weak car, first race", [](auto& m) { m.requires_[UpgradeType::Upgrade] = 5; }, none,
       Reason::TutorialPickOtherMission},
      {"a weak car", [](auto& m) { m.requires_[UpgradeType::Upgrade] = 5; }, experienced, Reason::UpgradeRequired},
      {"a rather weak car", [](auto& m) { m.recommends[UpgradeType::Upgrade] = 5; }, none, Reason::UpgradeRecommended},
      {"a rather weak car and no gas", [](auto& m) { m.recommends[UpgradeType::Upgrade] = 5; }, broke,
       Reason::NotEnoughGas},
      {"the day's first event", [](auto& m) { m.conditions[ConditionType::RefreshTime] = 24; }, broke,
       Reason::FreePlayable},
      {"a live race pays later", [](auto& m) { m.isLiveRace = true; }, broke, Reason::Playable},
      {"coins", [](auto& m) { m.cost = {ResourceType::Coin, 1}; }, none, Reason::NotEnoughCoin},
      {"diamonds", [](auto& m) { m.cost = {ResourceType::Diamond, 1}; }, none, Reason::NotEnoughDiamond},
      {"attempts", [](auto& m) { m.cost = {ResourceType::EventAttempt, 1}; }, none, Reason::NotEnoughEventAttempts},
  };
  for (const auto& c : cases) {
    player->SetEnergy(10);
    MissionData mission = *Mission(MissionMarkerType::Boss);
    c.mission(mission);
    c.player();
    EXPECT_EQ(player->GetMissionPlayableInfo(mission), c.reason) << c.name;
  }
}

TEST_F(Player, TheGarageHasThreeDisplaySlots) {
  for (const int id : {20, 12, 64}) player->BuyCar(id, ResourceType::FCMGrant, false);
  player->SetCurrentCarId(12);
  EXPECT_EQ(player->CurrentDisplayCarIds(), (std::vector{20, 64, -1}));
  player->SetGarageDisplayCar(64, 0);
  EXPECT_EQ(player->CurrentDisplayCarIds(), (std::vector{64, 20, -1})) << "the two cars swap slots";
  player->SetGarageDisplayCar(12, 3);
  player->SetGarageDisplayCar(12, 2);
  EXPECT_EQ(player->CurrentDisplayCarIds(), (std::vector{64, 20, 12}));
}

TEST_F(Player, ModsAreSortedAndStacked) {
  player->BuyCar(20, ResourceType::FCMGrant, false);
  const int tier = player->GetCurrentCarTier() + 1;
  const CarBonusPart own{"Body", 1, -1, {20}, 0}, fits{"Engine", 2, tier, {}, 1}, other{"Engine", 2, tier + 1, {}, 1};
  for (const CarBonusPart& part : {other, fits, own, fits}) player->AddUnusedBonusPart(part, {}, false);
  const auto stacks = player->GetUnusedBonusPartsForCar(20);
  ASSERT_EQ(stacks.size(), 2u);
  EXPECT_TRUE(stacks[0].first.Equals(own) && stacks[0].second == 1);
  EXPECT_TRUE(stacks[1].first.Equals(fits) && stacks[1].second == 2);
  player->EquipBonusPartForCar(20, fits);
  EXPECT_EQ(player->GetPartsLevel(20)->at("Engine"), 2);
  EXPECT_EQ(player->GetCarPartLevel(20, "Engine"), 0) << "the part itself is not upgraded";
  const CarBonusPart better{"Engine", 3, tier, {}, 1};
  player->AddUnusedBonusPart(better, {}, false);
  player->EquipBonusPartForCar(20, better);
  EXPECT_EQ(player->GetPartsLevel(20)->at("Engine"), 3) << "a better mod replaces the equipped one";
  player->EquipBonusPartForCar(20, own);
  EXPECT_TRUE(player->GetUnusedBonusPartsForCarAndPartName(20, "Body").empty());
  EXPECT_EQ(player->GetBonusPartStarsForCar(20), 4);
  EXPECT_EQ(player->carUpgradeTotal, player->GetCarLevel(20)) << "stars count towards new cars at once";
}

TEST_F(Player, CarsCanBeBoughtUpgradedAndScrapped) {
  const int price = CarDataManager::Instance()->GetCarData(20)->Coin;
  player->SetCoin(price - 1);
  EXPECT_FALSE(player->CanBuyCar(20, ResourceType::Coin));
  player->SetCoin(1'000'000);
  EXPECT_TRUE(player->CanBuyCar(20, ResourceType::Coin));
  player->BuyCar(20, ResourceType::Coin, true);
  EXPECT_EQ(player->Coin(), 1'000'000 - price / 2) << "a car on sale costs half";
  EXPECT_EQ(player->CurrentCarId(), 20);
  EXPECT_FALSE(player->CanBuyCar(20, ResourceType::Coin)) << "an owned car can't be bought again";

  std::string part;
  ASSERT_TRUE(player->TryGetCheapestAffordableUpgradePartName(20, part));
  const int cost = player->UpgradeCost(20, part), coins = player->Coin();
  player->UpgradeCarPart(20, part, false);
  EXPECT_EQ(player->Coin(), coins - cost);
  EXPECT_EQ(player->GetCarLevel(20), 1);
  player->SetCoin(0);
  player->UpgradeCarPart(20, part, false);
  EXPECT_EQ(player->GetCarLevel(20), 1) << "no coins, no upgrade";
  player->UpgradeCarPart(20, part, true);
  EXPECT_EQ(player->GetCarLevel(20), 2) << "a free upgrade needs no coins";

  for (int i = 0; i < 2; ++i) player->AddReward(ResourceType::Car, 20);
  EXPECT_EQ(player->GetQuantityOfCarOwned(20), 3);
  const std::vector<CarBonusPart> parts = player->ScrapDuplicatesOfCar(20);
  ASSERT_EQ(parts.size(), 2u);
  EXPECT_NE(parts[0].PartName, parts[1].PartName);
  player->EquipBonusPartForCar(20, parts[0]);
  player->EquipBonusPartForCar(20, parts[0]);  // no longer in the list, so nothing happens
  EXPECT_EQ(player->GetCarLevel(20), 3);
  Restart();
  EXPECT_EQ(player->GetQuantityOfCarOwned(20), 1);
  EXPECT_EQ(player->GetCarLevel(20), 3);
  EXPECT_EQ(player->GetUnusedBonusPartsForCar(20).size(), 1u);

  player->BuyCar(20, ResourceType::FCMGrant, false);
  EXPECT_EQ(player->userData->ownedCars->size(), 1u) << "a gift of the same car is a copy";
  EXPECT_EQ(player->GetQuantityOfCarOwned(20), 2);
}

TEST_F(Player, CarsFromOldOrDamagedSavesKeepTheirUpgrades) {
  player->BuyCar(20, ResourceType::FCMGrant, false);
  player->BuyCar(1, ResourceType::FCMGrant, false);
  player->userData->ownedCars.Change([](std::vector<CarSaveData>& cars) { cars[0].carLevel = 3; });
  player->SetCoin(1'000'000);
  const int level = player->GetPartsLevel(20)->at("Engine");
  EXPECT_EQ(level, 3) << "the old level of the car applies to each part";
  player->UpgradeCarPart(20, "Engine", false);
  EXPECT_EQ(player->GetPartsLevel(20)->at("Engine"), level + 1) << "the upgrade that was paid for is there";

  SaveFile& record = SaveFileManager::GetSaveFile("CarSave");
  std::string text = record.Text();
  text.replace(text.find("\"nosAmount\":0"), 13, "\"nosAmount\":null");
  record.Load(text);
  EXPECT_EQ(player->userData->ownedCars->size(), 2u);
  EXPECT_EQ(player->GetPartsLevel(20)->at("Engine"), level + 1);

  record.Load(R"({"ownedCars": {"__type": "list"}})");
  EXPECT_FALSE(player->OwnsAnyCar());
  player->BuyCar(20, ResourceType::FCMGrant, false);
  EXPECT_TRUE(player->OwnsCar(20)) << "a lost car can be obtained again";
}

TEST_F(Player, NitroIsBoughtAndUsedByTheCharge) {
  player->AddReward(ResourceType::Car, 20);
  const bool endless = CarDataManager::Instance()->GetCarData(20)->UseNos;
  ASSERT_FALSE(endless);
  player->PurchaseNos(20);
  EXPECT_EQ(player->NosAmount(20), 0) << "not without diamonds";
  player->SetDiamond(player->NosCost(20));
  player->PurchaseNos(20);
  EXPECT_EQ(player->Diamond(), 0);
  EXPECT_TRUE(player->ConsumeNos(20));
  EXPECT_FALSE(player->ConsumeNos(20));
}

TEST_F(Player, RemembersFreeRoamCollectibles) {
  FreeRoamDataManager::Instance()->freeRoamData = {{1, "", "", 2}, {2, "", "", 1}};
  player->GetFreeRoamObjectives();
  player->CompleteFreeRoamObjective(1, 1);
  EXPECT_EQ(player->GetFreeRoamRemainingObjectiveSets(), 2);
  player->CompleteFreeRoamObjective(1, 0);
  player->CompleteFreeRoamObjective(7, 0);  // there is no such set
  SaveFileManager::SaveNow();
  Restart();
  EXPECT_EQ(player->GetFreeRoamRemainingObjectiveSets(), 1);
  player->CompleteFreeRoamObjectiveSet(2);
  EXPECT_EQ(player->GetFreeRoamRemainingObjectiveSets(), 0);
}

TEST_F(Player, TheSeasonPassGrantsEachItemOnce) {
  RacePassDataManager* season = (new SceneObject)->Add<RacePassDataManager>();
  season->racePassData = {{{1, 2, RacePassItemTier::Free, {{ResourceType::SilverKey, 3}, {ResourceType::Skin, 0}}},
                           {2, 1, RacePassItemTier::RacePass, {{ResourceType::Coin, 100}}}}};
  std::vector<PlayerInfo::RacePassItemObtained> shown;
  player->OnRacePassItemClaimed.Add([&](const auto& items) { shown = items; });
  player->ClaimRacePassItem(1);
  EXPECT_EQ(player->SilverKey(), 0) << "the level isn't reached yet";
  player->AddReward(ResourceType::RacePassXP, 49);
  EXPECT_EQ(player->GetNumRacePassLevelsCompleted(), 2);
  for (int i = 0; i < 2; ++i) player->ClaimRacePassItem(1);
  EXPECT_EQ(player->SilverKey(), 3);
  ASSERT_EQ(shown.size(), 2u);
  EXPECT_EQ(player->userData->ownedSkins->size(), 1u);
  EXPECT_EQ(shown[1].SkinGuid, player->userData->ownedSkins->front());
  EXPECT_FALSE(player->CanCaimRacePassItem(2)) << "the item requires the premium pass";
  player->userData->racePassSeason = season->GetCurrentRacePassSeasonNum();
  season->SetIsRacePassPremium(true);
  EXPECT_TRUE(player->CanCaimRacePassItem(2));
  player->EraseRacePassProgress();
  EXPECT_EQ(player->GetNumRacePassLevelsCompleted(), 1);
  EXPECT_FALSE(player->OwnsRacePassItem(1));

  const auto unlockSkinsOfTier = [this](int tier) {
    for (const CarDataInfo* car : CarDataManager::Instance()->GetPlayableCarsOfTier(tier))
      for (const Skins::SkinInfo& skin : Skins::SkinDb::Instance()->GetSkinsForCar(car->Id))
        player->UnlockSkin(skin.guid);
  };
  unlockSkinsOfTier(0);
  EXPECT_NE(player->AddSkinRewards({{ResourceType::Skin, 0}}, true, false, 2).at(0), "") << "a skin of another tier";

  for (int tier = 1; tier < MissionDataManager::MaxZoneCount; ++tier) unlockSkinsOfTier(tier);
  player->AddReward(ResourceType::RacePassXP, 49);
  const int diamonds = player->Diamond();
  player->ClaimRacePassItem(1);
  EXPECT_EQ(shown.at(1).Type, ResourceType::Diamond) << "no skin is left";
  EXPECT_EQ(shown[1].Quantity, 60) << "the price of a rare skin";
  EXPECT_EQ(player->Diamond() - diamonds, 60);
}

}  // namespace
