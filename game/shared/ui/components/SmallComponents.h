#pragma once
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/Toggle.h"
#include "game/Game.h"

// Small components for use in content, each with a single purpose.

// Stretches its rectangle over the whole screen, and a little beyond the edges, whatever panel it belongs to.
class ScreenBackdrop : public Component {
 public:
  static constexpr bool isUI = true;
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

// Calls one action when the Toggle on the same object is switched on, and another when it is switched off.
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

// Raises an event when its object is activated or deactivated.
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

// Moves its canvas above all others while one of the tracked objects is active. Two of these components must not track
// the same object: the first one to be disabled would remove the other's notifier.
class CanvasSortingTempOverride : public Component {
 public:
  static constexpr int OVERRIDE_SORTING_ORDER = 999;
  std::vector<Ref<SceneObject>> trackedObjects, tempObjects;  // `tempObjects` are active only during that time

  void UpdateSortingOrder();
  void SetTempObjectsState(bool active);
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(CanvasSortingTempOverride, Component, trackedObjects, tempObjects)

 private:
  bool FindCanvas();
  void SetRaised(bool raised);
  Ref<Canvas> canvas;
  int originalSortingOrder = 0;
  bool originalOwnOrder = true;
};

// Lets touches through the transparent parts of its picture.
class Clickable : public Component {
 public:
  float alphaThreshold = 0.1f;
  void OnStart() override {
    if (Image* image = Get<Image>()) image->solidFrom = alphaThreshold;
  }
  MEMBERS(Clickable, Component, alphaThreshold)
};
