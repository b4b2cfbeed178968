#pragma once
#include "game/core/Singleton.h"
#include "game/garage/scene/GarageCarViewState.h"
#include "game/garage/skins/SkinDb.h"

class CarInfoPanel;
class CarSelection;
class CarShopModel;

// The car shop: which cars are listed, which one is chosen, and what may be done with it.
class CarShopController : public Singleton<CarShopController> {
 public:
  enum class FilterState { AllCars, MyCars, ZoneCars };

  Ref<CarShopModel> selectedCar;
  Ref<CarInfoPanel> carInfoPanel;
  Ref<CarSelection> carListPanel;
  bool queuedUpgradePopup = false;
  int offerOnCarId = -1;  // at half its price; −1: none
  Event<int> OnSelectedCarChanged, OnUpgradesWindowOpened;
  static inline Event<> onCarChanged;

  // The list
  void SwitchToTierByZone(int zoneId) { SetCarTierFilter(GetCarTierFilterByZoneId(zoneId)); }
  static int GetCarTierFilterByZoneId(int zoneId);
  void SetCarTierFilter(int tierFilter);  // a bit for each tier
  void FilterCars(bool showAll);
  void ResetCarTierFilters();
  void ShowMyCars(bool hideEquippedCar);
  void UpdateCarInfo();
  void UpdateShop();

  // Choosing
  void SelectCar(int carId);
  void FocusCar(int carId);
  CarShopModel* GetCurrentlyFocusedCar();
  void UpdateSelectedCarIfNull();
  void SelectCarPage(int carId);
  void SelectDiamondCarByZone(int zoneId);
  void ShowOfferForCarByZone(int zoneID);
  void StoreHiddenCarForDisplayView(int carId);
  int GetHiddenCarIdInDisplayView() const;
  void ClearHiddenCarId();

  // Views
  void SwitchToCarSelectView();
  void SwitchToCustomizeView();
  void SwitchToDisplayCarsView();
  void SwitchToUpgradeView();
  void QueueUpgradeWindow() { queuedUpgradePopup = true; }
  void EnableUpgradeView();

  // Skins and upgrades
  void SelectSkin(const Skins::SkinInfo& skin);
  void OnSkinSwitched(Quality quality);
  void SelectUpgradePart(const std::string& partName);
  void BuyUpgradePart(const std::string& partName);
  void TutorialThreeCarUpgradeDone();

  // Buttons
  void DriveCar();
  void OnBackButtonClick();
  void OnPurchaseButtonClick();
  MEMBERS(CarShopController, Component, carInfoPanel, DriveCar, OnBackButtonClick, OnPurchaseButtonClick)
};
