#pragma once
#include "engine/interface/Canvas.h"
#include "game/Game.h"

// Something that a guide shows beside a part of the menu. It follows that part, and waits while the part cannot be
// seen: it is switched off, lies outside the screen, or a window covers it.
class GuideTarget {
 public:
  void Follow(Rect* part) { Set(part, vec2(0), true); }
  void Stand(vec2 point) { Set(nullptr, point, true); }  // on the canvas
  void Leave() { Set(nullptr, vec2(0), false); }

  bool Wanted() const { return wanted; }
  bool Visible(const Canvas& canvas) const;
  Rect* Part() const { return part.Get(); }
  Box Place() const;  // on the canvas
  static Box Screen(const Canvas& canvas);

 private:
  void Set(Rect* newPart, vec2 newPoint, bool on) {
    part = newPart;
    followed = newPart != nullptr;
    point = newPoint;
    wanted = on;
  }
  Ref<Rect> part;
  vec2 point{0};
  bool wanted = false, followed = false;
};

namespace StandardUI {

// The dark with a lit hole in it. It lets every tap through: what must be out of reach is locked by its owner, so that
// nobody is shut out by a guide. Soon it lifts, and the rest of the page can be seen again; who knows his way has only
// a shade of it on the menu's pages.
class HighlightOverlay : public Component {
 public:
  Ref<Canvas> canvas;
  Ref<SceneObject> screenOverlayGO;  // the dark, with the hole in it
  Ref<Rect> highlightUnmask;         // the hole

  // On a point of the canvas, or on a part that it follows. A size of (0, 0) keeps the present one.
  // `overrideCanvasSorting` changes nothing on a canvas with an order of its own, such as that of ui/cards/guide.
  void HighlightUIElement(bool active, vec3 targetPosition, vec2 overlaySize, bool overrideCanvasSorting);
  void HighlightUIElement(bool active, Rect* targetRect, vec2 overlayOffset, vec2 overlaySize,
                          bool overrideCanvasSorting);
  const Ref<Rect>& HighlightUnmask() const { return highlightUnmask; }
  bool Lit() const { return lit; }  // it is visible now
  Box Hole() const;                 // on the canvas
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

// The finger that points at a part of the menu: from above, or from another side where that one is taken.
class GuideFinger : public Component {
 public:
  // Units that it needs beside what it points at: about the size of "Finger" in content/templates/ui/cards/guide.json.
  static constexpr float length = 90;

  Ref<SceneObject> sign;  // the finger itself; this object places it

  void PointAt(Rect* part) { target.Follow(part); }
  void PointAt(vec2 point) { target.Stand(point); }
  void Hide() { target.Leave(); }
  const GuideTarget& Target() const { return target; }
  bool Shown() const { return shown; }

  void OnCreate() override;
  void OnLateUpdate() override;
  MEMBERS(GuideFinger, Component, sign)

 private:
  // A place beside the target.
  struct Stand {
    vec2 away{0, 1};     // from the target
    float along = 0.5f;  // of that edge, 0 to 1
  };
  vec2 TipAt(const Stand& place) const;
  Stand FreeStand() const;
  int Covered(const Stand& place) const;

  Ref<Canvas> canvas;
  GuideTarget target;
  Stand stand;
  double looksAgain = 0;
  bool shown = false;
};

// All that the guides show lies on a canvas of its own, above every window. This object registers them with the menu.
class GuideLayer : public Component {
 public:
  Ref<SceneObject> light, finger, speech;
  Ref<SceneObject> firstChest, firstUpgrade, firstHome;  // what is said on the way to the second match
  void OnCreate() override;
  void OnLateUpdate() override;
  MEMBERS(GuideLayer, Component, light, finger, speech, firstChest, firstUpgrade, firstHome)

 private:
  Rect* Shown() const;  // the finger is more exact than the light
};
