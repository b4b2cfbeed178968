#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "game/shared/ui/QvDialogMono.h"

// Lets the player choose the name that others see.
class CustomNameForm : public QvDialogMono {
 public:
  Ref<TextField> usernameText;
  Ref<Text> nameInstructionsPrompt;

  void SetUsername();
  void OnAndroidBackButtonPressed() override;  // closes the form and returns to the settings

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(CustomNameForm, QvDialogMono, usernameText, nameInstructionsPrompt, SetUsername, OnAndroidBackButtonPressed)
};
