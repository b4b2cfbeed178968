#pragma once
#include "game/driving/player/cars/CarData.h"
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"

// A car in the garage: its static data, the upgrade levels of its parts, and its stats now and one level higher.
class CarShopModel : public Component {
 public:
  int carId = -1;
  const CarDataInfo* staticData = nullptr;              // null before Refresh()
  std::optional<std::map<std::string, int>> partLevel;  // empty if the player doesn't own the car
  Ref<CarSkinMaterialSwapper> skinSwapper;

  void Refresh();                              // reloads the data and levels of `carId`
  int CurrentLevel() const;                    // sum of the levels of all parts, which is the car's number of stars
  int LevelOf(const std::string& part) const;  // −1 if the player doesn't own the car, or there is no such part
  int SpeedLevel() const { return ClampLevel(LevelOf("Body")); }
  int AccLevel() const;  // average of engine and turbo
  int BrakesLevel() const { return ClampLevel(LevelOf("Brakes")); }
  int GripLevel() const { return ClampLevel(LevelOf("Wheels")); }

  float Speed() const { return Stat(SpeedLevel(), &CarStat::MaxSpeed); }
  float Acceleration() const { return Stat(AccLevel(), &CarStat::Acceleration); }
  float Braking() const { return Stat(BrakesLevel(), &CarStat::Braking); }
  float Grip() const { return Stat(GripLevel(), &CarStat::Grip); }
  float NextSpeed() const { return Stat(SpeedLevel() + 1, &CarStat::MaxSpeed); }
  float NextAcceleration() const { return Stat(AccLevel() + 1, &CarStat::Acceleration); }
  float NextBraking() const { return Stat(BrakesLevel() + 1, &CarStat::Braking); }
  float NextGrip() const { return Stat(GripLevel() + 1, &CarStat::Grip); }

  int Tier() const { return staticData->Tier; }
  int UnlocksAt() const { return staticData->UnlocksAt; }
  bool UseNos() const { return staticData->UseNos; }
  const std::string& DisplayName() const { return staticData->DisplayName; }
  const std::string& CarName() const { return staticData->PrefabName; }
  const std::string& Description() const { return staticData->Description; }
  int Coin() const { return staticData->Coin; }
  int Diamond() const { return staticData->Diamond; }

  void OnCreate() override { skinSwapper = Get<CarSkinMaterialSwapper>(); }
  MEMBERS(CarShopModel, Component, carId)

 private:
  static int ClampLevel(int level);  // limits it to the levels that are for sale
  float Stat(int level, float CarStat::* value) const;
};
