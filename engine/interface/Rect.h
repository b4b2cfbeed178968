#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// An upright box.
struct Box {
  vec2 low{INFINITY}, high{-INFINITY};
  void Add(vec2 point) {
    low = glm::min(low, point);
    high = glm::max(high, point);
  }
  Box Through(const mat4& matrix) const;  // the upright box around it, once it has been turned
};

// A rectangle that places itself by its parent's: the corners anchorMin and anchorMax (0 to 1 across the parent) plus
// own measures. With both anchors alike, its size is its own. Units are those of the canvas. A text may begin with a
// short form and refine it: "stretch": true fills the parent; "anchor": [x, y] sets both anchors and the pivot.
class Rect : public Transform {
 public:
  static constexpr bool flat = true;
  vec2 AnchorMin() const { return anchorMin; }
  vec2 AnchorMax() const { return anchorMax; }
  vec2 Pivot() const { return pivot; }
  vec2 At() const { return anchoredPosition; }
  vec2 Size() const { return sizeDelta; }
  void SetAnchorMin(vec2 v) { Reshape(anchorMin, v); }
  void SetAnchorMax(vec2 v) { Reshape(anchorMax, v); }
  void SetPivot(vec2 v) { Reshape(pivot, v); }
  void SetAt(vec2 v) { Change(anchoredPosition, v); }
  void SetSize(vec2 v) { Reshape(sizeDelta, v); }
  bool Stretch() const { return anchorMin == vec2(0) && anchorMax == vec2(1); }
  void SetStretch(bool on);
  vec2 Anchor() const { return anchorMin; }
  void SetAnchor(vec2 v);
  vec4 Inset() const;  // left, bottom, right, top distances from the anchors
  void SetInset(vec4 inset);

  vec2 Extent() const;                            // width and height as laid out
  vec2 Low() const { return -pivot * Extent(); }  // lower left corner in own space
  vec2 Middle() const;                            // in the world
  void Corners(vec3 (&corners)[4]) const;         // in the world: lower left, lower right, upper right, upper left
  bool Contains(vec2 worldPoint) const;
  static Rect* Of(const SceneObject* object);  // none for what is no part of an interface
  const Box& Reach() const;  // of it and everything below, active or not, in own space; found once and kept
  bool Resized() const { return Extent() != knownSize; }  // since its size was remembered
  void RememberSize() { knownSize = Extent(); }

  void OnCreate() override { Changed(); }
  // In this order a copy takes them over, so short forms come before what they change.
  MEMBERS(Rect, Transform, Stretch, Anchor, AnchorMin, AnchorMax, Pivot, At, Size, Inset)

 protected:
  void Place() const override;
  void Moved() override;
  void Changed() override;

 private:
  void Change(vec2& member, vec2 value);
  void Reshape(vec2& member, vec2 value);
  void ForgetReach();
  const Rect* Above() const;
  vec2 Anchorage(const Rect& above) const;  // from where the position counts
  vec2 anchorMin{0.5f}, anchorMax{0.5f}, pivot{0.5f}, anchoredPosition{0}, sizeDelta{100}, knownSize{-1};
  mutable Box reach;
  mutable bool reachKnown = false;  // then that of everything below is known, too
  const Rect* parentKnown = nullptr;
};

}  // namespace engine
