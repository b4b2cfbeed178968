#pragma once
#include "game/Game.h"

// A dialog that can be closed with the back key.
class QvDialogMono : public Component {
 public:
  bool canDismissWithBackButton = true;

  virtual void OnAndroidBackButtonPressed();  // closes it

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(QvDialogMono, Component, canDismissWithBackButton)

 protected:
  void RegisterDialogForBackButton();  // call it again if the dialog stays open after a press
  void UnregisterDialogFromBackButton();
};
