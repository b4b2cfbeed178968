#include "game/shared/device/display/foldable/DuoDisplay.h"

#include "engine/interface/Canvas.h"

namespace duo {

float ParentUnits(const Rect& rect, float pixels) {
  const Rect* parent = Rect::Of(rect.object->Parent());
  const Canvas* canvas = rect.object->GetInParents<Canvas>(Inactive::Include);
  if (!parent || !canvas) return 0;
  const auto toParentX = [&](float x) { return parent->FromWorld(vec3(canvas->FromPixels({x, 0}), 0)).x; };
  return toParentX(pixels) - toParentX(0);
}

Box BoundsIn(const Transform& space, const Rect& rect) {
  vec3 corners[4];
  rect.Corners(corners);
  Box box;
  for (const vec3& corner : corners) box.Add(vec2(space.FromWorld(corner)));
  return box;
}

}  // namespace duo
