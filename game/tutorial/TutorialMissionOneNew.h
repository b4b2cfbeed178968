#pragma once
#include "game/tutorial/GuidedMission.h"

class VKX_AICarController;

// The first drive: to the garage, in a car that is not his own. Three milestones on the way teach to steer, to read the
// map and to stop in a ring.
class TutorialMissionOneNew : public GuidedMission {
 public:
  enum class TutorialStages {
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
  TutorialStages tutorialStages = TutorialStages::None, currentTutorialStage = TutorialStages::None;
  Ref<Text> guideTitleText;
  Ref<SceneObject> guideCharacterImage, garageImage;
  std::vector<Ref<VKX_AICarController>> cops;
  bool miniMapShowing = false, isPopupDismissed = false;
  int miniMapFlash = 0, currentMilestone = -1;

  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnGarageOpened() override;
  void StartInGameTutorial(VKX_CarControllerV3* car) override;
  void OnTutorialMilestone(int milestone) override;
  void OnMissionComplete() override;
  void SetActiveOnScreenText(bool active) override;
  void Reset() override;
  void OnUpdate() override;
  MEMBERS(TutorialMissionOneNew, GuidedMission, guideTitleText, guideCharacterImage, garageImage)

 private:
  void UpdateText(const std::string& title, const std::string& text, bool isActive);
  void ShowPicture(bool ofGarage);
  Routine Intro();
};
