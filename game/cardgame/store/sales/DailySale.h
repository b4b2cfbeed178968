#pragma once
#include "engine/interface/Text.h"
#include "game/cardgame/store/sales/CurrentSale.h"

class PurchaseSaleButton;
namespace services {
struct Product;
}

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

  // One that the maker has chosen for everybody; none for now.
  static inline std::string dailySaleProductId;
  static inline int64_t dailySaleEndTicks = 0;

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
  void KeepSale(const Sale& sale);
  void OnGranted(const IAPItem& item, int index, const std::string& payload, const std::string& receipt,
                 const services::Product& product);

  // The sale that the shop shows by itself
  void SetSale();
  void SaveSale() const;
  void ShowCurrentSale();
  void DropCurrentSale();
  void UpdateCycleRemainingText();
  Sale GetRemoteSale() const;
  Sale LoadSale() const;
  Sale GetNewRandomSale() const;

  // What may greet the player (SaleOffers.cpp)
  void FindPopupSales();
  bool MayBeOffered(const IAPItem& item, std::vector<int>& collection, int index, int& collectionCount) const;
  bool IsSaleValid(const CurrentSale& sale) const;
  template <class... A>
  void Diagnose(fmt::format_string<A...> format, A&&... args) const {
    if (logPopupSales) Log(format, std::forward<A>(args)...);
  }

  bool begun = false;
  Ref<PurchaseSaleButton> salePrefabInstance;  // the tile of currentSale
};
