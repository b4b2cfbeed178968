#pragma once
#include "game/driving/tutorial/GuidedMission.h"

class VKX_AICarController;

// Base of the three versions of the first drive. Leads to it from the map, and doesn't let the player drive or press
// anything before it starts.
class DrivingLesson : public GuidedMission {
 public:
  std::vector<Ref<VKX_AICarController>> cops;

  void StartTutorial() override;
  void OnMissionComplete() override;
  void Reset() override;
  MEMBERS(DrivingLesson, GuidedMission)

 protected:
  Briefing Lines() const override { return {.map = {selectMission}}; }
  void HoldCar(VKX_CarControllerV3& car);
  void ReleaseCar(bool steering);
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
