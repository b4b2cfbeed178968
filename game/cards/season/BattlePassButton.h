#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// The menu's button to the season's pass: how full the next tier is, and whether a reward waits.
class BattlePassButton : public Component {
 public:
  Ref<SceneObject> normalDisplay, claimRewardDisplay, collectMaxDisplay, seasonOverDisplay;  // one of them shows
  Ref<Image> progressBar;
  Ref<Text> progressText, resetText;
  Ref<Button> battlePassButton;
  Ref<SceneObject> collectParticle, collectBankParticle;  // templates of what flies into it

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
  void FlyIn(bool somethingWaits);
  float sinceSeasonCheck = 0;  // seconds
};
