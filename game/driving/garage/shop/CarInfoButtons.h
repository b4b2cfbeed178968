#pragma once
#include "game/driving/garage/scene/GarageCarViewState.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/cars/CarData.h"

// Everything that decides which buttons the car panel shows.
struct CarInfoCase {
  GarageCarViewState::GarageViewType view = GarageCarViewState::GarageViewType::MainCar;
  bool hasFocusedCar = true;
  bool owned = false;
  bool locked = false;          // until the player has more stars
  int coin = -1, diamond = -1;  // the car's prices; below 1 = not sold for that currency, both −1 = only from crates
  bool offered = false;         // on sale at half the price in diamonds
  bool hasPaints = true;        // there is something to customize

  // In the upgrade view: the selected part, if any, and the price of its next star or nitro charge; −1 = nothing to buy
  std::string part;
  int partCost = -1;

  // In the skin views: whether the selected skin is for sale, and its prices; −1 = not sold for that currency
  bool skinForSale = false;
  bool skinNeedsStars = false;  // it will be for sale once the car has all its stars
  int skinCoin = -1, skinDiamond = -1;

  bool tutorialCompleted = true;
  int tutorialStep = FirstSteps::FirstDrive;  // the step that the player has reached in the tutorial
  bool firstStarBought = false;
  bool canPayDiamonds = true;  // the player can afford the car's price in diamonds
};

// The buttons that the car panel shows, and the fingers with which the tutorial points at them.
struct CarInfoButtons {
  int coin = -1, diamond = -1;  // prices on the buy buttons; −1 = no button
  bool offer = false;           // the price in diamonds is reduced by half
  bool openCrates = false, unlocksAt = false, upgrade = false, customize = false, carSelect = false;
  bool fingerUpgrade = false, fingerDrive = false, fingerBuy = false;
  bool Separator() const { return coin >= 0 && diamond >= 0; }
  bool operator==(const CarInfoButtons&) const = default;

  static CarInfoButtons For(const CarInfoCase& c);
};
