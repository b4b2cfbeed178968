#include "game/driving/garage/shop/CarInfoButtons.h"

using enum GarageCarViewState::GarageViewType;

namespace {

void AddCarButtons(const CarInfoCase& c, CarInfoButtons& shown) {
  shown.openCrates = c.coin < 0 && c.diamond < 0;
  shown.unlocksAt = c.locked && !shown.openCrates;
  if (shown.openCrates || shown.unlocksAt) return;
  // The price in coins is shown in full: only cars without one go on sale (see IsDiamondCarOf in CarShopChoice.cpp).
  if (c.coin > 0) shown.coin = c.coin;
  if (c.diamond > 0) {
    shown.diamond = c.offered ? c.diamond / CarDataInfo::offerDivisor : c.diamond;
    shown.offer = c.offered;
  }
}

void AddPartButtons(const CarInfoCase& c, CarInfoButtons& shown) {
  shown.carSelect = true;
  shown.customize = true;
  if (!c.owned || c.part.empty() || c.partCost <= 0) return;
  int& price = c.part == "Nos" ? shown.diamond : shown.coin;  // only nitro costs diamonds
  price = c.partCost;
}

void AddSkinButtons(const CarInfoCase& c, CarInfoButtons& shown) {
  shown.upgrade = c.view == Customize && !c.skinForSale;
  shown.carSelect = !c.skinForSale;
  shown.unlocksAt = c.skinNeedsStars;
  if (!c.skinForSale) return;
  shown.coin = c.skinCoin;
  shown.diamond = c.skinDiamond;
  shown.openCrates = c.skinCoin < 0 && c.skinDiamond < 0;
}

// The tutorial leads new players to their first car, then to its first star, and later back to the road.
void ApplyTutorial(const CarInfoCase& c, CarInfoButtons& shown) {
  shown.customize = false;
  shown.openCrates = false;  // there are no crates in the shop yet
  if (c.tutorialStep == FirstSteps::FirstFare) {
    shown.upgrade = false;
    shown.fingerBuy = c.owned || (c.diamond > 0 && c.canPayDiamonds);  // for an owned car, DRIVE is in that place
  }
  // Players who have won their first race are also led to the star, since it helps them in the next one.
  const bool isUpgradeStep = c.tutorialStep == FirstSteps::FirstStar || c.tutorialStep == FirstSteps::Revenge;
  if (isUpgradeStep && !c.firstStarBought) {
    shown.fingerUpgrade = c.part.empty();
    shown.fingerBuy = c.part == "Engine";
  }
  shown.fingerDrive = c.view != Upgrade && (c.tutorialStep == FirstSteps::Boss || (isUpgradeStep && c.firstStarBought));
}

}  // namespace

CarInfoButtons CarInfoButtons::For(const CarInfoCase& c) {
  CarInfoButtons shown;
  switch (c.view) {
    case Upgrade:
      AddPartButtons(c, shown);
      break;
    case Customize:
    case DisplayCarCustomize:
      AddSkinButtons(c, shown);
      break;
    case MainCar:
    case UnownedCar:
    case FullGarage:
      shown.upgrade = c.owned && c.hasFocusedCar;
      shown.customize = c.owned && c.hasPaints;
      if (!c.owned) AddCarButtons(c, shown);
      break;
    case DisplayCar:
      break;
  }
  if (!c.tutorialCompleted) ApplyTutorial(c, shown);
  return shown;
}
