/*
 * Declares the lesson of picking up and dropping a passenger as a chain of stages, with hooks for
 * the menus, the start of the drive and the frame update. Private helpers answer whether the car
 * stands and how far the target is.
 */
#pragma once
#include "game/tutorial/GuidedMission.h"

// The first passenger: stop in the blue ring, wait, and stop in the yellow one.
class TutorialMissionTwo : public GuidedMission {
 public:
  // The driving stages run from the first gas over the approach, the brake and the stop in the
  // circle to the drop point; None is the state before the first.
  enum class TutorialStages {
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
  TutorialStages tutorialStages = TutorialStages::None, currentTutorialStage = TutorialStages::None;
  bool isCarHitPickupPoint = false;

  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnGarageOpened() override;
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void SetActiveOnScreenText(bool active) override { ShowHeldText(active); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionTwo, GuidedMission)

 private:
  void TakeBrake();
  void HasStopped();
  // This and ToTarget are const, so asking them leaves the lesson's stage alone.
  bool Stands() const;
  float ToTarget() const;  // metres
};
