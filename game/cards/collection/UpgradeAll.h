#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

class TooltipButton;

// Upgrades all cards at once that the player has the copies and the coins for. Unlocked by the critical multiplier.
class UpgradeAll : public Component {
 public:
  static inline Event<> OnUpgradeAll;
  static constexpr float UnlockedAtCrit = 1.1f;  // critical multiplier of the player
  static bool UpgradeAllUnlocked();

  Ref<SceneObject> visContainer, upgradeAllLockedContainer, upgradeAllUnlockedContainer;
  Ref<Button> upgradeAllButton;
  Ref<TooltipButton> tooltipButton;
  Ref<Text> totalUpgrades;
  std::string upgradeSprite, xpSprite;  // of the theme
  Ref<Image> buttonImage;
  Tint enabledColour{Colour{0, 1, 0, 1}}, disabledColour{Colour{0.5f, 0.5f, 0.5f, 1}};
  bool showWhileUnlocked = false;  // also while it is locked

  void RefreshUpgradeAllDisplay();
  void UpgradeAllCards();
  void ContinueUpgradeAll(int asked);  // for the price that was asked
  void Press();                        // upgrades, or says why not
  void OnEnable() override;
  MEMBERS(UpgradeAll, Component, visContainer, upgradeAllLockedContainer, upgradeAllUnlockedContainer, upgradeAllButton,
          tooltipButton, totalUpgrades, upgradeSprite, xpSprite, buttonImage, enabledColour, disabledColour,
          showWhileUnlocked, Press)

 private:
  void Recount();
};
