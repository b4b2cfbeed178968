#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/core/text/LocalizedText.h"

struct DailyPlayerDynamic;

// Coins for gems.
struct CurrencyXcInfo {
  std::string title;
  int cost = 0, payout = 0;  // gems, below 1: free; coins
  int imageIndex = 0;        // of the tile's pictures
};
FIELDS(CurrencyXcInfo, title, cost, payout, imageIndex)

struct CurrencyXcCatalog {
  std::vector<CurrencyXcInfo> entries;
};
FIELDS(CurrencyXcCatalog, entries)

// A tile that sells coins for gems; or, among the daily deals, gives them for nothing.
class PurchaseCoinsButton : public Component {
 public:
  MEMBERS(PurchaseCoinsButton, Component)
};
