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
  // The text that the shop has hidden asks the player to buy a car. It doesn't come back if they have one by now.
  void SetActiveOnScreenText(bool active) override { ShowHeldText(active && !HasCar()); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionTwo, GuidedMission)

 protected:
  Briefing Lines() const override { return ToFirstStory(); }

 private:
  void TakeBrake();
  void OnStopped();
  bool IsStanding() const;
  float DistanceToTarget() const;  // metres
};
