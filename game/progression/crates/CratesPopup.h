#pragma once
#include "game/ui/UIState.h"
#include "game/ui/QvDialogMono.h"

// Crates, and the keys that open them.
class CratesPopup : public QvDialogMono {
 public:
  static inline Event<> OnCratesPopupOpened;
  void OpenCratesPopup();
  void OpenCratesPopupFrom(UIState oldState);
  void CloseCratesPopup();
  MEMBERS(CratesPopup, QvDialogMono, OpenCratesPopup, CloseCratesPopup)
};
