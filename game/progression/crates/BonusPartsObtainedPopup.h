#pragma once
#include "game/garage/CarDataManager.h"
#include "game/save/player/CarSaveData.h"

// Shows the bonus parts that the player has just got.
class BonusPartsObtainedPopup : public Component {
 public:
  Event<> OnPopupOpened, OnPopupClosed;
  void Populate(const std::vector<CarBonusPart>& bonusParts);
  MEMBERS(BonusPartsObtainedPopup, Component)
};
