#pragma once
#include "engine/interface/Layout.h"
#include "game/Game.h"

// Sets the gaps of layouts according to the experiment "playerStyle". Not used so far.
class InventoryStyleSpacing : public Component {
 public:
  Ref<StackLayout> group;   // a column
  Ref<StackLayout> beardy;  // a grid; only the gap between its rows is set
  // The gap in units, for the values 0 to 3 of the experiment.
  float spacing = 0, spacing1 = 0, spacing2 = 10, spacing3 = 15;

  void OnCreate() override;
  MEMBERS(InventoryStyleSpacing, Component, group, beardy, spacing, spacing1, spacing2, spacing3)
};
