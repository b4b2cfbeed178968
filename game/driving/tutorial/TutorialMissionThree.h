#pragma once
#include "game/driving/player/missions/MissionData.h"
#include "game/driving/tutorial/GuidedMission.h"

enum class LostRaceStages {
  None,
  SelectMissionType,
  AcceptMission,
  TakeGasInput,
  TrackGasInput,
  MissionFailed,
  Upgraded
};

// The first race against a rival. Who loses it is sent for a better engine, which ends the level as well as a victory.
class TutorialMissionThree : public Staged<LostRaceStages> {
 public:
  SharedMission currentMissionData;  // what the race pays

  static bool WasLost();  // also in an earlier run of the game; not by who has left it before its end

  void StartTutorial() override;
  void OnMissionStarted() override;
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnMissionComplete() override;
  void OnMissionFailed() override;
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionThree, GuidedMission)

 protected:
  OnTheWay Lines() const override;

 private:
  void PayForTheEngine();
};
