#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/motion/Animator.h"
#include "game/driving/garage/scene/GarageCarViewState.h"

class CarShopModel;
class GlowVisualsHelper;

// Shows the stars and the price of one part of the selected car, or of its nitro, and buys the next star.
class UpgradeButton : public Component {
 public:
  // Set by content; all but the name are optional
  std::string UpgradePartName;  // "Nos" for nitro
  std::vector<Ref<Image>> upgradeStars;
  std::vector<Ref<SceneObject>> UpgradeParticles;  // one for each star
  std::vector<Ref<SceneObject>> affordEffects;     // shown while the player can afford the upgrade
  Ref<Text> partCost, nosText;
  Ref<SceneObject> completeText, bonusPartsButton, finger;
  Ref<SceneObject> advice;  // marks the part that the garage suggests
  Ref<GlowVisualsHelper> glowVisualHelper;

  void SelectPart();
  void UpgradePart();  // buys the next star or nitro charge if the player can afford it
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
  CarShopModel* SelectedCar() const;  // null if no car is selected
  bool UpgradePartNormalFlow();       // returns whether anything was bought
  void FinishFirstUpgrade();
  void ToastSuccess() const;
  void ShowPrice(int price, const char* sprite, bool affordable);  // −1 = nothing left to buy
  void OnCarPartUpgraded();
  void OnGarageViewTypeChanged(GarageCarViewState::GarageViewType oldType, GarageCarViewState::GarageViewType newType,
                               int displaySlot);
  bool ShowUpgradeAnimation = false;  // at the next update, for the star just bought
  std::string lastStarEffect;         // what the last star has done for the engine; empty if nothing
  bool selectedByKeys = false;        // by keyboard or gamepad; keeps the part selected for its next star
};
