#pragma once
#include "game/cards/store/wheel/RouletteWheel.h"
#include "game/cards/windows/QvWindow.h"

struct DailySpinPrizes {
  std::vector<RouletteEntry> entries;
};
FIELDS(DailySpinPrizes, entries)

// The wheel that the player may spin for free once a day.
class DailySpin : public QvWindow {
 public:
  Ref<RouletteWheel> wheel;
  Ref<Text> nextSpinText;

  static bool IsFree();  // today's spin hasn't been used
  void Won(const RouletteEntry& entry);

  void OnStart() override { PrepareWheel(); }
  void OnUpdate() override;
  MEMBERS(DailySpin, QvWindow, wheel, nextSpinText)

 private:
  void PrepareWheel();
  bool wasFree = true;    // in the last frame
  int64_t spinStart = 0;  // ticks; when the wheel last stood still
};

// Opens the wheel. Shows a badge while the spin is free.
class DailySpinButton : public Component {
 public:
  Ref<SceneObject> spinWindow, dot;  // a template with a DailySpin, and the badge
  void Open();
  void OnStart() override;
  void OnUpdate() override { ShowPart(dot, DailySpin::IsFree()); }
  MEMBERS(DailySpinButton, Component, spinWindow, dot, Open)
};
