#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "game/ui/QvDialogMono.h"

// The player chooses the name that others read.
class CustomNameForm : public QvDialogMono {
 public:
  Ref<TextField> usernameText;
  Ref<Text> nameInstructionsPrompt;

  void SetUsername();
  static bool IsAcceptable(const std::string& name);  // it holds none of the words that nobody wants to read

  void OnEnable() override;
  MEMBERS(CustomNameForm, QvDialogMono, usernameText, nameInstructionsPrompt, SetUsername, OnAndroidBackButtonPressed)
};
