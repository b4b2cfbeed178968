#pragma once
#include <set>

#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/store/sales/CurrentSale.h"

// An offer in the carousel on the home page.
class OfferCarouselItemBase : public Component {
 public:
  virtual int GetPriority() const = 0;
  virtual void OnClick() = 0;
  virtual bool CanRemove() const { return false; }  // whether it is removed when the carousel shows a new list of sales
  MEMBERS(OfferCarouselItemBase, Component, OnClick)
};

class BattlePassCarouselItem : public OfferCarouselItemBase {
 public:
  Ref<Text> countdownText;  // until the season ends

  static void ShowInCarousel(bool show);
  int GetPriority() const override { return 999; }  // before the sales
  void OnClick() override;
  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(BattlePassCarouselItem, OfferCarouselItemBase, countdownText)

 private:
  static inline Ref<BattlePassCarouselItem> _instance;
};

class SaleOfferCarouselItem : public OfferCarouselItemBase {
 public:
  Ref<Image> saleGraphic;
  Ref<Text> countdownText;

  void Initialize(const Sale& sale) { SetSaleInfo(sale); }
  bool SetSaleInfo(const Sale& sale);  // hides the offer and returns false if `sale` is null
  int GetPriority() const override { return _thisSaleItem ? _thisSaleItem->item.priority : 0; }
  void OnClick() override;
  bool CanRemove() const override { return true; }
  void OnUpdate() override;
  MEMBERS(SaleOfferCarouselItem, OfferCarouselItemBase, saleGraphic, countdownText)

 private:
  Sale _thisSaleItem;
};

// Opens the popup in which the player watches ads for rewards. No screen shows it so far.
class CinemaOfferCarouselItem : public OfferCarouselItemBase {
 public:
  static void ShowInCarousel(bool show);
  int GetPriority() const override { return -100; }  // after the sales
  void OnClick() override;
  void OnCreate() override;
  MEMBERS(CinemaOfferCarouselItem, OfferCarouselItemBase)

 private:
  static inline Ref<CinemaOfferCarouselItem> _instance;
};

// The carousel of offers, sorted by priority. It shows one sale of each group.
class OfferCarousel : public Component {
 public:
  Ref<SceneObject> offerChild;  // holds the offers
  Ref<SaleOfferCarouselItem> saleOfferCarouselItemPrefab;

  void AddOffer(OfferCarouselItemBase* item, bool isPrefab);
  void DisplaySaleOffers(const std::vector<Sale>& sales);
  void AddSaleOffer(const Sale& sale);
  void SortChildrenByPriority();
  MEMBERS(OfferCarousel, Component, offerChild, saleOfferCarouselItemPrefab)

 private:
  std::set<std::string> shownGroupSales;
};
