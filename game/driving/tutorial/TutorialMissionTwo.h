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

// Guides the player through the first passenger mission: brake, stop in the blue ring, wait for the passenger to get
// in, and drive to the yellow ring.
class TutorialMissionTwo : public Staged<FirstRideStages> {
 public:
  bool isCarHitPickupPoint = false;

  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  // The shop hides the guide's text, and calls this when it closes. The text asks the player to buy a first car, so it
  // stays hidden if they have one by now.
  void SetActiveOnScreenText(bool active) override { ShowCurrentText(active && !HasCar()); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionTwo, GuidedMission)

 protected:
  Briefing Lines() const override { return ToFirstStory(); }

 private:
  void WaitForBrake();
  void OnStopped();
  bool IsStanding() const;
  float DistanceToTarget() const;  // metres
};
