#pragma once
#include "game/Game.h"

// A dialog: while it is open, the back key answers it.
class QvDialogMono : public Component {
 public:
  bool canDismissWithBackButton = true;

  virtual void OnAndroidBackButtonPressed();  // closes it

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(QvDialogMono, Component, canDismissWithBackButton)

 protected:
  void RegisterDialogForBackButton();  // called again by dialogs that stay open after a press
  void UnregisterDialogFromBackButton();
};
