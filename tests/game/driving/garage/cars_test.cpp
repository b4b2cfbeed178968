// What the garage promises about every car, checked against the built content.
#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/base/File.h"
#include "engine/physics/WheelCollider.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/CarSaveData.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "game/driving/player/cars/SkinDb.h"

using Skins::SkinDb;

namespace {

struct Cars : testing::Test {
  TestApp app;
  const std::vector<CarDataInfo>& cars = CarDataManager::Instance()->staticData->CarsData;
};

size_t Triangles(const MeshLevel& level) { return level.mesh->Data().indices.size() / 3; }

}  // namespace

TEST_F(Cars, EveryCarHasFourWheelsInTheRightPlace) {
  const char* const order[] = {"WheelFrontLeft", "WheelFrontRight", "WheelRearLeft", "WheelRearRight"};
  for (const CarDataInfo& car : cars) {
    SCOPED_TRACE(car.PrefabName);
    const SceneObject* model = Template::Load("Playable Cars/" + car.PrefabName);
    ASSERT_TRUE(model);
    EXPECT_EQ(model->tag, "Player");
    const std::vector<WheelCollider*> wheels = model->AllInChildren<WheelCollider>(Inactive::Include);
    ASSERT_EQ(wheels.size(), 4u);
    const Bounds body = model->Child("chassis/Body")->Get<MeshRenderer>()->levels[0].mesh->GetBounds();
    EXPECT_LE(body.Size().x, 2.35f);  // with mirrors
    EXPECT_LE(body.Size().z, 5.0f);
    for (size_t i = 0; i < 4; ++i) {
      EXPECT_EQ(wheels[i]->object->name, order[i]);
      const vec3 position = wheels[i]->transform->Position();
      EXPECT_EQ(position.x > 0, i % 2 == 1);
      EXPECT_EQ(position.z > 0, i < 2);
      EXPECT_LT(std::abs(position.x), body.Size().x / 2);
    }
  }
}

TEST_F(Cars, DistantCarsHaveFewTriangles) {
  const size_t most[] = {16000, 3600, 1300, 330, 160};
  for (const CarDataInfo& car : cars) {
    const auto& levels =
        Template::Load("Playable Cars/" + car.PrefabName)->Child("chassis/Body")->Get<MeshRenderer>()->levels;
    ASSERT_EQ(levels.size(), std::size(most));
    for (size_t i = 0; i < levels.size(); ++i) {
      EXPECT_LE(Triangles(levels[i]), most[i]) << car.PrefabName << " level " << i;
      EXPECT_EQ(levels[i].from, i ? levels[i - 1].until : 0);
    }
  }
}

TEST_F(Cars, EveryPlayableCarHasFourDifferentSkins) {
  const SkinDb& skins = *SkinDb::Instance();
  std::set<std::string> guids;
  for (const CarDataInfo& car : cars) {
    if (car.Npc) continue;
    const auto own = skins.GetSkinsForCar(car.Id);
    ASSERT_EQ(own.size(), 4u) << car.PrefabName;
    std::set<std::string> looks;
    for (const Skins::SkinInfo& skin : own) {
      ASSERT_TRUE(skin.material) << skin.guid;
      const CarPaint& paint = *skin.material;
      looks.insert(fmt::format("{} {} {}", paint.pattern, int(paint.finish), ToJson(paint.colours).dump()));
      EXPECT_TRUE(guids.insert(skin.guid).second) << skin.guid;
      EXPECT_EQ(skins.GetSkinByGuid(skin.guid), &skin);
    }
    EXPECT_EQ(looks.size(), 4u) << car.PrefabName;
  }
  EXPECT_FALSE(guids.empty());
}

TEST_F(Cars, SkinsApplyToEveryLevelOfDetail) {
  SceneObject* car = Copy(Template::Load("Playable Cars/Pipkin"));
  const MeshRenderer& body = *car->Child("chassis/Body")->Get<MeshRenderer>();
  car->Get<CarSkinMaterialSwapper>()->SwitchSkin(CarPaint::Load("paint/bee"));
  for (const MeshLevel& level : body.levels) EXPECT_TRUE(level.material && level.material->path.ends_with("_hoops"));
  EXPECT_EQ(body.values1.z, float(0x22262E));
  car->Get<CarSkinMaterialSwapper>()->SwitchSkin(CarPaint::Load("paint/tide"));
  for (const MeshLevel& level : body.levels) EXPECT_FALSE(level.material);
}

TEST_F(Cars, DownloadedSkinsReplaceOldOnesAndComeFirst) {
  const auto skin = [](const char* guid, const char* name) {
    Skins::SkinInfo s;
    s.guid = guid;
    s.name = name;
    return s;
  };
  SkinDb local, remote;
  local.carSkins = {{"Pipkin", 0, {skin("a", "A"), skin("b", "B")}}};
  remote.carSkins = {{"Pipkin", 0, {skin("c", "C"), skin("b", "B2")}}, {"Newcomer", 900, {skin("n", "N")}}};
  const Skins::SkinInfo* held = local.GetSkinByGuid("b");
  local.Merge(std::move(remote));
  std::string names;
  for (const SkinDb::CarSkin& car : local.carSkins)
    for (const Skins::SkinInfo& s : car.skins) names += s.name + " ";
  EXPECT_EQ(names, "C B2 A N ");
  EXPECT_EQ(held->name, "B");  // callers that still hold the old record can go on reading it
}

TEST_F(Cars, SwatchGradientsFollowTheirDirection) {
  const std::vector<Colour> colours{{0, 0, 0, 0.5f}, {1, 1, 1, 1}};
  const auto pixel = [&](Skins::SkinDisplayGradientType type, vec2 way, std::vector<Colour> of, int x, int y) {
    const Picture p = Skins::SkinDisplayGradient::CreateGradientTexture(100, of, type, way)->Pixels();
    return std::pair(int(*p.At(x, 99 - y)), int(p.At(x, 99 - y)[3]));
  };
  using enum Skins::SkinDisplayGradientType;
  EXPECT_EQ(pixel(LINEAR, {1, 0}, colours, 50, 7), std::pair(128, 255));
  EXPECT_EQ(pixel(NEAREST_NEIGHBOR, {1, 0}, colours, 49, 0), std::pair(0, 255));
  EXPECT_EQ(pixel(NEAREST_NEIGHBOR, {1, 0}, colours, 51, 0), std::pair(255, 255));
  EXPECT_EQ(pixel(LINEAR, {1, 1}, colours, 50, 50), std::pair(128, 255));
  EXPECT_EQ(pixel(LINEAR, {1, 0}, {colours[0]}, 99, 99), std::pair(0, 128));
}

TEST_F(Cars, TheShopReadsStatsFromPartLevels) {
  CarShopModel* model = (new SceneObject("Car"))->Add<CarShopModel>();
  model->staticData = CarDataManager::Instance()->GetCarData(0);
  const std::vector<CarStat>& stats = model->staticData->StatInfo;
  EXPECT_EQ(model->CurrentLevel(), 0);
  EXPECT_EQ(model->Speed(), stats[0].MaxSpeed);
  model->partLevel = {{"Engine", 3}, {"Turbo", 2}, {"Body", 9}, {"Sunroof", 4}};
  EXPECT_EQ(model->AccLevel(), 2);
  EXPECT_EQ(model->SpeedLevel(), 5);     // capped at the last level that has a price
  EXPECT_EQ(model->CurrentLevel(), 14);  // parts that the catalogue lacks don't count
  EXPECT_EQ(model->NextAcceleration(), stats[3].Acceleration);
  model->partLevel->erase("Turbo");
  EXPECT_EQ(model->AccLevel(), 0);
}

TEST_F(Cars, StarsImproveTheStatsOfTheirPart) {
  const CarDataInfo& car = *CarDataManager::Instance()->GetCarData(0);
  const std::vector<CarStat>& rows = car.StatInfo;
  struct {
    std::map<std::string, int> stars;
    int mods;                           // stars of a mod on the brakes
    size_t speed, power, brakes, grip;  // the rows of StatInfo that apply
  } const cases[] = {
      {{}, 0, 0, 0, 0, 0},
      {{{"Body", 3}, {"Wheels", 1}}, 0, 3, 0, 0, 1},
      {{{"Engine", 5}, {"Turbo", 5}}, 0, 0, 2, 0, 0},  // held back by the other parts
      {{{"Engine", 2}, {"Turbo", 3}, {"Body", 5}, {"Brakes", 5}}, 0, 5, 2, 5, 0},
      {{{"Engine", 5}, {"Turbo", 5}, {"Body", 5}, {"Brakes", 5}, {"Wheels", 5}}, 3, 5, 5, 8, 5},
      {{{"Brakes", 5}}, 7, 0, 0, 8, 0},  // no row beyond the last
  };
  for (const auto& c : cases) {
    CarSaveData owned(car.Id, 0, ResourceType::Coin, CarDataManager::Catalogue()->CarUpgrade);
    for (const auto& [part, stars] : c.stars) owned.carPartLevel[part] = stars;
    if (c.mods) owned.EquipBonusPart({"Brakes", c.mods, 0, {}, 0});
    const CarStat stat = CarNumbers(car, &owned);
    SCOPED_TRACE(ToJson(owned.carPartLevel).dump());
    EXPECT_EQ(stat.MaxSpeed, rows[c.speed].MaxSpeed);
    EXPECT_EQ(stat.Acceleration, rows[c.power].Acceleration);
    EXPECT_EQ(stat.EngineTorque, rows[c.power].EngineTorque);
    EXPECT_EQ(stat.Braking, rows[c.brakes].Braking);
    EXPECT_EQ(stat.Grip, rows[c.grip].Grip);
  }
  EXPECT_EQ(CarNumbers(car, nullptr).MaxSpeed, rows[0].MaxSpeed);
  CarSaveData four(car.Id, 0, ResourceType::Coin, CarDataManager::Catalogue()->CarUpgrade);
  four.carPartLevel["Engine"] = four.carPartLevel["Turbo"] = 2;
  EXPECT_EQ(CarNumbers(car, &four).Acceleration, rows[0].Acceleration);
  EXPECT_EQ(StarsUntilFasterAcceleration(four), 1);
  // With this star, the other parts no longer hold the engine back
  EXPECT_EQ(CarNumbersWithNextStar(car, four, "Wheels").Acceleration, rows[1].Acceleration);
}

TEST_F(Cars, NoCarIsWorseThanAnotherInEverything) {
  std::map<int, std::vector<const CarDataInfo*>> tiers;
  for (const CarDataInfo& car : cars)
    if (!car.Npc) tiers[car.Tier].push_back(&car);
  for (const CarInfoPanel::StatDisplay& bar : CarInfoPanel::statDisplays) {
    float least = 1, most = 0;
    for (const auto& [tier, of] : tiers) {
      const auto value = [&](const CarDataInfo* car) { return car->StatInfo[0].*bar.stat; };
      for (const CarDataInfo* car : of) {
        least = std::min(least, value(car) / bar.full);
        most = std::max(most, value(car) / bar.full);
        for (size_t level = 1; level < car->StatInfo.size(); ++level)
          EXPECT_GT(car->StatInfo[level].*bar.stat, car->StatInfo[level - 1].*bar.stat)
              << car->PrefabName << " " << bar.name << " level " << level;
      }
    }
    EXPECT_GE(most - least, 0.2f) << bar.name;  // so that one sees which car is better
  }
  for (const auto& [tier, of] : tiers)
    for (const CarDataInfo* car : of)
      for (const CarDataInfo* other : of) {
        const auto better = [&](const CarInfoPanel::StatDisplay& bar) {
          return car->StatInfo[0].*bar.stat > other->StatInfo[0].*bar.stat;
        };
        EXPECT_TRUE(car == other || std::ranges::any_of(CarInfoPanel::statDisplays, better))
            << car->PrefabName << " is never better than " << other->PrefabName;
      }
}

TEST_F(Cars, AStarNeverMakesEngineOrBrakesWeaker) {
  const int highest = CarDataManager::Catalogue()->MaxTier + maxModStars;
  for (const CarDataInfo& car : cars)
    if (!car.Npc)
      EXPECT_EQ(int(car.StatInfo.size()) - 1, highest) << car.PrefabName << ": further stars would do nothing";
  for (const CarDataInfo& car : cars)
    for (size_t level = 1; level < car.StatInfo.size(); ++level) {
      const CarStat &stat = car.StatInfo[level], &before = car.StatInfo[level - 1];
      EXPECT_GT(stat.EngineTorque * stat.Pull, before.EngineTorque * before.Pull) << car.PrefabName << " " << level;
      EXPECT_GT(stat.BrakeTorque * stat.Hold, before.BrakeTorque * before.Hold) << car.PrefabName << " " << level;
    }
}

TEST_F(Cars, EveryBossHasItsOwnCarAndPortrait) {
  const Json missions = ParseJson(ReadFileOrThrow("content/bundles/gamedata/MissionData.json"), "MissionData.json");
  std::set<int> known;
  for (const Json& area : missions["MissionData"])
    for (const Json& marker : area["ZoneData"])
      for (const Json& mission : marker["Missions"]) {
        if (marker["MissionMarker"] != "Boss") continue;
        const int id = mission["NpcCarIds"][0];
        const CarDataInfo* car = CarDataManager::Instance()->GetCarData(id);
        EXPECT_TRUE(known.insert(id).second && car && car->Npc) << mission["TitleText"];
        if (car) EXPECT_TRUE(CarPaint::Load(car->SkinMaterialPath)) << car->SkinMaterialPath;
        EXPECT_FALSE(Resources::Path("UI/Portraits/" + mission["TitleText"].get<std::string>(), "picture").empty())
            << mission["TitleText"];
      }
  EXPECT_EQ(known.size(), 25u);
}
