#include "game/progression/crates/BonusPartsObtainedPopup.h"

REGISTER(BonusPartsObtainedPopup)
void BonusPartsObtainedPopup::Populate(const std::vector<CarBonusPart>&) {
  NotBuilt("BonusPartsObtainedPopup::Populate");
}
