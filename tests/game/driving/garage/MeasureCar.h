#pragma once
#include "game/driving/player/CarSaveData.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "tests/game/driving/vehicles/Course.h"

struct Driven {
  CarStat panel;
  float top;     // km/h
  float sprint;  // seconds to 100 km/h
  float stop;    // metres from 100 km/h
  float corner;  // g at 100 km/h
};

// Measures a car whose stars are spread evenly over its parts, as players buy them.
inline Driven MeasureCar(int carId, int stars) {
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
