#include "engine/interface/Edges.h"

#include "engine/platform/Screen.h"

namespace engine {

void ExtendToEdges(const Brush& brush, vec2& low, vec2& high) {
  constexpr float tolerance = 1.5f;  // pixels
  const ScreenArea safe = Screen::SafeArea();
  const vec2 screen = Screen::Size(), across(brush.toPixels[0]), up(brush.toPixels[1]), origin(brush.toPixels[3]);
  if (safe.size == screen || brush.inWorld || across.y != 0 || up.x != 0 || across.x <= 0 || up.y <= 0) return;
  const vec2 pixelsPerUnit(across.x, up.y);
  const vec2 lowPixel = origin + low * pixelsPerUnit;
  const vec2 highPixel = origin + high * pixelsPerUnit;
  const vec2 safeEnd = safe.at + safe.size;
  const bool touchesLow[] = {std::abs(lowPixel.x - safe.at.x) < tolerance,
                             std::abs(lowPixel.y - safe.at.y) < tolerance};
  const bool touchesHigh[] = {std::abs(highPixel.x - safeEnd.x) < tolerance,
                              std::abs(highPixel.y - safeEnd.y) < tolerance};
  if (!(touchesLow[0] && touchesHigh[0]) && !(touchesLow[1] && touchesHigh[1])) return;
  for (const int axis : {0, 1}) {
    if (touchesLow[axis]) low[axis] = -origin[axis] / pixelsPerUnit[axis];
    if (touchesHigh[axis]) high[axis] = (screen[axis] - origin[axis]) / pixelsPerUnit[axis];
  }
}

}  // namespace engine
