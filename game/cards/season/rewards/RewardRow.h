#pragma once
#include "engine/interface/Rect.h"
#include "game/Game.h"

// Lays a bar exactly under the rewards of a row, which the player scrolls: from the left end of the first to the right
// end of the last. The row may have room before and after them. Both must be anchored at their left ends.
inline void LayBarUnder(Rect& bar, const Rect& row, const Rect& first) {
  const float before = first.Position().x + first.Low().x - row.Low().x;
  const vec2 size{row.Size().x - 2 * before, row.Size().y}, at = row.At() + vec2(before, 0);
  if (bar.Size() != size) bar.SetSize(size);
  if (bar.At() != at) bar.SetAt(at);
}
