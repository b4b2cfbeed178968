#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/driving/garage/panels/CarStatRow.h"
#include "game/driving/garage/shop/CarInfoButtons.h"
#include "game/driving/player/cars/CarData.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/shared/core/text/LocalizedText.h"

class CarShopModel;

// The chosen car: its name, stars, numbers and price, and the buttons that fit. Cars are bought here; stars and skins
// are passed on to the shop.
//   CarInfoPanel.cpp what is shown   CarInfoTrade.cpp buying   CarInfoButtons.cpp which buttons fit
class CarInfoPanel : public Component {
 public:
  using GarageViewType = GarageCarViewState::GarageViewType;

  // What content sets; anything may be missing
  Ref<Text> carTier, carNameText, starProgress, bestAt;
  Ref<Text> laterStar;  // what a star that doesn't count yet is good for
  Ref<LocalizedText> carDescriptionText;
  Ref<SceneObject> starProgressRoot, nosDisplay, bestAtRoot;
  Ref<CarStatRow> topSpeed, acceleration, braking, grip;
  Ref<Button> buyCoinButton, buyDiamondButton, unlocksAtButton, upgradeButton, customizeButton, carSelectButton;
  Ref<SceneObject> buySeparatorButton, openCratesButton, diamondOfferPanel, carBoughtParticle;
  Ref<SceneObject> fingerPointUpgrade, fingerPointDrive, fingerPointBuy;
  Ref<SceneObject> upgradeHeader;  // only in the upgrade view
  std::vector<Ref<Rect>> rows;     // of buttons
  float wide = 552, narrow = 440;  // their width, whatever content gives them; `narrow` beside the parts of a car

  // How one of a car's numbers is shown: what fills the bar, and the way from the catalogue's unit to the player's.
  struct ShownNumber {
    Ref<CarStatRow> CarInfoPanel::* row;
    float CarStat::* stat;
    float full, factor;
    int decimals;
    const char *tag, *name;
    const char* unit = "";
  };
  static const ShownNumber shownNumbers[4];

  const Skins::SkinInfo* selectedSkin = nullptr;  // in the paint views
  std::string selectedUpgradePart;                // in the upgrade view; "Nos" for nitro, empty for none
  bool isTutorialUpgradeDone = false;
  CarShopModel* SelectedCar() const;  // none without a shop

  // Called by the shop
  void UpdatePanel();
  void SelectUpgradePart(const std::string& partName);
  void SetSelectedSkin(const Skins::SkinInfo* skin);  // none clears it
  void TutorialThreeCarUpgradeDone();
  void RefreshCarData();  // the car has got better
  void UpdateButtons();
  Button* BuyButton() const;  // the first with a price; none when nothing is for sale

  // Buttons
  void BuyCoin() { BuyCar(ResourceType::Coin); }
  void BuyDiamond() { BuyCar(ResourceType::Diamond); }
  void BuyCar(ResourceType resourceType);  // or the chosen skin or part
  void LockedCar();
  void OpenCratesScreen();
  void UpgradeCar();
  void CustomizeCar();
  void ShowDisplayCarsView();
  void BackToGarage();

  void OnEnable() override;
  void OnDisable() override;
  void OnUpdate() override;
  MEMBERS(CarInfoPanel, Component, carTier, carNameText, starProgress, bestAt, laterStar, bestAtRoot,
          carDescriptionText, starProgressRoot, nosDisplay, topSpeed, acceleration, braking, grip, buyCoinButton,
          buyDiamondButton, unlocksAtButton, upgradeButton, customizeButton, carSelectButton, buySeparatorButton,
          openCratesButton, diamondOfferPanel, carBoughtParticle, fingerPointUpgrade, fingerPointDrive, fingerPointBuy,
          upgradeHeader, rows, wide, narrow, BuyCoin, BuyDiamond, LockedCar, OpenCratesScreen, UpgradeCar, CustomizeCar,
          ShowDisplayCarsView, BackToGarage)

 private:
  CarInfoCase Case() const;
  bool IsOffered() const;  // the chosen car is at half its price
  void Show(const CarInfoButtons& shown);
  void ShowCar(const CarShopModel& car);
  void ShowStars();
  void UpdateCarStats();
  void ShowNextStar();
  void OnLanguageChanged();
  void OnGarageViewTypeChanged(GarageViewType oldType, GarageViewType newType, int displaySlot);
  void RestoreHiddenCar();
  void BuyCarWithResource(ResourceType resourceType);
  void PraiseFirstCar();
  void BuyPart();
  bool Rests() const;  // a purchase has just moved the choice
  void OnNotEnoughResources(ResourceType resourceType);
  int lastSelectedCarId = -1;
  CarStat shownStats;
  double anotherPartSince = -1;  // real time at which a purchase has moved the choice
  bool rested = false;           // in the last frame
};
