#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/motion/Animator.h"
#include "game/driving/garage/scene/GarageCarViewState.h"

class CarShopModel;
class GlowVisualsHelper;

// One part of the chosen car, or its nitro: stars, price, and the purchase itself.
class UpgradeButton : public Component {
 public:
  // What content sets; anything but the name may be missing
  std::string UpgradePartName;  // "Nos" for nitro
  std::vector<Ref<Image>> upgradeStars;
  std::vector<Ref<SceneObject>> UpgradeParticles;  // one for each star
  std::vector<Ref<SceneObject>> affordEffects;     // shown while he can pay
  Ref<Text> partCost, nosText;
  Ref<SceneObject> completeText, bonusPartsButton, finger;
  Ref<SceneObject> advice;  // on the part that the garage would choose
  Ref<GlowVisualsHelper> glowVisualHelper;

  void SelectPart();
  void UpgradePart();  // checks and charges the price
  void SetState(bool selected);
  void UpdateUpgradeButton();
  void UpdateBonusPartsButton();
  void SetUpgradeStar(int level);
  void UpgradeAnimation(int level);
  void UpdateTutorialFingerStatus(bool active);
  void OpenCurrencyShop(const std::string& currency, int missingAmount);  // "coins" or "diamonds"
  void BuyNos();

  void OnStart() override;
  void OnEnable() override;
  MEMBERS(UpgradeButton, Component, UpgradePartName, upgradeStars, UpgradeParticles, affordEffects, partCost, nosText,
          completeText, bonusPartsButton, finger, advice, glowVisualHelper, SelectPart)

 private:
  bool IsNos() const { return UpgradePartName == "Nos"; }
  std::string ShownName() const;
  CarShopModel* SelectedCar() const;  // none before the save file is there
  bool UpgradePartNormalFlow();       // false: nothing was bought
  void LeadOnFromFirstStar();
  void ToastSuccess() const;
  void ShowPrice(int price, const char* sign, bool affordable);  // −1: there is nothing more to buy
  void OnCarPartUpgraded();
  void OnGarageViewTypeChanged(GarageCarViewState::GarageViewType oldType, GarageCarViewState::GarageViewType newType,
                               int displaySlot);
  bool ShowUpgradeAnimation = false;
  bool pullsHarder = false;   // the engine, since the last star
  int countsLater = 0;        // the last star changed nothing yet: with so many more the engine pulls harder
  bool startsHarder = false;  // the last star was one of the engine
  bool chosenByKeys = false;  // then it stays chosen for its next star
};
