#pragma once
#include "game/Game.h"

class BonusPartsPopup;

// Reports to analytics what the player does with the bonus parts of a car, which the reports call mods.
class BonusPartsScreenTracking : public Component {
 public:
  Ref<BonusPartsPopup> bonusPartsPopup;
  void OnStart() override;
  MEMBERS(BonusPartsScreenTracking, Component, bonusPartsPopup)
};
