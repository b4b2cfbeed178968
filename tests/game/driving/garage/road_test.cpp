// What the garage promises of a car, driven on the road.
#include "game/driving/player/CarSaveData.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "tests/game/driving/vehicles/Course.h"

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

// From one level to the next a change of gear may come into the measured stretch and cost more than the star gives. The
// star must be felt all the same: a third of what the garage shows for it is the least.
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

// Each of a car's stars is felt; of two cars, the one with the higher number wins. Within a hundredth a change of gear
// may decide. No two of a tier are alike.
TEST(RoadTable, WhoShowsMoreInTheGarageIsBetterOnTheRoad) {
  constexpr float sameCar = 1.001f, another = 1.01f;
  struct Car {
    int id, tier, stars;
    Driven driven;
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
    car.driven = Drive(car.id, car.stars);
    EXPECT_NEAR(car.driven.top, car.driven.panel.MaxSpeed, 1) << "car " << car.id << " with " << car.stars;
  }
  for (const Car& first : cars)
    for (const Car& second : cars) {
      const Driven &a = first.driven, &b = second.driven;
      SCOPED_TRACE(fmt::format("cars {} and {} with {} and {}", first.id, second.id, first.stars, second.stars));
      const float more = first.id == second.id ? sameCar : another;
      if (a.panel.Acceleration > more * b.panel.Acceleration) EXPECT_LT(a.sprint, b.sprint);
      if (a.panel.Braking > more * b.panel.Braking) EXPECT_LT(a.stop, b.stop);
      if (a.panel.Grip > more * b.panel.Grip) EXPECT_GT(a.corner, b.corner);
      if (first.id >= second.id || first.tier != second.tier || first.stars != second.stars) continue;
      EXPECT_GT(std::abs(a.top - b.top) + std::abs(a.sprint - b.sprint) + std::abs(a.stop - b.stop), 1);
    }
}

// For bench/cars: what makes one car as good on the road as its numbers say, star by star. The
// script writes the printed numbers into the catalogue, by their place.
TEST(RoadTable, Calibrate) {
  const char* which = std::getenv("CAR");
  if (!which) GTEST_SKIP() << "CAR=53 names a car";
  const int carId = std::atoi(which);
  std::vector<CarStat> levels;
  {
    TestApp app;
    levels = CarDataManager::Instance()->GetCarData(carId)->StatInfo;
  }
  // What a shown number stands for: seconds to 100 km/h, and metres from there to a stop. Each is `ofOne` times the
  // number to the `power`.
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
    const auto given = [&](CarStat& stat) { return (Course(carId, &stat).*p.drive)(); };
    for (CarStat& stat : levels) {
      stat.*p.factor = 1;
      for (int i = 0; i < rounds; ++i) stat.*p.factor *= given(stat) / (p.ofOne * std::pow(stat.*p.shown, p.power));
    }
    LetEachStarCount(levels, p.torque, p.factor);
    // The garage then shows what the road gives. The product of torque and factor, which drives the car, stays.
    for (CarStat& stat : levels) {
      const float more = std::pow(given(stat) / p.ofOne, 1 / p.power) / (stat.*p.shown);
      stat.*p.torque *= more;
      stat.*p.factor /= more;
    }
  }
  fmt::print("levels {}", carId);
  for (const CarStat& stat : levels)
    fmt::print(" {:.0f} {:.4f} {:.0f} {:.4f}", stat.EngineTorque, stat.Pull, stat.BrakeTorque, stat.Hold);
  fmt::print("\n");
}

// For bench/cars: one car with the given number of stars. The script reads the numbers by their place.
TEST(RoadTable, Tell) {
  const char* which = std::getenv("CAR");
  if (!which) GTEST_SKIP() << "CAR=\"0 25\" names a car and its stars";
  int carId = 0, stars = 0;
  std::istringstream(which) >> carId >> stars;
  const Driven d = Drive(carId, stars);
  TestApp app;
  fmt::print("car {} {} {} {:.0f} {:.1f} {:.3f} {:.3f} {:.3f} {:.2f} {:.3f} {:.3f}\n",
             CarDataManager::Instance()->GetCarData(carId)->PrefabName,
             CarDataManager::Instance()->GetCarData(carId)->Tier, stars, d.panel.MaxSpeed, d.top, d.panel.Acceleration,
             d.sprint, d.panel.Braking, d.stop, d.panel.Grip * 1000, d.corner);
}
