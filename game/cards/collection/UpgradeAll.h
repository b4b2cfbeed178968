#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

class TooltipButton;

// Upgrades all cards at once that have enough copies, if the player can pay for all of them. Unlocked when the player's
// critical multiplier, which grows with the experience from upgrades, reaches `UnlockedAtCrit`.
class UpgradeAll : public Component {
 public:
  static inline Event<> OnUpgradeAll;
  static constexpr float UnlockedAtCrit = 1.1f;
  static bool UpgradeAllUnlocked();

  Ref<SceneObject> visContainer, upgradeAllLockedContainer, upgradeAllUnlockedContainer;
  Ref<Button> upgradeAllButton;
  Ref<TooltipButton> tooltipButton;
  Ref<Text> totalUpgrades;
  std::string upgradeSprite, xpSprite;  // names of theme icons
  Ref<Image> buttonImage;
  Tint enabledColour{Colour{0, 1, 0, 1}}, disabledColour{Colour{0.5f, 0.5f, 0.5f, 1}};
  bool showWhileUnlocked = false;  // despite the name: show it while it is locked, too

  void RefreshUpgradeAllDisplay();
  void UpgradeAllCards();                       // asks the player first
  void ContinueUpgradeAll(int confirmedPrice);  // cancels if the price has changed since the player confirmed it
  void Press();                                 // upgrades, or explains why not
  void OnEnable() override;
  MEMBERS(UpgradeAll, Component, visContainer, upgradeAllLockedContainer, upgradeAllUnlockedContainer, upgradeAllButton,
          tooltipButton, totalUpgrades, upgradeSprite, xpSprite, buttonImage, enabledColour, disabledColour,
          showWhileUnlocked, Press)

 private:
  void Recount();
};
