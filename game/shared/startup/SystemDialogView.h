#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Text.h"
#include "game/Game.h"
#include "game/shared/core/TimeHold.h"

// Draws system dialogs above everything else, in every scene and from the first frame on.
class SystemDialogView : public Component {
 public:
  Ref<SceneObject> panel;
  Ref<Text> title, message;
  Ref<Group> answers;
  std::vector<Ref<Button>> buttons;  // only as many are shown as the dialog needs

  void OnStart() override;
  MEMBERS(SystemDialogView, Component, panel, title, message, answers, buttons)

 private:
  void Refresh();
  Routine DelayAnswers();
  TimeHold raceHold;  // stops a race while the player reads
};
