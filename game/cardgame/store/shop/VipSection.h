#pragma once
#include <optional>

#include "engine/base/DateTime.h"
#include "engine/interface/Text.h"
#include "game/shop/IAPItem.h"

class GenericPopupMessage;
class PurchaseButton;

struct VipInfo {
  IAPItem item;
  int iapIndex = -1;
  bool purchased = false;
  DateTime endTime;
};

// What is left of the old subscription, which nobody sells any more.
class VipSectionHelper {
 public:
  static VipSectionHelper& Instance();
  std::optional<VipInfo> LoadVipInfo() const;
  void Reset();
};
