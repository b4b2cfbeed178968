#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// Opens the season pass from the garage. Has a badge while a reward can be claimed.
class RacePassButton : public Component {
 public:
  Ref<Button> button;
  Ref<SceneObject> notification;

  void SetInteractable(bool interactable);
  void UpdateNotification();
  void OnEnable() override { Run(Watch()); }
  void OnStart() override;
  MEMBERS(RacePassButton, Component, button, notification)

 private:
  void ShowAfterTutorial();
  Routine Watch();
};
