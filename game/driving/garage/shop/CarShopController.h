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

// Runs the garage's car shop: decides which cars are listed, which one is selected, and what the player can do with it.
// The main car is the one that the player drives. Other cars of the player's stand on the garage's display slots.
// Screens that show the selected car listen to OnSelectedCarChanged, or are refreshed by UpdateShop(). UpdateCarInfo()
// first selects the car that the garage shows, if the view requires it, and then calls UpdateShop().
//   CarShopController.cpp start, events   CarShopList.cpp tabs and filters   CarShopViews.cpp areas and views
//   CarShopChoice.cpp selecting a car     CarShopTrade.cpp skins, parts, buttons
//   CarShopArrival.cpp the page that opens when the player enters the garage
class CarShopController : public StrictSingleton<CarShopController>, public Tandrel::IEventNotifiable {
 public:
  enum class FilterState { AllCars, MyCars, ZoneCars };
  using GarageViewType = GarageCarViewState::GarageViewType;
  // A gift of diamonds: enough for any car of the first tier that costs diamonds.
  static constexpr int firstDiamonds = 700;

  // Set by content; all are optional
  Ref<CarSelection> carListPanel;
  Ref<CarInfoPanel> carInfoPanel;
  Ref<Button> driveButton, currentTierTab, showAllTab, myCarsTab;
  Ref<CarCollectionProgress> carCollectionProgress;
  Ref<Text> starCollectionProgress;
  Ref<SceneObject> carSelectArea, upgradeSelectArea, customizeArea, displayCarsArea, displayCarsToggle, noCarsText,
      tabs;
  Ref<SkinSelectLayout> skinSelectLayoutObject;
  Ref<Image> currentTierImage, currentTierBorder;                       // of the player's current zone
  std::vector<std::shared_ptr<Texture>> carTierImages, carTierBanners;  // by zone
  std::vector<Ref<SceneObject>> arrows;  // to the previous and next car; hidden if only one is listed

  Ref<CarShopModel> selectedCar;
  std::vector<Ref<CarPreviewItem>> carModels;  // the cards that the current filter shows, in order
  int selectedIndex = 0;
  FilterState currentFilterState = FilterState::AllCars;
  bool showAllCars = true;          // progress counters include all cars, not only those of the zone
  bool isInDisplayCarView = false;  // the list selects cars for the display slots
  // These two are never read so far.
  bool AwaitingGarageCamera = true, queuedUpgradePopup = false;
  int offerOnCarId = -1;  // the car that is on sale at half price; −1 = none
  Event<int> OnSelectedCarChanged, OnUpgradesWindowOpened;
  static inline Event<> onCarChanged;  // rebuilds the list of skins; never raised so far

  // The list. SetCarTierFilter() and SwitchToTierByZone() don't change `currentFilterState`. So a player who returns
  // from another view finds the tab that was open before.
  void SwitchToTierByZone(int zoneId) { SetCarTierFilter(GetCarTierFilterByZoneId(zoneId)); }
  static int GetCarTierFilterByZoneId(int zoneId);
  void SetCarTierFilter(int tierFilter);  // one bit per tier
  void FilterCars(bool showAll);          // lists all cars, or only those of the player's zone
  void ResetCarTierFilters();             // lists all cars, except during a sale; tells new players what to do
  void ShowMyCars(bool hideEquippedCar);  // does nothing if a zone tab is open, unless `hideEquippedCar` is true
  void OnMyTabClick();
  void OnAllCarsTabClick();
  void OnZoneTabClick();
  void UpdateCarInfo();
  void UpdateShop();
  FilterState GetPreviousFilterState() const { return previousFilterState; }

  // Selecting cars
  void SelectCar(int carId);           // if the player owns it, it becomes the one that they drive
  void FocusCar(int carId);            // for a car that the player doesn't own
  SceneObject* ReplaceCar(int carId);  // only shows it in the garage: GarageCarPreviews::PopulateCars()
  void NextCar() { Step(1); }
  void PreviousCar() { Step(-1); }
  CarShopModel* GetCurrentlyFocusedCar();
  void UpdateSelectedCarIfNull();
  void SelectCarPage(int carId);
  void SnapScrollToSelectedOnce() { _pendingSnapToSelected = true; }
  void RebuildAndSnapToCar(int carId, bool myCars, bool hideEquipped);
  // The methods for zones only search `carModels`: call SwitchToTierByZone() first to list the cars of the zone.
  void SelectDefaultCarbyZone(int zoneId);
  int GetDefaultZoneSelectCar(int zoneId) const;
  int GetDiamondCarIdByZone(int zoneId) const;
  void SelectDiamondCarByZone(int zoneId);
  void ShowOfferForCarByZone(int zoneID);
  void StoreHiddenCarForDisplayView(int carId);
  int GetHiddenCarIdInDisplayView() const { return hiddenCarIdInDisplayView; }
  void ClearHiddenCarId() { hiddenCarIdInDisplayView = -1; }
  UpdateSelectedCar* updateSelectedCar() const;  // the carousel; may be null

  // Views
  void SwitchToCarSelectView();
  void SwitchToCustomizeView();
  void SwitchToDisplayCarsView();
  void SwitchToUpgradeView();
  void QueueUpgradeWindow() { queuedUpgradePopup = true; }  // only sets the flag, and doesn't open a window
  void EnableUpgradeView();

  // Skins and upgrades
  void SelectSkin(const Skins::SkinInfo& skin);
  void OnSkinSwitched(Quality quality);
  bool CustomizeActive() const;
  void BuySkin(const CarDataInfo& carData, const Skins::SkinInfo& skin, bool withGems);
  void UnlockSkin(const Skins::SkinInfo& skin);
  void SendPurchaseSkinTracking(const Skins::SkinInfo& skin, bool wasGems, int coinPrice, int gemPrice);
  void SelectUpgradePart(const std::string& partName);
  static std::string SuggestedPart(int carId);  // selected when the upgrades open
  void BuyUpgradePart(const std::string& partName);
  void TutorialThreeCarUpgradeDone();

  // Buttons
  static void OpenOnceInGarage(void (CarInfoPanel::*view)());  // opens a view once the garage is ready
  void DriveCar();
  void OnBackButtonClick();
  void OnPurchaseButtonClick();

  MEMBERS(CarShopController, Component, carListPanel, carInfoPanel, driveButton, currentTierTab, showAllTab, myCarsTab,
          carCollectionProgress, starCollectionProgress, carSelectArea, upgradeSelectArea, customizeArea,
          displayCarsArea, displayCarsToggle, noCarsText, tabs, skinSelectLayoutObject, currentTierImage,
          currentTierBorder, carTierImages, carTierBanners, arrows, NextCar, PreviousCar, OnMyTabClick,
          OnAllCarsTabClick, OnZoneTabClick, DriveCar, OnBackButtonClick, OnPurchaseButtonClick)

  CarShopController() { autoFlagDDOL = false; }  // it belongs to the canvas
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnCreate() override;
  void OnStart() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnQuit() override;

 private:
  // Events
  void OpenPage(const std::optional<GameStateData>& data);  // the page that the player came for
  void OnCarAcquired(int carId);
  void OnGarageViewTypeChanged(GarageViewType oldViewType, GarageViewType viewType, int currentFocusedDisplayCar);
  void OnCameraSettled() { AwaitingGarageCamera = false; }

  // The list
  void ListShownCars();                   // fills `carModels`
  void ListMyCars(bool hideEquippedCar);  // without selecting one
  int IndexOf(int carId) const;           // in `carModels`; −1 if the filter hides the car
  void MarkTab(const Ref<Button>& chosen);
  void ShowZone();
  void ShowProgress();
  void ShowStars();
  void OfferFirstDiamonds();

  // Selecting cars
  bool Choose(SceneObject* car);  // selects a car that is in the garage; returns false if it has no CarShopModel
  bool AdoptMainCar();            // selects the car that the garage showed last; returns false if there is none
  void OfferToScrapDuplicates(int carId);
  void Step(int direction);

  // Views
  void ApplyView();
  void ShowAreas(GarageViewType viewType);
  void UpdateDisplayCarsToggle(GarageViewType viewType);
  void RestoreFilter();
  void ShowOnly(const Ref<SceneObject>& area);
  Routine RefreshMainCar();
  GarageParticleController* GarageParticles();

  FilterState previousFilterState = FilterState::AllCars;  // restored when the player returns to the main view
  int hiddenCarIdInDisplayView = -1;                       // the player's current car, which can't be put on display
  int announcedCarId = -1;                                 // the car that OnSelectedCarChanged last reported
  std::pair<int, int> lastDuplicateCheck;                  // the car, and its number of copies
  double carAcquiredAt = -1;                               // real time at which the player got the last car
  bool _pendingSnapToSelected = false;
  Ref<GarageParticleController> _garageParticleController;
};
