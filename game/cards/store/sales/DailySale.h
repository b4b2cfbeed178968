#pragma once
#include "engine/interface/Text.h"
#include "game/cards/store/sales/CurrentSale.h"

class PurchaseSaleButton;
namespace services {
struct Product;
}

// The sales that the player was offered and that are still open in the shop.
struct SaleCatalog {
  std::vector<Sale> activeSales;  // newest last
};

// Manages timed sales: those that popups offer, which stay in the shop until their time is up, and the one that the
// shop itself picks for an hour.
class DailySale : public Component {
 public:
  static inline Ref<DailySale> Instance;
  static inline Event<> OnSaleCatalogLoaded;  // loaded or changed

  // A sale that the developers chose for all players. There is none at the moment.
  static inline std::string dailySaleProductId;
  static inline int64_t dailySaleEndTicks = 0;

  bool enableDailySales = true, offerPopupSales = true, logPopupSales = false;
  Ref<Text> nextCycleText;  // English only; not set by content, because the sale's tile has a countdown
  Ref<SceneObject> dailySaleContainer;
  Ref<PurchaseSaleButton> salePrefab;
  Sale currentSale;            // the one picked by the shop
  std::vector<Sale> allSales;  // those that popups may offer, see FindPopupSales()
  SaleCatalog saleCatalog;

  // What is on sale
  Sale GetCurrentSale() const { return currentSale; }
  const std::vector<Sale>& GetActiveSales() const { return saleCatalog.activeSales; }
  Sale GetMostRecentSale() const;
  std::vector<Sale> GetOfferedSales() const;
  std::vector<Sale> FindGroupedSales(const Sale& firstSale) const;
  Sale ActiveSaleOf(const IAPItem& item) const;
  bool SaleAlreadyActive(const Sale& sale) const { return ActiveSaleOf(sale->item) != nullptr; }
  // The end (in ticks) of the pause after a purchase, in which popups only offer sales with `ignoreGracePeriod`.
  static int64_t OffersPausedUntil();
  static constexpr const char* quietUntilKey = "popupSaleGracePeriodTicks";  // the preference that stores it
  static constexpr const char* lastOfferKey = "lastOfferedSaleTicks";        // the time of the last offer in a popup

  // Changing the sales
  Sale OfferSale();                            // for a popup; null if there is nothing to offer
  void AddSale(const Sale& sale);              // to the shop
  void SaleFinished(SceneObject* saleObject);  // removes the tile of a sale that is over
  void SetCurrentSaleFromProductID(const std::string& productID, bool showSale);
  void ForceSaleUpdate();  // replaces the sale picked by the shop
  void ClearActiveSales();
  void ShowDailySale();  // shows the shop's page of sales
  void HideDailySale();  // does nothing while the shop has other sales

  // Not called so far. Loading doesn't update the tiles, and saving ignores `intent`.
  static std::string GetSaleCatalogAsJson();
  static void LoadSalesFromJson(const std::string& json);
  static void SaveSalesFromJson(const std::string& json, int intent);

  void OnCreate() override;
  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(DailySale, Component, enableDailySales, offerPopupSales, logPopupSales, nextCycleText, dailySaleContainer,
          salePrefab)

 private:
  // The shop (DailySale.cpp)
  void Begin();
  void LoadSaleCatalog();
  void SaveSaleCatalog();
  void VisualizeAvailableSales();
  PurchaseSaleButton* InstantiateSale(const Sale& sale);
  void AddToCatalog(const Sale& sale);
  void OnGranted(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                 const services::Product& product);
  Routine RemoveFromHome();

  // The sale picked by the shop
  void SetSale();
  void SaveSale() const;
  void ShowCurrentSale();
  void DropCurrentSale();
  void UpdateCycleRemainingText();
  Sale GetRemoteSale() const;
  Sale LoadSale() const;
  Sale GetNewRandomSale() const;

  // What a popup may offer (SaleOffers.cpp)
  void FindPopupSales();
  bool MayBeOffered(const IAPItem& item) const;
  bool IsSaleValid(const CurrentSale& sale) const;
  template <class... A>
  void Diagnose(fmt::format_string<A...> format, A&&... args) const {
    if (logPopupSales) Log(format, std::forward<A>(args)...);
  }

  bool initialized = false;
  Ref<PurchaseSaleButton> salePrefabInstance;  // the tile of currentSale
};
