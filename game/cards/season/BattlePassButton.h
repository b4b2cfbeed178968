#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// Opens the season pass from the menu. Shows the progress, and whether a reward can be claimed.
class BattlePassButton : public Component {
 public:
  Ref<SceneObject> normalDisplay, claimRewardDisplay, collectMaxDisplay, seasonOverDisplay;  // one of these is shown
  Ref<Image> progressBar;
  Ref<Text> progressText, resetText;
  Ref<Button> battlePassButton;
  Ref<SceneObject> collectParticle, collectBankParticle;  // templates of effects that fly into the button

  void UpdateButtonDisplay();
  void UpdateResetTimer();
  void OnBattlePassBtnClick();

  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(BattlePassButton, Component, normalDisplay, claimRewardDisplay, collectMaxDisplay, seasonOverDisplay,
          progressBar, progressText, resetText, battlePassButton, collectParticle, collectBankParticle,
          OnBattlePassBtnClick)

 private:
  void ShowNewHearts(bool rewardClaimable);
  float sinceSeasonCheck = 0;  // seconds
};
