#pragma once
#include "game/shared/core/Renewal.h"
#include "game/shared/shop/IAPItem.h"

// A product that is on sale for a while. Tiles, popups and the list of sales share one record: what is bought shows
// everywhere. Only what StoredSale in DailySale.cpp has as well is still known after a restart.
class CurrentSale {
 public:
  IAPItem item;  // a copy: the catalogue may be read again
  int iapIndex = -1;
  bool purchased = false;
  int64_t endTimeTicks = 0;  // UTC
  bool offerSale = false;    // a popup may still offer it
  int purchaseCount = 0, remainingPurchases = 1;
  bool countRemainingPurchases = false;  // `remainingPurchases` decides, not the history of purchases

  CurrentSale() = default;
  CurrentSale(int64_t endTimeTicks, int iapIndex, bool purchased, bool offerSale, int purchaseCount,
              int remainingPurchases);
  CurrentSale(int64_t endTimeTicks, int iapIndex, const IAPItem& item, bool purchased, int purchaseCount);

  bool HasItem() const { return !item.productID.empty(); }
  bool HasRemainingPurchases() const;
  std::pair<int /*bought*/, int /*most, less than 0: any*/> PurchaseProgress() const;
  Renewal End() const;
  bool IsOver() const { return End().Due(); }
  std::string GetRemainingTimeString() const;  // empty once it is over
  bool IsGroupedSale() const { return !item.saleGroup.empty(); }
};
using Sale = std::shared_ptr<CurrentSale>;
