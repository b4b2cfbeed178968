#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "game/shared/ui/QvDialogMono.h"

// The player chooses the name that others read.
class CustomNameForm : public QvDialogMono {
 public:
  Ref<TextField> usernameText;
  Ref<Text> nameInstructionsPrompt;

  void SetUsername();
  void OnAndroidBackButtonPressed() override;  // closes it, and leads back to the settings

  void OnEnable() override;
  MEMBERS(CustomNameForm, QvDialogMono, usernameText, nameInstructionsPrompt, SetUsername, OnAndroidBackButtonPressed)
};
