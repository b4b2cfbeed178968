#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/store/shop/CurrencyWindow.h"

struct DailyPlayerDynamic;

// An offer in the shop that pays out coins for gems.
struct CurrencyXcInfo {
  std::string title;
  int cost = 0;        // in gems; below 1: free
  int payout = 0;      // in coins
  int imageIndex = 0;  // in the tile's `resourceImages`
};
FIELDS(CurrencyXcInfo, title, cost, payout, imageIndex)

struct CurrencyXcCatalog {
  std::vector<CurrencyXcInfo> entries;
};
FIELDS(CurrencyXcCatalog, entries)

// Sells coins for gems. As a daily deal, it gives them away for free.
class PurchaseCoinsButton : public Component {
 public:
  std::vector<std::shared_ptr<Texture>> resourceImages;
  Ref<Image> activeImage;
  Ref<Text> descriptionText, payoutText, priceTMPText, watchAdText;
  Ref<CurrencyWindow> currencyWindowPrefab;
  Ref<SceneObject> watchAdObj, freeContainer, checkMark;
  Ref<Button> uiButton;  // if null, the Button of this object
  int cost = 0, payout = 0;

  bool Free() const { return cost < 1; }
  void Init(const CurrencyXcInfo& entry, const DailyPlayerDynamic* deal = nullptr);
  void PurchaseCoins();
  MEMBERS(PurchaseCoinsButton, Component, resourceImages, activeImage, descriptionText, payoutText, priceTMPText,
          watchAdText, currencyWindowPrefab, watchAdObj, freeContainer, checkMark, uiButton, PurchaseCoins)
};

// Shows the offers of coins from the content.
class CurrencyExchange : public Component {
 public:
  Ref<PurchaseCoinsButton> exchangePrefab;
  static inline CurrencyXcCatalog catalog;

  bool LoadCatalog();  // if this fails, the last one is kept
  void DisplayCatalog();
  void OnStart() override;
  MEMBERS(CurrencyExchange, Component, exchangePrefab)
};
