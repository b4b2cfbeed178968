#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

// A rectangle that places itself by its parent's: the corners anchorMin and anchorMax (0 to 1 across the parent) plus
// own measures. With both anchors alike, its size is its own. Units are those of the canvas. Short forms in texts:
// "stretch": true fills the parent; "anchor": [x, y] sets both anchors and the pivot.
class Rect : public Transform {
 public:
  static constexpr bool flat = true;
  vec2 AnchorMin() const { return anchorMin; }
  vec2 AnchorMax() const { return anchorMax; }
  vec2 Pivot() const { return pivot; }
  vec2 At() const { return anchoredPosition; }
  vec2 Size() const { return sizeDelta; }
  void SetAnchorMin(vec2 v) { Change(anchorMin, v); }
  void SetAnchorMax(vec2 v) { Change(anchorMax, v); }
  void SetPivot(vec2 v) { Change(pivot, v); }
  void SetAt(vec2 v) { Change(anchoredPosition, v); }
  void SetSize(vec2 v) { Change(sizeDelta, v); }
  bool Stretch() const { return anchorMin == vec2(0) && anchorMax == vec2(1); }
  void SetStretch(bool on);
  vec2 Anchor() const { return anchorMin; }
  void SetAnchor(vec2 v);
  vec4 Inset() const;  // left, bottom, right, top distances from the anchors
  void SetInset(vec4 inset);

  vec2 Extent() const;                            // width and height as laid out
  vec2 Low() const { return -pivot * Extent(); }  // lower left corner in own space
  void Corners(vec3 (&corners)[4]) const;         // in the world: lower left, lower right, upper right, upper left
  bool Contains(vec2 worldPoint) const;
  bool Resized() const { return Extent() != knownSize; }  // since its size was remembered
  void RememberSize() { knownSize = Extent(); }

  MEMBERS(Rect, Transform, Stretch, Anchor, AnchorMin, AnchorMax, Pivot, At, Size, Inset)

 protected:
  void Place() const override;
  void Moved() override;

 private:
  void Change(vec2& member, vec2 value);
  const Rect* Above() const;
  vec2 Anchorage(const Rect& above) const;  // from where the position counts
  vec2 anchorMin{0.5f}, anchorMax{0.5f}, pivot{0.5f}, anchoredPosition{0}, sizeDelta{100}, knownSize{-1};
};

}  // namespace engine
