#pragma once
#include "game/shop/ShopPopup.h"

// Further attempts at the day's event.
class EventAttemptShopPopup : public ShopPopup {
 public:
  MEMBERS(EventAttemptShopPopup, ShopPopup)
};
