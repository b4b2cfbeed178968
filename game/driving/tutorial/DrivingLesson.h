#pragma once
#include "game/driving/tutorial/GuidedMission.h"

class VKX_AICarController;

// Base of the three versions of the first drive. Starts the drive without the map, unless a version overrides that, and
// can hold the car until an introduction is over.
class DrivingLesson : public GuidedMission {
 public:
  std::vector<Ref<VKX_AICarController>> cops;  // the drivers of all other cars, collected by HoldCar()

  void StartTutorial() override;
  void OnMissionComplete() override;
  void Reset() override;
  MEMBERS(DrivingLesson, GuidedMission)

 protected:
  Briefing Lines() const override { return {.map = {selectMission}}; }
  void HoldCar(VKX_CarControllerV3& car);
  void ReleaseCar(bool showSteering);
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
