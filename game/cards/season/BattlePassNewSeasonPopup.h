#pragma once
#include "game/cards/windows/QvWindow.h"

// Announces a new season, with its name, its banner and its rewards.
class BattlePassNewSeasonPopup : public Component {
 public:
  Ref<Text> seasonText, nameText, rewardsText, seasonEndText;
  Ref<Image> battlePassBanner;
  Ref<QvWindow> pcWindow;  // closed when the player goes on to the season pass

  void SetupBanner();
  void OpenBattlePass();
  void OnStart() override;
  MEMBERS(BattlePassNewSeasonPopup, Component, seasonText, nameText, rewardsText, seasonEndText, battlePassBanner,
          pcWindow, OpenBattlePass)
};
