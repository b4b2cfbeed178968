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

// For buttons that open one window and close another.
class WindowHandler : public Component {
 public:
  void openWindow(SceneObject* window) { window->SetActive(true); }
  void closeWindow() { object->SetActive(false); }
  MEMBERS(WindowHandler, Component, closeWindow)
};

// Shows one of several tips, starting with a random one.
class TipController : public Component {
 public:
  std::vector<Ref<SceneObject>> tips;
  int currentTip = 0;
  void NextTip() { Turn(1); }
  void PrevTip() { Turn(-1); }
  void OnStart() override;
  MEMBERS(TipController, Component, tips, NextTip, PrevTip)

 private:
  void Turn(int step);
  void Show(int tip, bool visible) const;
};
