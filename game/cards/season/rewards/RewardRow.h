#pragma once
#include "engine/interface/Rect.h"
#include "game/Game.h"

// Aligns a progress bar with a scrolling row of rewards: from the left edge of the first one to the right edge of the
// last. The row may have padding, if it is the same at both ends. The bar and the row must be anchored on the left.
inline void AlignBarWithRow(Rect& bar, const Rect& row, const Rect& firstTile) {
  const float padding = firstTile.Position().x + firstTile.Low().x - row.Low().x;
  const vec2 size{row.Size().x - 2 * padding, row.Size().y}, position = row.At() + vec2(padding, 0);
  if (bar.Size() != size) bar.SetSize(size);
  if (bar.At() != position) bar.SetAt(position);
}
