#include "game/cards/store/sales/CurrentSale.h"

#include "engine/base/DateTime.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/shop/Purchaser.h"

CurrentSale::CurrentSale(int64_t endTimeTicks, int iapIndex, bool purchased, bool offerSale, int purchaseCount,
                         int remainingPurchases)
    : SaleState{iapIndex,      purchased,          endTimeTicks,          offerSale,
                purchaseCount, remainingPurchases, remainingPurchases > 1} {
  const Purchaser* store = Purchaser::instance.Get();
  if (store && iapIndex >= 0 && iapIndex < int(store->iapItems.size())) item = store->iapItems[iapIndex];
}

CurrentSale::CurrentSale(int64_t endTimeTicks, int iapIndex, const IAPItem& item, bool purchased, int purchaseCount)
    : CurrentSale(endTimeTicks, iapIndex, purchased, item.popupOffer, purchaseCount, item.maxPurchasesAtOnce) {
  this->item = item;
}

bool CurrentSale::HasRemainingPurchases() const {
  if (countRemainingPurchases) return remainingPurchases > 0;
  return Purchaser::instance && Purchaser::instance->HasRemainingPurchases(item);
}

std::pair<int, int> CurrentSale::PurchaseProgress() const {
  if (countRemainingPurchases) return {item.maxPurchasesAtOnce - remainingPurchases, item.maxPurchasesAtOnce};
  return Purchaser::instance ? Purchaser::instance->PurchaseProgress(item) : std::pair(0, item.maxSalePurchases);
}

// If the end is further away than the longest sale in the catalogue lasts, it was saved while the clock was wrong, and
// the sale counts as over. There is no such limit for a sale that ends on its product's end date.
Renewal CurrentSale::End() const {
  if (endTimeTicks == item.endDateTicks) return Renewal::Until(endTimeTicks, /*longest*/ endTimeTicks);
  int64_t longest = TimeSpan::perHour;
  if (Purchaser::instance)
    for (const IAPItem& other : Purchaser::instance->iapItems)
      longest = std::max(longest, other.saleActiveMinutes * TimeSpan::perMinute);
  return Renewal::Until(endTimeTicks, longest);
}

std::string CurrentSale::GetRemainingTimeString() const {
  if (IsOver()) return "";
  const TimeSpan left = End().Left();
  if (left.ticks >= TimeSpan::perDay) return StandardModule::ExtensionMethods::ToCustomString(left, {.minDays = 1});
  if (left.Hours() < 1 && left.Minutes() < 1) return fmt::format("{}s", left.Seconds());
  return fmt::format("{}h {}m", left.Hours(), left.Minutes());
}
