#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

// The top bar of the garage and the map: gas, coins, diamonds, the car and a back button.
class TopMenuBar : public Component {
 public:
  // Set by content; anything may be missing
  std::vector<Ref<Image>> energies;  // a pip for each unit of gas
  Ref<Image> energyIcon;
  Ref<Text> energyText, energyProgressText, coinText, diamondText, totalStars;
  Ref<Button> backButton;
  Ref<SceneObject> shopButton, energyLowOverlay, carInfo;
  std::vector<Ref<SceneObject>> roomyParts;  // hidden on narrow screens
  std::vector<Ref<SceneObject>> offers;      // next to the back button, or on the map in `offersOnMap`
  Ref<SceneObject> offersOnMap;

  bool isOfferInGarage = false;  // a car is at half price until the player leaves the garage

  void OnBackButtonClick();
  void OnPurchaseButtonClick();
  void OnCoinsClick();
  void OnDiamondsClick();
  void OnSaleClick();
  void OnNoAdsClick();
  void OnEnergyBarClick();
  void BackFromGarage();
  void OnSettingsClick();
  void UpdateShopButtonActiveStatus();
  static std::string ShortNumber(int64_t amount);  // "26.5k"

  void OnLateUpdate() override;
  void OnResize() override;
  MEMBERS(TopMenuBar, Component, energies, energyIcon, energyText, energyProgressText, coinText, diamondText,
          totalStars, backButton, shopButton, energyLowOverlay, carInfo, roomyParts, offers, offersOnMap,
          OnBackButtonClick, OnPurchaseButtonClick, OnEnergyBarClick, OnSettingsClick, OnCoinsClick, OnDiamondsClick,
          OnSaleClick, OnNoAdsClick)

 private:
  void ShowGas();
  void ShowBackButton();
  void ShowNoAds();
  void ShowCar(bool onMap);
  void CloseUpgradeOrPaint();
  static void AddPushGrant();
};
