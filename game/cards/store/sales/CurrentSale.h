#pragma once
#include "game/shared/core/Renewal.h"
#include "game/shared/shop/IAPItem.h"

// What is saved about a sale, besides its product.
struct SaleState {
  int iapIndex = -1;
  bool purchased = false;
  int64_t endTimeTicks = 0;  // UTC
  bool offerSale = false;    // a popup may still offer it
  int purchaseCount = 0, remainingPurchases = 1;
  bool countRemainingPurchases = false;  // the limit is `remainingPurchases`, not the purchase history
};
FIELDS(SaleState, iapIndex, purchased, endTimeTicks, offerSale, purchaseCount, remainingPurchases,
       countRemainingPurchases)

// A product that is on sale for a limited time. The list of sales, the tile and the popup share one object for each
// sale, so that a purchase shows in all of them. Only the popup of a group has objects of its own.
class CurrentSale : public SaleState {
 public:
  IAPItem item;  // a copy, because the catalogue may be loaded again

  CurrentSale() = default;
  CurrentSale(int64_t endTimeTicks, int iapIndex, bool purchased, bool offerSale, int purchaseCount,
              int remainingPurchases);
  CurrentSale(int64_t endTimeTicks, int iapIndex, const IAPItem& item, bool purchased, int purchaseCount);

  bool HasItem() const { return !item.productID.empty(); }
  bool HasRemainingPurchases() const;
  std::pair<int /*bought*/, int /*allowed; below 0: no limit*/> PurchaseProgress() const;
  Renewal End() const;
  bool IsOver() const { return End().Due(); }
  std::string GetRemainingTimeString() const;  // empty once it is over
  bool IsGroupedSale() const { return !item.saleGroup.empty(); }
};
using Sale = std::shared_ptr<CurrentSale>;
