#pragma once
#include "game/Game.h"

// Closes a window by itself, some game time after it was opened.
class WindowDisappear : public Component {
 public:
  bool autoClose = true;
  float closeInSeconds = 2;
  void OnEnable() override;
  MEMBERS(WindowDisappear, Component, autoClose, closeInSeconds)

 private:
  void Close() { object->SetActive(false); }
};

// Like WindowDisappear, but always, and after whole seconds.
class selfVanish : public Component {
 public:
  int secondsToDisappear = 5;
  void OnEnable() override { Later(float(secondsToDisappear), &selfVanish::Vanish); }
  MEMBERS(selfVanish, Component, secondsToDisappear)

 private:
  void Vanish() { object->SetActive(false); }
};
