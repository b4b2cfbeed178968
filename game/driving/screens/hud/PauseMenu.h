#pragma once
#include "game/shared/ui/QvDialogMono.h"

class EntryPanel;

// Opens over a paused race.
class PauseMenu : public QvDialogMono {
 public:
  Ref<SceneObject> resumeButton, retryButton, rewindButton, abandonMissionButton;
  Ref<EntryPanel> retryCost;

  void UpdateSetActive(bool isActive);
  void ResumeGame();
  void RestartMission();
  void CheckConditionsAndRestartMission();
  void QuitGame();
  void RewindMission();  // only closes it: the rewind is offered on the road
  void OnAndroidBackButtonPressed() override;

  void OnEnable() override;
  MEMBERS(PauseMenu, QvDialogMono, resumeButton, retryButton, rewindButton, abandonMissionButton, retryCost, ResumeGame,
          RestartMission, QuitGame, RewindMission)
};
