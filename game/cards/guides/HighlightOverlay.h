#pragma once
#include "engine/interface/Canvas.h"
#include "game/Game.h"

// What a guide points at: an element of the menu, whose movements it follows, or a fixed point. It counts as invisible
// while the element is deactivated, off the screen or covered by a window.
class GuideTarget {
 public:
  void Follow(Rect* element) { Set(element, vec2(0), true); }
  void StayAt(vec2 point) { Set(nullptr, point, true); }  // on the canvas
  void Clear() { Set(nullptr, vec2(0), false); }

  bool IsSet() const { return isSet; }
  bool Visible(const Canvas& canvas) const;
  Rect* Part() const { return element.Get(); }  // null for a fixed point
  Box Area() const;                             // on the canvas
  static Box Screen(const Canvas& canvas);

 private:
  void Set(Rect* newElement, vec2 newPoint, bool on) {
    element = newElement;
    isElement = newElement != nullptr;
    point = newPoint;
    isSet = on;
  }
  Ref<Rect> element;
  vec2 point{0};
  bool isSet = false;
  bool isElement = false;  // stays true after the element is destroyed
};

namespace StandardUI {

// Darkens the menu except for a spotlight on the guide's target. It lets all taps through: elements that must not be
// used are locked by their owners, so that no guide can lock the player out. After a moment it fades to a light shade,
// so that the rest of the page can be seen again. Where the player could press PLAY instead, it is never darker than
// that shade.
class HighlightOverlay : public Component {
 public:
  Ref<Canvas> canvas;
  Ref<SceneObject> screenOverlayGO;  // the dark area around the spotlight
  Ref<Rect> highlightUnmask;         // the spotlight

  // Puts the spotlight on a point of the canvas, or on an element that it follows. A size of (0, 0) keeps the current
  // one. `overrideCanvasSorting` has no effect on a canvas with its own order, such as that of ui/cards/guide.
  void HighlightUIElement(bool active, vec3 targetPosition, vec2 overlaySize, bool overrideCanvasSorting);
  void HighlightUIElement(bool active, Rect* targetRect, vec2 overlayOffset, vec2 overlaySize,
                          bool overrideCanvasSorting);
  const Ref<Rect>& HighlightUnmask() const { return highlightUnmask; }
  bool Lit() const { return lit; }  // whether it is visible now
  Box Hole() const;                 // the spotlight, on the canvas
  const GuideTarget& Target() const { return target; }

  void OnCreate() override;
  void OnLateUpdate() override;
  MEMBERS(HighlightOverlay, Component, canvas, screenOverlayGO, highlightUnmask)

 private:
  void Show(vec2 overlaySize, bool overrideCanvasSorting);

  GuideTarget target;
  vec2 highlightUnmaskDefaultSize{0}, currentOffset{0};
  bool lit = false;
  float litFor = 0;  // seconds
};

}  // namespace StandardUI

// A finger that points at an element of the menu: from above, or from another side if something else is there.
class GuideFinger : public Component {
 public:
  // Units that it takes up beside its target: about the size of "Finger" in content/templates/ui/cards/guide.json.
  static constexpr float length = 90;

  Ref<SceneObject> sign;  // the finger itself, which this object positions

  void PointAt(Rect* element) { target.Follow(element); }
  void PointAt(vec2 point) { target.StayAt(point); }
  void Hide() { target.Clear(); }
  const GuideTarget& Target() const { return target; }
  bool Shown() const { return shown; }

  void OnCreate() override;
  void OnLateUpdate() override;
  MEMBERS(GuideFinger, Component, sign)

 private:
  // Where the finger touches the target.
  struct Position {
    vec2 away{0, 1};     // direction from the target
    float along = 0.5f;  // position along that edge, 0 to 1
  };
  vec2 TipAt(const Position& position) const;
  Position BestPosition() const;
  int CoveredPoints(const Position& position) const;

  Ref<Canvas> canvas;
  GuideTarget target;
  Position currentPosition;
  double nextSearch = 0;
  bool shown = false;
};

// The canvas for everything that guides show, above all windows. Registers its parts with the menu.
class GuideLayer : public Component {
 public:
  Ref<SceneObject> light, finger, speech;
  Ref<SceneObject> firstChest, firstUpgrade, firstHome;  // messages between the first and the second match
  void OnCreate() override;
  void OnLateUpdate() override;
  MEMBERS(GuideLayer, Component, light, finger, speech, firstChest, firstUpgrade, firstHome)

 private:
  Rect* ShownTarget() const;  // the finger's, or the spotlight's if there is no finger
};
