#pragma once
#include "game/shared/ui/QvDialogMono.h"

class EntryPanel;

// The menu of a paused race.
class PauseMenu : public QvDialogMono {
 public:
  Ref<SceneObject> resumeButton, retryButton, rewindButton, abandonMissionButton;
  Ref<EntryPanel> retryCost;

  void UpdateSetActive(bool isActive);
  void ResumeGame();
  void RestartMission();
  void CheckConditionsAndRestartMission();  // the same, but doesn't report how this run ended
  void QuitGame();
  void RewindMission();  // only hides the menu, so the race stays paused; no button calls it
  void OnAndroidBackButtonPressed() override;

  void OnEnable() override;
  MEMBERS(PauseMenu, QvDialogMono, resumeButton, retryButton, rewindButton, abandonMissionButton, retryCost, ResumeGame,
          RestartMission, QuitGame, RewindMission)
};
