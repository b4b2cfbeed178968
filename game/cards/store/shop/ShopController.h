#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Canvas.h"
#include "game/Game.h"

class DailyDeals;
class KxScrollSnapBehaviour;
class PurchaseButton;
class ScaleableObject;

enum class ShopSectionType : int {
  BigSale,
  DailyDeals,
  Chests,
  PremiumCurrency,
  FreemiumCurrency,
  NonConsumables,
  Vip,
  Exchange,
  DailyEmotes,
  AdCinema
};

// Marks a page of the shop.
class ShopSection : public Component {
 public:
  ShopSectionType shopSectionType = ShopSectionType::BigSale;
  void DisableSection();
  MEMBERS(ShopSection, Component, shopSectionType, DisableSection)
};

// Scrolls to a page of the shop when it is pressed. Hidden if the shop doesn't have that page.
class ShopTab : public Button {
 public:
  ShopSectionType shopSectionType = ShopSectionType::BigSale;
  MEMBERS(ShopTab, Button, shopSectionType)
};

// The shop of the card game: a row of pages, with a tab for each of them.
class ShopController : public Component {
 public:
  std::vector<Ref<PurchaseButton>> purchaseButtons;
  Ref<DailyDeals> dailyDeals;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  std::vector<Ref<ScaleableObject>> scaleableContainers;  // grow as the hidden shop opens; content has none so far
  std::vector<Ref<ShopTab>> tabs;

  static bool ShopReady() { return shopReady; }  // soon after the shop has started; guides wait for it

  void ScrollToSection(ShopSectionType sectionType, bool jump);
  void ScrollToBigSale() { ScrollToSection(ShopSectionType::BigSale, false); }
  void ScrollToDailyDeals() { ScrollToSection(ShopSectionType::DailyDeals, false); }
  void ScrollToChests() { ScrollToSection(ShopSectionType::Chests, false); }
  void ScrollToPremiumCurrency() { ScrollToSection(ShopSectionType::PremiumCurrency, false); }
  void ScrollToFreemiumCurrency() { ScrollToSection(ShopSectionType::FreemiumCurrency, false); }
  void ScrollToNonConsumables() { ScrollToSection(ShopSectionType::NonConsumables, false); }
  void ScrollToVip() { ScrollToSection(ShopSectionType::Vip, false); }
  void ScrollToTop();
  void ResetLayout(SceneObject* rebuildRect = nullptr);  // lays out all pages again, whichever has changed
  void SetInfos();

  void OnCreate() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(ShopController, Component, purchaseButtons, dailyDeals, scrollSnap, scaleableContainers, tabs,
          ScrollToBigSale, ScrollToDailyDeals, ScrollToChests, ScrollToPremiumCurrency, ScrollToFreemiumCurrency,
          ScrollToNonConsumables, ScrollToVip, ScrollToTop)

 private:
  static constexpr const char *scrolling = "scrolling", *layingOut = "laying out";
  int PageIndex(ShopSectionType sectionType) const;  // −1 if there is none
  static inline bool shopReady = false;
  bool wasScrolled = false;  // by ScrollToSection()
  int requestedPage = -1;    // the page that a tab or a guide has scrolled to
};
