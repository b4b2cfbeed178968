#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class MenuEmotePrefab;

// Sells the season pass. Closes when the season is about to end.
class BattlePassPurchasePopup : public Component {
 public:
  Ref<Text> seasonText, rewardsText, seasonEndText;
  Ref<MenuEmotePrefab> passEmote;
  Ref<SceneObject> comboPurchaseContainer;  // the larger offer, which includes some tiers
  Ref<Text> passPlusDescription;
  Ref<Text> legendaryCountText, gemCountText, coinCountText;

  void UnlockBattlePass();  // Nothing calls it: ShopListenerLocal unlocks the pass.

  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(BattlePassPurchasePopup, Component, seasonText, rewardsText, seasonEndText, passEmote, comboPurchaseContainer,
          passPlusDescription, legendaryCountText, gemCountText, coinCountText, UnlockBattlePass)

 private:
  void OnOwnershipChanged(bool owned);
};
