#include "game/shared/ui/ExtensionMethods.h"

namespace StandardUI::ExtensionMethods {

float Map(float value, float fromMin, float fromMax, float toMin, float toMax) {
  const float clamped = glm::clamp(value, fromMin, fromMax);
  return toMin + (clamped - fromMin) * (toMax - toMin) / (fromMax - fromMin);
}

Box TransformBoundsTo(const Rect* source, const Transform& target) {
  if (!source) return {vec2(0), vec2(0)};
  vec3 corners[4];
  source->Corners(corners);
  Box box;
  for (const vec3& corner : corners) box.Add(vec2(target.FromWorld(corner)));
  return box;
}

float NormalizeScrollDistance(const ScrollView& scroll, Axis axis, float distance) {
  const Rect& view = scroll.GetRect();
  const Box content = TransformBoundsTo(scroll.content ? Rect::Of(scroll.content.Get()) : nullptr, view);
  const int dimension = int(axis);
  const float scrollRange = (content.high - content.low)[dimension] - view.Extent()[dimension];
  return scrollRange > 0 ? distance / scrollRange : 0;  // 0 if the whole list is visible
}

float GetNormalizedPositionToCenter(const ScrollView& scroll, const Rect& target, Axis axis) {
  const Rect& view = scroll.GetRect();
  const Box box = TransformBoundsTo(&target, view);
  const int dimension = int(axis);
  const float offset = (view.Low() + view.Extent() * 0.5f - (box.low + box.high) * 0.5f)[dimension];
  return Clamp01(scroll.ScrollFraction()[dimension] - NormalizeScrollDistance(scroll, axis, offset));
}

}  // namespace StandardUI::ExtensionMethods
