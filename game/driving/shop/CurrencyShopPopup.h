#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/shop/ShopPopup.h"
#include "game/shared/shop/Purchaser.h"

// Sells coins, diamonds, keys and offers. There are two layouts: the old one has a panel for each tab, the new one has
// a single page that scrolls through sections.
class CurrencyShopPopup : public ShopPopup {
 public:
  enum class ShopPanel { Diamond, Coin, Offer, NoAds, Keys, RacePassPremium };
  // Sections of the new layout. ShopSections lists them in this order.
  enum Section { OfferSection, CratesSection, KeysSection, DiamondSection, CoinSection, NoAdsSection };

  // Set by content
  std::vector<Ref<SceneObject>> Tabs, Panels;  // of the old layout, by ShopPanel
  Colour coinColor, diamondColor, keysColor, offerColor, noAdsColor;
  Colour InactiveTabColor, InactiveTextColor;
  std::vector<Ref<Image>> panelColorObjects;  // take the colour of the selected tab, the first one only faintly
  bool newShop = false;                       // whether it has the new layout

  Event<> OnPopupOpened, OnPopupClosed;

  void ChangeShopTab(ShopPanel targetPanel);  // has no effect in the new layout, which has no tabs
  void ScrollToSection(int section);          // only in the new layout
  void ShowPanel(ShopPanel panel);            // in both layouts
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
