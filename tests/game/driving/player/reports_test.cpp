#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct Reports : PlayerFixture {};

std::shared_ptr<MissionData> Mission(MissionMarkerType type, int number) {
  auto mission = std::make_shared<MissionData>();
  mission->zoneId = 0;
  mission->markerType = type;
  mission->MissionNumber = number;
  mission->cost = {ResourceType::Gas, 1};
  return mission;
}

// Analyses of the game depend on the format of these lines: name, type, type 2, mode 2, amounts.
TEST_F(Reports, ListGainsAndCostsWithTheirSource) {
  MissionDataManager::Instance()->missionData.assign(MissionDataManager::MaxZoneCount, {});
  player->userData->playerTutorialLevel = FirstSteps::Done;
  player->SetCoin(1'000'000);
  player->SetDiamond(1'000);
  RewardSource vip, crate, longText;
  vip.racePass = vip.isRacePassVipReward = true;
  vip.racePassTierNumber = 4;
  crate.isCrateReward = true;
  crate.crateId = 2;
  longText.gameMode2String = std::string(120, 'x');
  const CarDataInfo& car = *CarDataManager::Instance()->GetCarData(20);
  const int upgrade = CarDataManager::Catalogue()->GetUpgradeCost(ResourceType::Coin, car.Tier, 0, "Engine");
  const std::string nitro = fmt::format("|buy_nos|||0_{}_0_0_0_0_0_0 ", player->NosCost(64));
  const struct {
    std::function<void()> action;
    std::string reported;
  } cases[] = {
      {[&] { player->AddReward(ResourceType::Coin, 0); }, ""},
      {[&] { player->AddReward(ResourceType::SilverKey, 3, vip); },
       "Search|claim_racepass|silverKey_vip_4||0_0_0_0_0_3_0_0 "},
      {[&] { player->AddReward(ResourceType::Diamond, 20, crate); }, "Search|open_crate|2_diamonds||0_20_0_0_0_0_0_0 "},
      {[&] { player->AddReward(ResourceType::Gas, 1, longText); },
       "Search|level_complete||" + std::string(90, 'x') + "|0_0_1_0_0_0_0_0 "},
      {[&] { player->BuyCar(20, ResourceType::Coin, true); },
       fmt::format("Search|buy_car||20_0_none|{}_0_0_0_0_0_0_0 ", car.Coin)},
      {[&] { player->UpgradeCarPart(20, "Engine", true); },
       fmt::format("Search|fcm_grant||20_1_Engine_1|{}_0_0_0_0_0_0_0 ", upgrade)},
      {[&] { player->AddReward(ResourceType::Car, 20); }, "Search|level_complete||20_0_none|0_0_0_0_0_0_0_0 "},
      {[&] { player->ScrapDuplicatesOfCar(20); }, "Search|mod_from_duplicates||20_Body_1| "},
      {[&] { player->UnlockCar(33, ResourceType::FCMGrant, false); },
       "Search|fcm_grant|||-1_-1_0_0_0_0_0_0 Multi_Car|fcm_grant|||-1_-1_0_0_0_0_0_0 "},
      {[&] { player->StarterPackPurchased("rovanta.starterpack.02.199"); },
       "Search|purchase|rovanta.starterpack.02.199|64_0_none|26500_500_0_0_350_0_0_0 "},
      {[&] { player->PurchaseNos(64); }, "Search" + nitro + "Buy_Nos" + nitro},
      {[&] { player->PlayMission(Mission(MissionMarkerType::Story, 1), MissionPlayableReason::Playable); },
       "View|new||| Search|mission_start|||0_0_1_0_0_0_0_0 "},
      {[&] {
         player->PlayMission(Mission(MissionMarkerType::Event, 1), MissionPlayableReason::FreePlayable,
                             PlayerInfo::StartType::Restart);
       },
       "View|restart||| Search|mission_start|||0_0_0_0_0_0_0_0 "},
      {[&] {
         player->PlayMission(Mission(MissionMarkerType::Tutorial, 3), MissionPlayableReason::Playable,
                             PlayerInfo::StartType::Tutorial);
       },
       "View|tutorial||| "},
  };
  std::string heard;
  StandardModule::PlayerStat::OnSendPlayerStat.Add(player, [&](const StandardModule::PlayerStat& stat) {
    heard += fmt::format("{}|{}|{}|{}|{} ", stat.eventName, stat.type, stat.type_2, stat.game_mode_2, stat.end_state);
  });
  for (const auto& c : cases) {
    heard.clear();
    c.action();
    EXPECT_EQ(heard, c.reported);
  }
}

TEST_F(Reports, DescribeTheCarAndItsMods) {
  player->BuyCar(12, ResourceType::FCMGrant, false);
  player->userData->ownedCars.Change([](std::vector<CarSaveData>& cars) {
    cars[0].carPartLevel["Engine"] = 2;
    cars[0].EquipBonusPart({"Body", 2, 3, {}, 1});
    cars[0].EquipBonusPart({"Wheels", 3, -1, {12}, 2});
  });
  // The car, its level, no skin, and the stars of its mods for engine, body, brakes, turbo and wheels.
  EXPECT_EQ(player->GetGenericGameModeInfo(), "12_7_None_-1_-1_2u_-1_-1_3");
}

}  // namespace
