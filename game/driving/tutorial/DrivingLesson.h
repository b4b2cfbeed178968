#pragma once
#include "game/driving/tutorial/GuidedMission.h"

class VKX_AICarController;

// What the three forms of the very first drive have in common: how the map leads to it, and the wait before it, in
// which nothing can be pressed and other cars stand still.
class DrivingLesson : public GuidedMission {
 public:
  std::vector<Ref<VKX_AICarController>> cops;

  void StartTutorial() override;
  void OnMissionComplete() override;
  void Reset() override;
  MEMBERS(DrivingLesson, GuidedMission)

 protected:
  OnTheWay Lines() const override { return {.map = {selectMission}}; }
  void HoldCar(VKX_CarControllerV3& car);
  void GiveCar(bool steering);
};

enum class LessonStages {
  None,
  SelectMissionType,
  AcceptMission,
  Intro,
  TakeGasInput,
  TrackGasInput,
  TrackSteer,
  ShowMiniMap,
  StopInZone
};
