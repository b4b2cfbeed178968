#pragma once
#include "game/ui/windows/PopupControl.h"
#include "game/ui/windows/QvWindow.h"

// Shows what a player of the card game has won.
class RewardPopup : public QvWindow {
 public:
  static inline bool& popupActive = PopupControl::allManualClose;
  MEMBERS(RewardPopup, QvWindow)
};
