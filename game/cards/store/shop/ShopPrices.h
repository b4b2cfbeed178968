#pragma once
#include "game/Game.h"

struct DailyPlayerDynamic;

// Formats prices for the tiles and windows of the shop.
namespace ShopPrices {

const std::string gems = "<sprite=0>", coins = "<sprite=1>";

std::string Text(int price, bool isGems);      // "Free" below 1
std::string InWindow(int price, bool isGems);  // like Text(), but red if the player can't pay it
bool CanPay(int price, bool isGems);
// "(2/2)": how many more times the free deal can be claimed for watching ads. Empty if it can't.
std::string AdsLeft(const DailyPlayerDynamic& deal);

}  // namespace ShopPrices
