#pragma once
#include "game/Game.h"

struct DailyPlayerDynamic;

// How prices read on tiles and in windows of the shop.
namespace ShopPrices {

const std::string gems = "<sprite=0>", coins = "<sprite=1>";

std::string Text(int price, bool isGems);      // "Free" below 1
std::string InWindow(int price, bool isGems);  // red when the player has less
bool CanPay(int price, bool isGems);
// "(2/2)": how often the free deal can still be had for an advertisement. Empty: not now.
std::string AdsLeft(const DailyPlayerDynamic& deal);

}  // namespace ShopPrices
