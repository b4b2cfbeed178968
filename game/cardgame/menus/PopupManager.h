#pragma once
#include <deque>

#include "game/core/Singleton.h"

// Popups of the card game's menus that wait for each other.
class PopupManager : public StrictSingleton<PopupManager> {
 public:
  void PopupClosed();  // shows the oldest of those that wait

  void OnCreate() override;
  MEMBERS(PopupManager, Component)

 private:
  std::deque<Action<>> waiting;
};
