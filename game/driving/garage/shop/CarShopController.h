#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/driving/garage/scene/GarageCarViewState.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/shared/core/EventManager.h"

class CarCollectionProgress;
class CarInfoPanel;
class CarPreviewItem;
class CarSelection;
class CarShopModel;
class GarageParticleController;
class SkinSelectLayout;
class UpdateSelectedCar;
struct GameStateData;

// The car shop: which cars are listed, which one is chosen, and what may be done with it. Screens that show something
// of the chosen car listen to OnSelectedCarChanged, or are refreshed by UpdateShop(); what changes a car or the purse
// calls UpdateCarInfo() afterwards.
//   CarShopController.cpp start, events   CarShopList.cpp tabs and filters   CarShopViews.cpp areas and views
//   CarShopChoice.cpp choosing a car      CarShopTrade.cpp skins, parts, buttons
//   CarShopArrival.cpp the page that he finds open
class CarShopController : public StrictSingleton<CarShopController>, public Tandrel::IEventNotifiable {
 public:
  enum class FilterState { AllCars, MyCars, ZoneCars };
  using GarageViewType = GarageCarViewState::GarageViewType;
  static constexpr int firstDiamonds = 700;  // a gift, enough for any car of the first tier

  // What content sets; anything may be missing
  Ref<CarSelection> carListPanel;
  Ref<CarInfoPanel> carInfoPanel;
  Ref<Button> driveButton, currentTierTab, showAllTab, myCarsTab;
  Ref<CarCollectionProgress> carCollectionProgress;
  Ref<Text> starCollectionProgress;
  Ref<SceneObject> carSelectArea, upgradeSelectArea, customizeArea, displayCarsArea, displayCarsToggle, noCarsText,
      tabs;
  Ref<SkinSelectLayout> skinSelectLayoutObject;
  Ref<Image> currentTierImage, currentTierBorder;                       // the zone that he is in, and its colours
  std::vector<std::shared_ptr<Texture>> carTierImages, carTierBanners;  // by zone

  Ref<CarShopModel> selectedCar;
  std::vector<Ref<CarPreviewItem>> carModels;  // the cards that the filter leaves, in their order
  int selectedIndex = 0;
  FilterState currentFilterState = FilterState::AllCars;
  bool showAllCars = true;          // counters count all cars, not those of the zone
  bool isInDisplayCarView = false;  // the list fills the stands
  // Nobody reads these two so far.
  bool AwaitingGarageCamera = true, queuedUpgradePopup = false;
  int offerOnCarId = -1;  // at half its price; −1: none
  Event<int> OnSelectedCarChanged, OnUpgradesWindowOpened;
  static inline Event<> onCarChanged;  // would rebuild the list of skins; nobody raises it so far

  // The list. The way back from another view leads to the tab of `currentFilterState`, which SetCarTierFilter() and
  // SwitchToTierByZone() leave as it is.
  void SwitchToTierByZone(int zoneId) { SetCarTierFilter(GetCarTierFilterByZoneId(zoneId)); }
  static int GetCarTierFilterByZoneId(int zoneId);
  void SetCarTierFilter(int tierFilter);  // a bit for each tier
  void FilterCars(bool showAll);          // else those of his zone
  void ResetCarTierFilters();
  void ShowMyCars(bool hideEquippedCar);  // with false, the open tab of a zone stays as it is
  void OnMyTabClick();
  void OnAllCarsTabClick();
  void OnZoneTabClick();
  void UpdateCarInfo();
  void UpdateShop();
  FilterState GetPreviousFilterState() const { return previousFilterState; }

  // Choosing
  void SelectCar(int carId);
  void FocusCar(int carId);  // one that he does not own
  SceneObject* ReplaceCar(int carId);
  void NextCar() { Step(1); }
  void PreviousCar() { Step(-1); }
  CarShopModel* GetCurrentlyFocusedCar();
  void UpdateSelectedCarIfNull();
  void SelectCarPage(int carId);
  void SnapScrollToSelectedOnce() { _pendingSnapToSelected = true; }
  void RebuildAndSnapToCar(int carId, bool myCars, bool hideEquipped);
  // A car of a zone is looked for in `carModels` alone: let SwitchToTierByZone() list them first.
  void SelectDefaultCarbyZone(int zoneId);
  int GetDefaultZoneSelectCar(int zoneId) const;
  int GetDiamondCarIdByZone(int zoneId) const;
  void SelectDiamondCarByZone(int zoneId);
  void ShowOfferForCarByZone(int zoneID);
  void StoreHiddenCarForDisplayView(int carId);
  int GetHiddenCarIdInDisplayView() const { return hiddenCarIdInDisplayView; }
  void ClearHiddenCarId() { hiddenCarIdInDisplayView = -1; }
  UpdateSelectedCar* updateSelectedCar() const;  // the carousel; none when there is none

  // Views
  void SwitchToCarSelectView();
  void SwitchToCustomizeView();
  void SwitchToDisplayCarsView();
  void SwitchToUpgradeView();
  void QueueUpgradeWindow() { queuedUpgradePopup = true; }  // only noted: no window comes by itself
  void EnableUpgradeView();

  // Skins and upgrades
  void SelectSkin(const Skins::SkinInfo& skin);
  void OnSkinSwitched(Quality quality);
  bool CustomizeActive() const;
  void BuySkin(const CarDataInfo& carData, const Skins::SkinInfo& skin, bool withGems);
  void UnlockSkin(const Skins::SkinInfo& skin);
  void SendPurchaseSkinTracking(const Skins::SkinInfo& skin, bool wasGems, int coinPrice, int gemPrice);
  void SelectUpgradePart(const std::string& partName);
  static std::string SuggestedPart(int carId);  // chosen when the upgrades are opened
  void BuyUpgradePart(const std::string& partName);
  void TutorialThreeCarUpgradeDone();

  // Buttons
  static void OpenOnArrival(void (CarInfoPanel::*view)());  // what he comes into the garage for
  void DriveCar();
  void OnBackButtonClick();
  void OnPurchaseButtonClick();

  MEMBERS(CarShopController, Component, carListPanel, carInfoPanel, driveButton, currentTierTab, showAllTab, myCarsTab,
          carCollectionProgress, starCollectionProgress, carSelectArea, upgradeSelectArea, customizeArea,
          displayCarsArea, displayCarsToggle, noCarsText, tabs, skinSelectLayoutObject, currentTierImage,
          currentTierBorder, carTierImages, carTierBanners, NextCar, PreviousCar, OnMyTabClick, OnAllCarsTabClick,
          OnZoneTabClick, DriveCar, OnBackButtonClick, OnPurchaseButtonClick)

  CarShopController() { autoFlagDDOL = false; }  // it belongs to the canvas
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnQuit() override;

 private:
  // Events
  void OpenPage(const std::optional<GameStateData>& data);  // that he came for
  void OnCarAcquired(int carId);
  void OnGarageViewTypeChanged(GarageViewType oldViewType, GarageViewType viewType, int currentFocusedDisplayCar);
  void OnCameraSettled() { AwaitingGarageCamera = false; }

  // The list
  void ListShownCars();
  void ListMyCars(bool hideEquippedCar);
  int IndexOf(int carId) const;  // in `carModels`; −1 when the filter hides it
  void MarkTab(const Ref<Button>& chosen);
  void ShowZone();
  void ShowProgress();
  void ShowStars();
  void OfferFirstDiamonds();

  // The choice
  bool Choose(SceneObject* car);  // a model that stands in the garage; false when it is none
  bool AdoptMainCar();
  void AskForCopies(int carId);
  void Step(int way);

  // Views
  void ApplyView();
  void ShowAreas(GarageViewType viewType);
  void ShowStandsButton(GarageViewType viewType);
  void RestoreFilter();
  void ShowOnly(const Ref<SceneObject>& area);
  Routine RefreshMainCar();
  GarageParticleController* GarageParticles();

  FilterState previousFilterState = FilterState::AllCars;  // before a view that has a list of its own
  int hiddenCarIdInDisplayView = -1;                       // the car that he drives does not stand on a stand
  int announcedCarId = -1, askedCopiesOf = -1;
  double carSince = -1;  // real time at which the last car came
  bool _pendingSnapToSelected = false;
  Ref<GarageParticleController> _garageParticleController;
};
