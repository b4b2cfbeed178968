#pragma once
#include "game/Game.h"

// Shows one of several tips, starting with a random one. Not used so far.
class TipController : public Component {
 public:
  std::vector<Ref<SceneObject>> tips;
  int currentTip = 0;
  void NextTip() { Turn(1); }
  void PrevTip() { Turn(-1); }
  void OnStart() override;
  MEMBERS(TipController, Component, tips, NextTip, PrevTip)

 private:
  void Turn(int step);
  void Show(int tip, bool visible) const;
};
