#pragma once
#include "game/driving/garage/scene/GarageCarViewState.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/cars/CarData.h"

// All that decides which buttons the car panel shows.
struct CarInfoCase {
  GarageCarViewState::GarageViewType view = GarageCarViewState::GarageViewType::MainCar;
  bool standsInRoom = true;  // a car is in focus there
  bool owned = false;
  bool locked = false;          // until he has more stars
  int coin = -1, diamond = -1;  // the car's prices; below 1: not sold for it, both −1: from crates only
  bool offered = false;         // at half its price in diamonds
  bool hasPaints = true;        // there is something to customize

  // In the upgrade view: the chosen part, none when empty, and what its next star or charge costs; −1: nothing to buy
  std::string part;
  int partCost = -1;

  // In the paint views: a skin is chosen that he can buy, and its prices; −1: not sold for it
  bool skinForSale = false;
  bool skinNeedsStars = false;  // he could, if the car had all its stars
  int skinCoin = -1, skinDiamond = -1;

  bool firstStepsOver = true;
  int firstStep = FirstSteps::FirstDrive;  // which one he has reached, until then
  bool firstStarBought = false;
  bool canPayDiamonds = true;  // for the car
};

struct CarInfoButtons {
  int coin = -1, diamond = -1;  // the prices on the buying buttons; −1: no such button
  bool offer = false;           // the price in diamonds is half of the usual one
  bool openCrates = false, unlocksAt = false, upgrade = false, customize = false, carSelect = false;
  bool fingerUpgrade = false, fingerDrive = false, fingerBuy = false;
  bool Separator() const { return coin >= 0 && diamond >= 0; }
  bool operator==(const CarInfoButtons&) const = default;

  static CarInfoButtons For(const CarInfoCase& c);
};
