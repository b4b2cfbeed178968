#pragma once
#include "engine/interface/Layout.h"
#include "game/shared/device/display/OrientationUpdater.h"
#include "game/shared/device/display/foldable/DuoDisplay.h"

// Components that adapt parts of the UI to foldable phones. Not used so far.

// Keeps a part clear of the camera in the corner, even if other code moves the part.
class DuoCameraCornerClearance : public Component {
 public:
  static constexpr bool isUI = true;
  static constexpr int order = 1000;
  void OnLateUpdate() override;
  void OnDisable() override;
  MEMBERS(DuoCameraCornerClearance, Component)

 private:
  vec2 basePosition{0};             // without the camera
  std::optional<vec2> lastWritten;  // if the part is elsewhere, other code has moved it
};

// Lets a part at the edge of the screen use the space beside the camera cutout.
class DuoEdgeFit : public Component {
 public:
  static constexpr bool isUI = true;
  static constexpr float CameraZoneWidth = 0.1f, CameraZoneHeight = 0.15f;  // fractions of the screen
  enum class Edge { Right, Left };
  Edge edge = Edge::Right;
  Ref<Rect> cameraBandReference;  // decides whether the part reaches the cutout; null = the part itself

  void QueueRefresh() { refreshPending = true; }
  // How many pixels a part may move outwards. The camera is at the top left, or, upside down, at the bottom right.
  static float ShiftPixels(float inset, float screenWidth, bool reachesCameraBand);
  static float RightEdgeShiftPixels(const Box& referenceBounds, const ScreenArea& safe, vec2 screen);
  static float LeftEdgeShiftPixels(const Box& referenceBounds, const ScreenArea& safe, vec2 screen);
  float SignedShift(float shift) const { return edge == Edge::Left ? -shift : shift; }

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnResize() override { QueueRefresh(); }
  void OnLateUpdate() override;
  MEMBERS(DuoEdgeFit, Component, edge, cameraBandReference)

 private:
  vec2 authoredPosition{0};
  bool refreshPending = false;
};

// Adds padding to a layout, so that its content stays inside the safe area.
class DuoSafeAreaPadding : public Component {
 public:
  static constexpr bool isUI = true;
  bool padLeft = true, padRight = true, padBottom = true;

  void QueueRefresh() { refreshPending = true; }
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  MEMBERS(DuoSafeAreaPadding, Component, padLeft, padRight, padBottom)

 private:
  vec4 WantedPadding() const;
  Ref<StackLayout> layoutGroup;
  vec4 authoredPadding{0};  // left, bottom, right, top
  bool refreshPending = false;
};

// Keeps a part centred on another one, even if the components above move that one.
class DuoFollowTarget : public Component {
 public:
  static constexpr bool isUI = true;
  static constexpr int order = 1200;  // after all components that may move the target
  DuoDisplays displays = DuoDisplays::Both;
  Ref<Rect> target;
  int targetChildIndex = -1;  // child of the target to follow; −1 = the target itself
  bool followX = true, followY = true;

  void OnCreate() override;
  void OnDisable() override { Restore(); }
  void OnLateUpdate() override;
  MEMBERS(DuoFollowTarget, Component, displays, target, targetChildIndex, followX, followY)

 private:
  const Rect* Followed() const;
  void Restore();
  vec2 authoredPosition{0};
  bool applied = false;
};

// Uses the tablet layout of a part on the narrow outer screen.
class DuoOuterTabletLayout : public Component {
 public:
  static constexpr bool isUI = true;
  static constexpr int order = 1000;
  void OnLateUpdate() override;
  MEMBERS(DuoOuterTabletLayout, Component)
};
