// What the garage promises of a car, driven on the road.
#include "game/garage/CarDataManager.h"
#include "game/garage/CarNumbers.h"
#include "game/save/player/CarSaveData.h"
#include "tests/game/vehicles/Course.h"

namespace {

struct Driven {
  CarStat panel;
  float top, sprint, stop, corner;  // km/h, seconds to 100 km/h, metres from there, g at that speed
};

// With stars shared out among its parts, as a player buys them.
Driven Drive(int carId, int stars) {
  CarStat panel;
  {
    TestApp app;
    const CarStaticData& catalogue = *CarDataManager::Instance()->staticData;
    CarSaveData owned(carId, 0, ResourceType::Coin, catalogue.CarUpgrade);
    for (int i = 0; i < stars; ++i)
      ++owned.carPartLevel[catalogue.CarUpgrade[size_t(i) % catalogue.CarUpgrade.size()].PartName];
    panel = CarNumbers(*CarDataManager::Instance()->GetCarData(carId), &owned);
  }
  Driven driven{panel, 0, 0, 0, 0};
  Course straight(carId, &panel);
  driven.sprint = straight.Sprint();
  for (float before = 0; straight.car->speed > before + 0.05f;) {
    before = straight.car->speed;
    straight.app.Run(1);
  }
  driven.top = straight.car->speed;
  driven.stop = Course(carId, &panel).Stop();
  driven.corner = Course(carId, &panel).Corner();
  return driven;
}

}  // namespace

TEST(RoadTable, WhoShowsMoreInTheGarageIsBetterOnTheRoad) {
  constexpr float seen = 1.08f;  // a smaller difference nobody sees in a bar
  std::vector<int> cars;
  {
    TestApp app;
    for (const CarDataInfo& car : CarDataManager::Instance()->staticData->CarsData)
      if (!car.Npc) cars.push_back(car.Id);
  }
  EXPECT_EQ(cars.size(), 24u);
  for (const int stars : {0, 25}) {
    std::vector<Driven> driven;
    for (const int car : cars) driven.push_back(Drive(car, stars));
    for (size_t i = 0; i < cars.size(); ++i) {
      const Driven& a = driven[i];
      EXPECT_NEAR(a.top, a.panel.MaxSpeed, 1) << "car " << cars[i] << " with " << stars;
      for (size_t j = 0; j < cars.size(); ++j) {
        const Driven& b = driven[j];
        SCOPED_TRACE(fmt::format("cars {} and {} with {}", cars[i], cars[j], stars));
        if (a.panel.Acceleration > seen * b.panel.Acceleration) EXPECT_LT(a.sprint, b.sprint);
        if (a.panel.Braking > seen * b.panel.Braking) EXPECT_LT(a.stop, b.stop);
        if (a.panel.Grip > seen * b.panel.Grip) EXPECT_GT(a.corner, b.corner);
      }
    }
  }
}

// For bench/cars: one car with so many stars.
TEST(RoadTable, Tell) {
  const char* which = std::getenv("CAR");
  if (!which) GTEST_SKIP() << "CAR=\"0 25\" names a car and its stars";
  int carId = 0, stars = 0;
  std::istringstream(which) >> carId >> stars;
  const Driven d = Drive(carId, stars);
  TestApp app;
  fmt::print("car {} {} {} {:.0f} {:.1f} {:.3f} {:.2f} {:.3f} {:.2f} {:.3f} {:.3f}\n",
             CarDataManager::Instance()->GetCarData(carId)->PrefabName,
             CarDataManager::Instance()->GetCarData(carId)->Tier, stars, d.panel.MaxSpeed, d.top, d.panel.Acceleration,
             d.sprint, d.panel.Braking, d.stop, d.panel.Grip * 1000, d.corner);
}
