#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// An axis-aligned rectangle.
struct Box {
  vec2 low{INFINITY}, high{-INFINITY};
  void Add(vec2 point) {
    low = glm::min(low, point);
    high = glm::max(high, point);
  }
  Box Through(const mat4& matrix) const;  // the bounding box after a transformation
};

// The transform of a part of the UI: a rectangle that is laid out relative to its parent. Its corners follow anchorMin
// and anchorMax (0 to 1 across the parent), plus its own position and size. If both anchors are the same, its size
// doesn't depend on the parent. Units are those of the canvas. JSON may begin with a short form and refine it:
// "stretch": true fills the parent; "anchor": [x, y] sets both anchors and the pivot.
class Rect : public Transform {
 public:
  static constexpr bool isUI = true;
  vec2 AnchorMin() const { return anchorMin; }
  vec2 AnchorMax() const { return anchorMax; }
  vec2 Pivot() const { return pivot; }
  vec2 At() const { return anchoredPosition; }
  vec2 Size() const { return sizeDelta; }  // added to the distance between the anchors: Extent() is the sum
  void SetAnchorMin(vec2 v) { Reshape(anchorMin, v); }
  void SetAnchorMax(vec2 v) { Reshape(anchorMax, v); }
  void SetPivot(vec2 v) { Reshape(pivot, v); }
  void SetAt(vec2 v) { Change(anchoredPosition, v); }
  void SetSize(vec2 v) { Reshape(sizeDelta, v); }
  bool Stretch() const { return anchorMin == vec2(0) && anchorMax == vec2(1); }
  void SetStretch(bool on);
  vec2 Anchor() const { return anchorMin; }
  void SetAnchor(vec2 v);
  vec4 Inset() const;  // distances from the anchors: left, bottom, right, top
  void SetInset(vec4 inset);

  vec2 Extent() const;                            // width and height after layout
  vec2 Low() const { return -pivot * Extent(); }  // lower left corner in local space
  vec2 Middle() const;                            // in world space
  void Corners(vec3 (&corners)[4]) const;         // in world space: lower left, lower right, upper right, upper left
  bool Contains(vec2 worldPoint) const;
  static Rect* Of(const SceneObject* object);  // null if the object isn't part of a UI
  // The bounding box of this and everything below it, active or not, in local space. It is cached.
  const Box& Reach() const;
  bool Resized() const { return Extent() != rememberedSize; }  // since the last RememberSize()
  void RememberSize() { rememberedSize = Extent(); }

  void OnCreate() override { Changed(); }
  // Copies set these in this order, so the short forms come before what they change.
  MEMBERS(Rect, Transform, Stretch, Anchor, AnchorMin, AnchorMax, Pivot, At, Size, Inset)

 protected:
  void UpdateLayout() const override;
  void Moved() override;
  void Changed() override;

 private:
  void Change(vec2& member, vec2 value);
  void Reshape(vec2& member, vec2 value);  // for members that also affect Reach()
  void InvalidateReach();
  const Rect* ParentRect() const;
  vec2 AnchorPoint(const Rect& parent) const;  // the point that the position is relative to
  vec2 anchorMin{0.5f}, anchorMax{0.5f}, pivot{0.5f}, anchoredPosition{0}, sizeDelta{100}, rememberedSize{-1};
  mutable Box reach;
  mutable bool reachValid = false;  // if so, those of everything below are valid, too
  const Rect* lastParent = nullptr;
};

}  // namespace engine
