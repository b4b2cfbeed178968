#pragma once
#include "game/Game.h"

class BonusPartsPopup;

// Reports to analytics what the player does with the mods of a car.
class BonusPartsScreenTracking : public Component {
 public:
  Ref<BonusPartsPopup> bonusPartsPopup;
  void OnStart() override;
  MEMBERS(BonusPartsScreenTracking, Component, bonusPartsPopup)
};
