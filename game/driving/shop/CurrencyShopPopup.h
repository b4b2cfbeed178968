#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/shop/ShopPopup.h"
#include "game/shared/shop/Purchaser.h"

// Coins, diamonds, keys and offers. There are two arrangements: the older one has a panel for each tab, the newer one a
// single page that scrolls through sections.
class CurrencyShopPopup : public ShopPopup {
 public:
  enum class ShopPanel { Diamond, Coin, Offer, NoAds, Keys, RacePassPremium };
  // Of the page: ShopSections lists them in this order.
  enum Section { OfferSection, CratesSection, KeysSection, DiamondSection, CoinSection, NoAdsSection };

  // What content sets
  std::vector<Ref<SceneObject>> Tabs, Panels;  // of the older arrangement, by ShopPanel
  Colour coinColor, diamondColor, keysColor, offerColor, noAdsColor;
  Colour InactiveTabColor, InactiveTextColor;
  std::vector<Ref<Image>> panelColorObjects;  // take the colour of the chosen tab, the first one faintly
  bool newShop = false;                       // the newer arrangement

  Event<> OnPopupOpened, OnPopupClosed;

  void ChangeShopTab(ShopPanel targetPanel);  // the newer arrangement has no tabs and stays as it is
  void ScrollToSection(int section);          // of the newer one
  void ShowPanel(ShopPanel panel);            // in either
  void SwitchColors(Colour colour);

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnAndroidBackButtonPressed() override { CloseShop(); }
  MEMBERS(CurrencyShopPopup, ShopPopup, Tabs, Panels, coinColor, diamondColor, keysColor, offerColor, noAdsColor,
          InactiveTabColor, InactiveTextColor, panelColorObjects, newShop, ChangeShopTab, ScrollToSection)

 private:
  void OnPurchaseSuccessful();
};
