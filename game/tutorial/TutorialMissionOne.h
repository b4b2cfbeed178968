#pragma once
#include "game/tutorial/GuidedMission.h"

class VKX_AICarController;

// Another first drive, for a course with a jump: away from the police, who wait until the player gives gas.
class TutorialMissionOne : public GuidedMission {
 public:
  enum class TutorialStages {
    None,
    SelectMissionType,
    AcceptMission,
    Intro,
    TakeGasInput,
    TrackGasInput,
    TrackJump,
    TrackAir,
    TrackLand,
    TrackSteer
  };
  TutorialStages tutorialStages = TutorialStages::None, currentTutorialStage = TutorialStages::None;
  std::vector<Ref<VKX_AICarController>> cops;

  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnGarageOpened() override {}
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnTutorialMilestone(int milestone) override;
  void OnMissionComplete() override;
  void SetActiveOnScreenText(bool active) override { ShowHeldText(active); }
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionOne, GuidedMission)

 private:
  Routine Intro();
  void LetCopsDrive(bool drive);
  void KeepOnTheGas();
};
