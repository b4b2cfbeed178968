// Whether cars perform on the road as the garage says.
#include "game/driving/player/CarSaveData.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "tests/game/driving/vehicles/Course.h"

namespace {

struct Driven {
  CarStat panel;
  float top;     // km/h
  float sprint;  // seconds to 100 km/h
  float stop;    // metres from 100 km/h
  float corner;  // g at 100 km/h
};

// Measures a car whose stars are spread evenly over its parts, as players buy them.
Driven MeasureCar(int carId, int stars) {
  CarStat panel;
  {
    TestApp app;
    const CarStaticData& catalogue = *CarDataManager::Instance()->staticData;
    CarSaveData owned(carId, 0, ResourceType::Coin, catalogue.CarUpgrade);
    for (int i = 0; i < stars; ++i)
      ++owned.carPartLevel[catalogue.CarUpgrade[size_t(i) % catalogue.CarUpgrade.size()].PartName];
    panel = CarNumbers(*CarDataManager::Instance()->GetCarData(carId), &owned);
  }
  Driven measured{panel, 0, 0, 0, 0};
  Course straight(carId, &panel);
  measured.sprint = straight.Sprint();
  for (float before = 0; straight.car->speed > before + 0.05f;) {
    before = straight.car->speed;
    straight.app.Run(1);
  }
  measured.top = straight.car->speed;
  measured.stop = Course(carId, &panel).Stop();
  measured.corner = Course(carId, &panel).Corner();
  return measured;
}

// From one level to the next, an additional gear change during the measurement may cost more than the star gains. Every
// star has to be felt all the same, so it gains at least a third of what the garage shows.
void LetEachStarCount(std::vector<CarStat>& levels, float CarStat::* torque, float CarStat::* factor) {
  constexpr float leastShare = 0.35f;
  for (size_t i = 1; i < levels.size(); ++i) {
    const CarStat& before = levels[i - 1];
    CarStat& now = levels[i];
    const float shown = now.*torque / before.*torque, least = 1 + (shown - 1) * leastShare;
    now.*factor = std::max(now.*factor, before.*factor * least / shown);
  }
}

}  // namespace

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

// For bench/cars: finds the factors that make a car as good on the road as its numbers say, for each star. The script
// writes the printed numbers into the catalogue, by their position.
TEST(RoadTable, Calibrate) {
  const char* which = std::getenv("CAR");
  if (!which) GTEST_SKIP() << "CAR=53 selects a car";
  const int carId = std::atoi(which);
  std::vector<CarStat> levels;
  {
    TestApp app;
    levels = CarDataManager::Instance()->GetCarData(carId)->StatInfo;
  }
  // What the shown numbers mean: seconds to 100 km/h, and metres from there to a stop. Each is `ofOne` times the number
  // to the power of `power`.
  const struct Promise {
    float CarStat::*shown, CarStat::*torque, CarStat::*factor;
    float ofOne, power;
    float (Course::*drive)();
  } promises[] = {
      {&CarStat::Acceleration, &CarStat::EngineTorque, &CarStat::Pull, 9.05f, -1.06f, &Course::Sprint},
      {&CarStat::Braking, &CarStat::BrakeTorque, &CarStat::Hold, 55.5f, -1.09f, &Course::Stop},
  };
  for (const Promise& p : promises) {
    constexpr int rounds = 4;
    const auto measure = [&](CarStat& stat) { return (Course(carId, &stat).*p.drive)(); };
    for (CarStat& stat : levels) {
      stat.*p.factor = 1;
      for (int i = 0; i < rounds; ++i) stat.*p.factor *= measure(stat) / (p.ofOne * std::pow(stat.*p.shown, p.power));
    }
    LetEachStarCount(levels, p.torque, p.factor);
    // Then the garage shows what was measured. The product of torque and factor, which drives the car, stays the same.
    for (CarStat& stat : levels) {
      const float more = std::pow(measure(stat) / p.ofOne, 1 / p.power) / (stat.*p.shown);
      stat.*p.torque *= more;
      stat.*p.factor /= more;
    }
  }
  fmt::print("levels {}", carId);
  for (const CarStat& stat : levels)
    fmt::print(" {:.0f} {:.4f} {:.0f} {:.4f}", stat.EngineTorque, stat.Pull, stat.BrakeTorque, stat.Hold);
  fmt::print("\n");
}

// For bench/cars: measures one car with the given number of stars. The script reads the numbers by their position.
TEST(RoadTable, Tell) {
  const char* which = std::getenv("CAR");
  if (!which) GTEST_SKIP() << "CAR=\"0 25\" selects a car and its stars";
  int carId = 0, stars = 0;
  std::istringstream(which) >> carId >> stars;
  const Driven d = MeasureCar(carId, stars);
  TestApp app;
  fmt::print("car {} {} {} {:.0f} {:.1f} {:.3f} {:.3f} {:.3f} {:.2f} {:.3f} {:.3f}\n",
             CarDataManager::Instance()->GetCarData(carId)->PrefabName,
             CarDataManager::Instance()->GetCarData(carId)->Tier, stars, d.panel.MaxSpeed, d.top, d.panel.Acceleration,
             d.sprint, d.panel.Braking, d.stop, d.panel.Grip * 1000, d.corner);
}
