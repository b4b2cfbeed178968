#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Text.h"
#include "game/cards/windows/QvWindow.h"

class CoopModeButton;

// Sells more co-op matches to a player who has none left today.
class CoopPopup : public QvWindow {
 public:
  Ref<Button> spendGemButton, getVexelPassButton, watchAdButton;
  Ref<SceneObject> getVexelPassContainer;
  Ref<Text> countdownTime, gemCostText, gemGivesText;

  void Init(CoopModeButton* coopModeButton, int gemCost);
  void SpendGem();
  void AdReward();
  void GetVexelPass();
  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(CoopPopup, QvWindow, spendGemButton, getVexelPassButton, watchAdButton, getVexelPassContainer, countdownTime,
          gemCostText, gemGivesText, SpendGem, AdReward, GetVexelPass)

 private:
  Ref<CoopModeButton> coopButton;
  int gemCost = 0;
};
