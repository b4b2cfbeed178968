#pragma once
#include "game/Game.h"

// Says that something waits for the player. While several do, only the one with the lowest rank stands out, so that he
// sees what to press next; each of the others has its turn later.
class RankedMark : public Component {
 public:
  int rank = 0;
  float paleSize = 0.65f;  // of its own size, while another one stands out

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(RankedMark, Component, rank, paleSize)

 private:
  static void ShowAll();
  static inline std::vector<RankedMark*> shown;
};
