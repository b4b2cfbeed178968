#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/driving/garage/panels/CarStatRow.h"
#include "game/driving/garage/shop/CarInfoButtons.h"
#include "game/driving/player/cars/CarData.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/shared/core/text/LocalizedText.h"

class CarShopModel;

// Shows the selected car with its name, stars, stats and price, and the buttons that apply to it. A car gets a star for
// each upgrade of one of its parts. The panel buys cars itself, and passes purchases of stars and skins on to the shop.
//   CarInfoPanel.cpp what is shown   CarInfoTrade.cpp buying   CarInfoButtons.cpp which buttons are shown
class CarInfoPanel : public Component {
 public:
  using GarageViewType = GarageCarViewState::GarageViewType;

  // Set by content; all are optional
  Ref<Text> carTier, carNameText, starProgress, bestAt;
  Ref<Text> laterStar;  // the benefit of a star that has no effect on the stats yet
  Ref<LocalizedText> carDescriptionText;
  Ref<SceneObject> starProgressRoot, nosDisplay, bestAtRoot;
  Ref<CarStatRow> topSpeed, acceleration, braking, grip;
  Ref<Button> buyCoinButton, buyDiamondButton, unlocksAtButton, upgradeButton, customizeButton, carSelectButton;
  Ref<SceneObject> buySeparatorButton, openCratesButton, diamondOfferPanel, carBoughtParticle;
  Ref<SceneObject> fingerPointUpgrade, fingerPointDrive, fingerPointBuy;
  Ref<SceneObject> upgradeHeader;  // only in the upgrade view
  std::vector<Ref<Rect>> rows;     // of buttons
  float wide = 552, narrow = 440;  // widths of the rows; `narrow` in the upgrade view

  // How a stat is shown.
  struct StatDisplay {
    Ref<CarStatRow> CarInfoPanel::* row;
    float CarStat::* stat;
    float full;    // value that fills the bar
    float factor;  // from the catalogue's unit to the one on screen
    int decimals;
    // Tag of the translated name, and the English name as a fallback.
    const char *tag, *name;
    const char* unit = "";
  };
  static constexpr float milesPerKilometre = 0.621371f, gripFactor = 500;
  static const StatDisplay statDisplays[4];

  const Skins::SkinInfo* selectedSkin = nullptr;  // in the skin views
  std::string selectedUpgradePart;                // in the upgrade view; "Nos" for nitro, empty for none
  bool isTutorialUpgradeDone = false;
  CarShopModel* SelectedCar() const;  // null if no car is selected

  // Called by the shop
  void UpdatePanel();                                   // the stats, the stars and the buttons
  void SelectUpgradePart(const std::string& partName);  // empty for none
  void SetSelectedSkin(const Skins::SkinInfo* skin);    // null clears it
  void TutorialThreeCarUpgradeDone();
  void RefreshCarData();  // after an upgrade
  void UpdateButtons();
  Button* BuyButton() const;  // the first one with a price; null if nothing is for sale

  // Buttons
  void BuyCoin() { BuyCar(ResourceType::Coin); }
  void BuyDiamond() { BuyCar(ResourceType::Diamond); }
  void BuyCar(ResourceType resourceType);  // or the selected skin or part, if there is one
  void LockedCar();                        // says how many stars are missing; for a skin, opens the upgrades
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
  bool IsOffered() const;  // the selected car is on sale at half price
  void ShowButtons(const CarInfoButtons& shown);
  void ShowCar(const CarShopModel& car);
  void ShowStars();
  void UpdateCarStats();
  void ShowNextStar();
  void ShowLaterStar(int stars);
  void OnLanguageChanged();
  void OnGarageViewTypeChanged(GarageViewType oldType, GarageViewType newType, int displaySlot);
  void RestoreHiddenCar();
  void BuyCarWithResource(ResourceType resourceType);  // without asking whether it suits the player's zone
  void PraiseFirstCar();
  void BuyPart();
  bool InPurchaseCooldown() const;  // right after a purchase that moved the selection to another part
  void OnNotEnoughResources(ResourceType resourceType);
  int lastSelectedCarId = -1;  // the car that is shown; −1 = write its texts again
  CarStat shownStats;
  double partChangedAt = -1;  // real time of the last purchase that moved the selection to another part
  bool inCooldown = false;    // as of the last frame
};
