#include "engine/interface/Edges.h"

#include "engine/platform/Screen.h"

namespace engine {

void ExtendToEdges(const Brush& brush, vec2& low, vec2& high) {
  constexpr float tolerance = 1.5f;  // pixels
  const ScreenArea safe = Screen::SafeArea();
  const vec2 screen = Screen::Size(), across(brush.toPixels[0]), up(brush.toPixels[1]), origin(brush.toPixels[3]);
  const bool isTurned = across.y != 0 || up.x != 0 || across.x <= 0 || up.y <= 0;
  if (safe.size == screen || brush.inWorld || isTurned) return;
  const vec2 pixelsPerUnit(across.x, up.y);
  const vec2 lowPixel = origin + low * pixelsPerUnit;
  const vec2 highPixel = origin + high * pixelsPerUnit;
  const vec2 safeEnd = safe.at + safe.size;
  const auto touchesLow = glm::lessThan(glm::abs(lowPixel - safe.at), vec2(tolerance));
  const auto touchesHigh = glm::lessThan(glm::abs(highPixel - safeEnd), vec2(tolerance));
  const bool spansCanvas = (touchesLow[0] && touchesHigh[0]) || (touchesLow[1] && touchesHigh[1]);
  if (!spansCanvas) return;
  for (const int axis : {0, 1}) {
    if (touchesLow[axis]) low[axis] = -origin[axis] / pixelsPerUnit[axis];
    if (touchesHigh[axis]) high[axis] = (screen[axis] - origin[axis]) / pixelsPerUnit[axis];
  }
}

}  // namespace engine
