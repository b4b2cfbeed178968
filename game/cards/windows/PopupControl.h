#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// Closes a window if the player taps outside of it, by pressing its close button.
class PopupControl : public Component {
 public:
  Ref<Button> CloseButton;
  bool manualCloseOnly = false;               // taps outside of the window do nothing
  static inline bool allManualClose = false;  // the same for all windows, while a reward is shown
  static inline Event<PopupControl&> anyEnabled;
  static inline Event<> closeAll;  // raise it to close all windows that have a PopupControl

  // Does nothing while one of the flags above is set. ForceClose() ignores them.
  void Close();
  void ForceClose();
  void SetManualClose(bool manual) { manualCloseOnly = manual; }

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(PopupControl, Component, CloseButton, manualCloseOnly, Close, ForceClose)
};
