#pragma once
#include "game/core/Singleton.h"

class Dropoff;
class PassengerMission;
class Pickup;

// Finds passengers, and places for them to go to.
class PickDropOBJController : public Singleton<PickDropOBJController> {
 public:
  Ref<Transform> missionHolder;  // above all their markers
  int missionTime = 0;           // whole seconds left of the current errand

  std::shared_ptr<PassengerMission> GetNewMission(int missionType, int level);  // level: passengers delivered so far
  std::shared_ptr<PassengerMission> GetNewPickupTutorialMission();
  static int GetMissionReward(vec3 pickup, vec3 dropoff);
  bool IsMissionFailed() const;

  MEMBERS(PickDropOBJController, Component, missionHolder)

 private:
  std::shared_ptr<PassengerMission> MakeRide(Pickup* pickup, Dropoff* dropoff, bool taxi);
};
