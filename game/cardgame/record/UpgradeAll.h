#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

class TooltipButton;

// Upgrades all cards at once that the player has the copies and the coins for. Who has come far enough gets it.
class UpgradeAll : public Component {
 public:
  static inline Event<> OnUpgradeAll;
  static constexpr float UnlockedAtCrit = 1.1f;  // critical multiplier of the player
  static bool UpgradeAllUnlocked();

  Ref<SceneObject> visContainer, upgradeAllLockedContainer, upgradeAllUnlockedContainer;
  Ref<Button> upgradeAllButton;
  Ref<TooltipButton> tooltipButton;
  Ref<Text> totalUpgrades;
  std::string upgradeSprite, xpSprite, enabledSprite, disabledSprite;  // of the theme
  Ref<Image> buttonImage;
  Colour enabledColour{0, 1, 0, 1}, disabledColour{0.5f, 0.5f, 0.5f, 1};
  bool showWhileUnlocked = false;  // also while it is locked

  void RefreshUpgradeAllDisplay();
  void UpgradeAllCards();
  void ContinueUpgradeAll();
  MEMBERS(UpgradeAll, Component, visContainer, upgradeAllLockedContainer, upgradeAllUnlockedContainer, upgradeAllButton,
          tooltipButton, totalUpgrades, upgradeSprite, xpSprite, enabledSprite, disabledSprite, buttonImage,
          enabledColour, disabledColour, showWhileUnlocked, UpgradeAllCards)
};
