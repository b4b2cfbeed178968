#include "game/cards/store/shop/ShopPrices.h"

#include "game/cards/record/player/UserData.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/shared/core/text/Say.h"

std::string ShopPrices::Text(int price, bool isGems) {
  return price < 1 ? Say("Free") : Format("{0} {1:N0}", isGems ? gems : coins, price);
}

bool ShopPrices::CanPay(int price, bool isGems) {
  if (!UserData::FinishedLoading()) return false;
  const UserData& user = *UserData::Instance;
  return (isGems ? user.PremiumCurrency() : user.FreemiumCurrency()) >= price;
}

std::string ShopPrices::InWindow(int price, bool isGems) {
  if (price < 1 || CanPay(price, isGems)) return Text(price, isGems);
  return Format("{0} <color=#fd0000>{1:N0}</color>", isGems ? gems : coins, price);
}

std::string ShopPrices::AdsLeft(const DailyPlayerDynamic& deal) {
  constexpr int claimsWithAd = DailyDeals::maxFreeClaims - 1;
  if (deal.purchasedCount < 1 || deal.purchasedCount > claimsWithAd) return "";
  return fmt::format("({}/{})", DailyDeals::maxFreeClaims - deal.purchasedCount, claimsWithAd);
}
