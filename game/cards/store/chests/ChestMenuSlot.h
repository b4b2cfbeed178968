#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// A chest slot with its own timer, which continues while the game is closed. Only the start time is saved, not the
// chest. Not used so far.
class ChestMenuSlot : public Component {
 public:
  int chestSlotNum = 0;
  Ref<Text> timerText, rubyCount;
  float minutesToWait = 180;
  bool readyToOpen = false;

  bool TimerActive() const;
  void SetTimerActive(bool active);
  int64_t TimeToOpen() const;  // start time in ticks; 0: never started
  void SetTimeToOpen(int64_t ticks);

  void OnUpdate() override;
  MEMBERS(ChestMenuSlot, Component, chestSlotNum, timerText, rubyCount, minutesToWait, readyToOpen)
};
