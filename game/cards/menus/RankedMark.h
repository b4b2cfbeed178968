#pragma once
#include "game/Game.h"

// Marks something that the player can press. If several of these marks are visible, only those with the lowest rank
// stand out, to show what to press next.
class RankedMark : public Component {
 public:
  int rank = 0;
  float paleSize = 0.65f;  // scale while another mark stands out

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(RankedMark, Component, rank, paleSize)

 private:
  static void ShowAll();
  static inline std::vector<RankedMark*> shown;
};
