#include "game/shared/ui/motion/ScrollingRawImage.h"

REGISTER(RawImage)
REGISTER(ScrollingRawImage)

// Draws each visible tile, clipped to the rectangle of this widget.
void RawImage::Draw(const Brush& brush) {
  if (!picture || uvSize.x <= 0 || uvSize.y <= 0) return;
  const vec2 low = GetRect().Low(), tileSize = GetRect().Extent() / uvSize, end = uvPosition + uvSize;
  for (float y = std::floor(uvPosition.y); y < end.y; ++y)
    for (float x = std::floor(uvPosition.x); x < end.x; ++x) {
      const vec2 tile(x, y), from = glm::max(tile, uvPosition), to = glm::min(tile + 1.f, end);
      if (from.x < to.x && from.y < to.y)
        brush.Picture(low + (from - uvPosition) * tileSize, low + (to - uvPosition) * tileSize, *picture, colour,
                      from - tile, to - tile);
    }
}

void ScrollingRawImage::OnUpdate() {
  if (!scrollingImage || !scrollingImage->object->Active()) return;
  const vec2 scrolled = scrollingImage->uvPosition + vec2(scrollingSpeedX, scrollingSpeedY);
  scrollingImage->uvPosition = scrolled - glm::floor(scrolled);  // looks the same, and stays small enough to be precise
}
