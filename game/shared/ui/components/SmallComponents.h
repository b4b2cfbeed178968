#pragma once
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/Toggle.h"
#include "game/Game.h"

// Parts that content drops onto an object, each for one thing.

// Covers the whole screen, and a little more, whatever panel it lies in.
class ScreenBackdrop : public Component {
 public:
  static constexpr bool flat = true;
  static constexpr float EdgeBleedPixels = 2;
  void FitToScreen();
  void OnEnable() override { FitToScreen(); }
  void OnLateUpdate() override { FitToScreen(); }
  MEMBERS(ScreenBackdrop, Component)
};

// Takes touches and draws nothing.
class Touchable : public Widget {
 public:
  MEMBERS(Touchable, Widget)
};

namespace StandardModules::UI {

// Separate callbacks for on and off.
class QvToggle : public Component {
 public:
  bool toggleEnabled = true;
  Operations onToggledOn, onToggledOff;
  void OnCreate() override;
  MEMBERS(QvToggle, Component, toggleEnabled, onToggledOn, onToggledOff)

 private:
  void OnChanged(bool on);
  Ref<Toggle> _toggle;
};

}  // namespace StandardModules::UI

// Tells when its object appears or disappears.
class StateNotifier : public Component {
 public:
  Event<> OnStateChanged;
  void OnStart() override { wasActive = object->Active(); }
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(StateNotifier, Component)

 private:
  bool wasActive = false;
};

// Lifts its canvas above all others while one of some objects is shown. No two of these may track the same object: the
// first to be switched off would take the notifier from the other.
class CanvasSortingTempOverride : public Component {
 public:
  static constexpr int OVERRIDE_SORTING_ORDER = 999;
  std::vector<Ref<SceneObject>> trackedObjects, tempObjects;  // the latter are shown meanwhile

  void UpdateSortingOrder();
  void SetTempObjectsState(bool active);
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(CanvasSortingTempOverride, Component, trackedObjects, tempObjects)

 private:
  bool FindCanvas();
  void Raise(bool above);
  Ref<Canvas> canvas;
  int originalSortingOrder = 0;
  bool originallyApart = true;
};

// Touches go through the transparent parts of its picture.
class Clickable : public Component {
 public:
  float alphaThreshold = 0.1f;
  void OnStart() override {
    if (Image* image = Get<Image>()) image->solidFrom = alphaThreshold;
  }
  MEMBERS(Clickable, Component, alphaThreshold)
};
