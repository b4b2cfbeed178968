#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Text.h"
#include "game/cardgame/store/deals/DailyDeals.h"
#include "game/cardgame/store/deals/PurchasePlayerWindow.h"

// A tile that sells copies of a card.
class PurchasePlayerButton : public Component {
 public:
  Ref<SceneObject> playerPrefabContainer, commonContainer, rareContainer, epicContainer, legendaryContainer, checkMark;
  Ref<Text> priceText, playerNameText, payoutText;
  Ref<PurchasePlayerWindow> playerWindowPrefab;
  Ref<Button> button;  // none: the one beside it

  void Show(const DailyPlayerDynamic& deal, int copies);
  void OpenPurchasePlayerWindow();
  MEMBERS(PurchasePlayerButton, Component, playerPrefabContainer, commonContainer, rareContainer, epicContainer,
          legendaryContainer, checkMark, priceText, playerNameText, payoutText, playerWindowPrefab, button,
          OpenPurchasePlayerWindow)

 private:
  static int UsualPrice(const std::string& rarity, int copies);

  const PlayerInfoStatic* playerCard = nullptr;
  int payout = 0, price = 0;
  bool isGems = false;
};
