#pragma once
#include "game/Game.h"

class BonusPartsPopup;

// Reports what the player does with the mods of his car.
class BonusPartsScreenTracking : public Component {
 public:
  Ref<BonusPartsPopup> bonusPartsPopup;
  void OnStart() override;
  MEMBERS(BonusPartsScreenTracking, Component, bonusPartsPopup)
};
