#pragma once
#include "game/cards/windows/QvWindow.h"

// Opens a season: its name, its banner and what its pass holds.
class BattlePassNewSeasonPopup : public Component {
 public:
  Ref<Text> seasonText, nameText, rewardsText, seasonEndText;
  Ref<Image> battlePassBanner;
  Ref<QvWindow> pcWindow;

  void SetupBanner();
  void OpenBattlePass();
  void OnStart() override;
  MEMBERS(BattlePassNewSeasonPopup, Component, seasonText, nameText, rewardsText, seasonEndText, battlePassBanner,
          pcWindow, OpenBattlePass)
};
