#pragma once
#include "game/missions/MissionData.h"
#include "game/tutorial/GuidedMission.h"

// A race that is lost until the engine is stronger. The better engine ends the level as well as a victory does.
class TutorialMissionThree : public GuidedMission {
 public:
  enum class TutorialStages {
    None,
    SelectMissionType,
    AcceptMission,
    TakeGasInput,
    TrackGasInput,
    MissionFailed,
    Upgraded
  };
  TutorialStages tutorialStages = TutorialStages::None, currentTutorialStage = TutorialStages::None;
  SharedMission currentMissionData;  // what the race pays

  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnGarageOpened() override;
  void OnMissionStarted() override;
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnMissionComplete() override;
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionThree, GuidedMission)

 private:
  void PayForTheEngine();
};
