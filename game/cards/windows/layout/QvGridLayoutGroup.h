#pragma once
#include "engine/interface/Layout.h"
#include "game/Game.h"

// A grid that can shift every second child by half a cell if their number is odd. Not used so far.
class QvGridLayoutGroup : public StackLayout {
 public:
  bool applyOddOffset = false;

  QvGridLayoutGroup() { way = Way::Grid; }
  void Arrange() override;
  MEMBERS(QvGridLayoutGroup, StackLayout, applyOddOffset)
};
