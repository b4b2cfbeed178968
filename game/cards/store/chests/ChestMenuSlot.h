#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Not used so far.

// A place with a timer of its own, which runs on while the game is closed. It stores when the waiting began, not which
// chest it holds.
class ChestMenuSlot : public Component {
 public:
  int chestSlotNum = 0;
  Ref<Text> timerText, rubyCount;
  float minutesToWait = 180;
  bool readyToOpen = false;

  bool TimerActive() const;
  void SetTimerActive(bool active);
  int64_t TimeToOpen() const;  // ticks at which the waiting began; 0: never
  void SetTimeToOpen(int64_t ticks);

  void OnUpdate() override;
  MEMBERS(ChestMenuSlot, Component, chestSlotNum, timerText, rubyCount, minutesToWait, readyToOpen)
};
