#pragma once
#include "game/driving/missions/Mission.h"

class Dropoff;
class Pickup;

// A ride for one passenger, from the pickup to the drop-off.
class PassengerMission : public Mission {
 public:
  enum class MissionState { READY, STARTED, ENDED };

  Ref<Pickup> start;
  Ref<Dropoff> goal;
  MissionState missionState = MissionState::READY;

  PassengerMission(Pickup* start, Dropoff* goal, int coins);
  vec3 GetTargetPoint() const override;
  float GetMissionDistance() const override;
  void Show(bool show) override;
  void CleanUp() override;
  virtual void PickedUp();
  virtual void DroppedOff();
  Transform* GetPickupTransform() const;
  Transform* GetDropoffTransform() const;
};
