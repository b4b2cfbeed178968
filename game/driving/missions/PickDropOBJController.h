#pragma once
#include "game/driving/missions/Errands.h"
#include "game/shared/core/Singleton.h"

class PassengerMission;

// Creates rides with passengers and their destinations, and timed errands. Nothing in the game starts errands so far.
//   PickDropOBJController.cpp rides   ErrandControl.cpp errands
class PickDropOBJController : public Singleton<PickDropOBJController> {
 public:
  using Errand = GameObjectives::PickupDropoff;
  using Errands = std::vector<std::shared_ptr<Errand>>;

  Ref<Transform> missionHolder;  // parent of all their markers

  // Rides
  std::shared_ptr<PassengerMission> GetNewMission(int missionType, int level);  // level: passengers delivered so far
  std::shared_ptr<PassengerMission> GetNewPickupTutorialMission();
  static int GetMissionReward(vec3 pickup, vec3 dropoff);

  // Errands, which are called missions here
  int missionTime = 0;  // whole seconds left of the current one
  std::shared_ptr<Errand> currentMission;
  void StartNewMission() { GetNextMission(); }  // for a button
  void NextLongPickup() { GetNextMission(); }   // for another button
  void GetNextMission();                        // replaces the current one
  std::shared_ptr<Errand> GetNewRandomPickDrop(int baseBounty, int randomBounty);
  void CompleteMission(Errand* errand);
  void CancelCurrentMission();
  void ResetTimer();  // restarts the timers of all errands
  bool IsMissionFailed() const { return currentMission && missionTime < 1; }
  vec3 GetCurrentTargetPoint() const { return currentMission ? currentMission->getTargetPoint() : vec3(0); }
  const Errands& GetPickDropObjs() const { return pickupDropoff; }
  static float GetExpectedTime(const SceneObject& car, const Pickup& pickup, const Dropoff& dropoff);  // seconds
  // Whether the expected time suits an errand. Also sets the time limit, without the extra seconds that
  // GetNewRandomPickDrop() adds. Not called so far.
  static bool WithinTime(const SceneObject& car, const Pickup& pickup, const Dropoff& dropoff, float& timeLimit);
  static int GetPickUpBounty(int base, int random);

  void OnQuit() override;
  MEMBERS(PickDropOBJController, Component, missionHolder, StartNewMission, NextLongPickup)

 private:
  void TimingHandler(float secondsLeft);
  void Remove(Errand* errand);
  std::shared_ptr<PassengerMission> MakeRide(Pickup* pickup, Dropoff* dropoff, bool taxi);
  Errands pickupDropoff;  // the current errand, until it is completed or cancelled
};
