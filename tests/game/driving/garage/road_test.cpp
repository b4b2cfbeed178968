// Whether cars perform on the road as the garage says.
#include <gtest/gtest.h>

#include "tests/game/driving/garage/MeasureCar.h"

// Every star is felt, and of two cars, the one with the higher number wins. Between different cars, a gear change may
// decide differences of up to 1 %. No two cars of a tier are alike.
TEST(RoadTable, BetterGarageStatsMeanBetterPerformance) {
  constexpr float sameCar = 1.001f, otherCar = 1.01f;
  struct Car {
    int id, tier, stars;
    Driven measured;
  };
  std::vector<Car> cars;
  {
    TestApp app;
    for (const CarDataInfo& car : CarDataManager::Instance()->staticData->CarsData)
      if (!car.Npc)
        for (const int stars : {0, 1, 5, 25}) cars.push_back({car.Id, car.Tier, stars, {}});
  }
  EXPECT_GE(cars.size(), 24u * 4) << "24 cars, each with four numbers of stars";
  for (Car& car : cars) {
    car.measured = MeasureCar(car.id, car.stars);
    EXPECT_NEAR(car.measured.top, car.measured.panel.MaxSpeed, 1) << "car " << car.id << " with " << car.stars;
  }
  for (const Car& first : cars)
    for (const Car& second : cars) {
      const Driven &a = first.measured, &b = second.measured;
      SCOPED_TRACE(fmt::format("cars {} and {} with {} and {}", first.id, second.id, first.stars, second.stars));
      const float more = first.id == second.id ? sameCar : otherCar;
      if (a.panel.Acceleration > more * b.panel.Acceleration) EXPECT_LT(a.sprint, b.sprint);
      if (a.panel.Braking > more * b.panel.Braking) EXPECT_LT(a.stop, b.stop);
      if (a.panel.Grip > more * b.panel.Grip) EXPECT_GT(a.corner, b.corner);
      if (first.id >= second.id || first.tier != second.tier || first.stars != second.stars) continue;
      EXPECT_GT(std::abs(a.top - b.top) + std::abs(a.sprint - b.sprint) + std::abs(a.stop - b.stop), 1);
    }
}
