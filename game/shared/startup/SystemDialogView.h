#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Text.h"
#include "game/Game.h"
#include "game/shared/core/TimeHold.h"

// Draws the dialogs of the system above everything else, from the first frame on and in every scene.
class SystemDialogView : public Component {
 public:
  Ref<SceneObject> panel;
  Ref<Text> title, message;
  Ref<Group> answers;
  std::vector<Ref<Button>> buttons;  // as many are shown as the dialog has

  void OnStart() override;
  MEMBERS(SystemDialogView, Component, panel, title, message, answers, buttons)

 private:
  void Refresh();
  Routine LetHimSee();
  TimeHold whileHeReads;  // his race waits
};
