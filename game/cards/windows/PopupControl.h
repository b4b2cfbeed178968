#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

// Closes a window by a tap beside it: presses the button that would close it.
class PopupControl : public Component {
 public:
  Ref<Button> CloseButton;
  bool manualCloseOnly = false;               // a tap beside the window does nothing
  static inline bool allManualClose = false;  // the same for all windows, while a reward is shown
  static inline Event<PopupControl&> anyEnabled;
  static inline Event<> closeAll;  // to be raised: closes all windows that have one

  void Close();
  void ForceClose();
  void SetManualClose(bool manual) { manualCloseOnly = manual; }

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(PopupControl, Component, CloseButton, manualCloseOnly, Close, ForceClose)
};
