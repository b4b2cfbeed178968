#pragma once
#include "engine/interface/Text.h"
#include "game/cardgame/store/sales/CurrentSale.h"

class PurchaseSaleButton;

// The sales that the player was offered and that wait in the shop.
struct SaleCatalog {
  std::vector<Sale> activeSales;  // newest last
};

// The timed sales: which one greets the player, which ones stand in the shop until their time is up, and the one that
// the shop shows by itself for an hour.
class DailySale : public Component {
 public:
  static inline Ref<DailySale> Instance;
  static inline Event<> OnSaleCatalogLoaded;  // loaded or changed

  bool enableDailySales = true, offerPopupSales = true, logPopupSales = false;
  Ref<Text> nextCycleText;
  Ref<SceneObject> dailySaleContainer;
  Ref<PurchaseSaleButton> salePrefab;
  Sale currentSale;            // the one of the day
  std::vector<Sale> allSales;  // those that may greet the player in this visit
  SaleCatalog saleCatalog;

  // What is on sale
  Sale GetCurrentSale() const { return currentSale; }
  const std::vector<Sale>& GetActiveSales() const { return saleCatalog.activeSales; }
  Sale GetMostRecentSale() const;
  std::vector<Sale> GetOfferedSales() const;
  std::vector<Sale> FindGroupedSales(const Sale& firstSale) const;
  bool SaleAlreadyActive(const Sale& sale) const;

  // Changing it
  Sale OfferSale();                // to greet the player with; none when there is nothing for him now
  void AddSale(const Sale& sale);  // to the shop
  void SaleFinished(SceneObject* saleObject);
  void SetCurrentSaleFromProductID(const std::string& productID, bool showSale);
  void ForceSaleUpdate();
  void ClearActiveSales();
  void ShowDailySale();
  void HideDailySale();

  static std::string GetSaleCatalogAsJson();
  static void LoadSalesFromJson(const std::string& json);
  static void SaveSalesFromJson(const std::string& json, int intent);

  void OnCreate() override;
  MEMBERS(DailySale, Component, enableDailySales, offerPopupSales, logPopupSales, nextCycleText, dailySaleContainer,
          salePrefab)
};
