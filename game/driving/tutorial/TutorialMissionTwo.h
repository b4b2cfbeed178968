#pragma once
#include "game/driving/tutorial/GuidedMission.h"

enum class FirstRideStages {
  None,
  SelectMissionType,
  AcceptMission,
  TakeGasInput,
  CheckDistanceFromPickupPoint,
  TakeBrakeInput,
  GotBrakeInput,
  CheckIsCarStopsInsidePickCircle,
  CheckIsPassengerPicked,
  CheckDistanceFromDropPoint
};

// The first passenger: stop in the blue ring, wait, and stop in the yellow one.
class TutorialMissionTwo : public Staged<FirstRideStages> {
 public:
  bool isCarHitPickupPoint = false;

  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  // The words that the shop has hidden ask him to buy a car. They don't come back once he has one.
  void SetActiveOnScreenText(bool active) override { ShowHeldText(active && !HasCar()); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionTwo, GuidedMission)

 protected:
  OnTheWay Lines() const override { return ToFirstStory(); }

 private:
  void TakeBrake();
  void HasStopped();
  bool Stands() const;
  float ToTarget() const;  // metres
};
