#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Text.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/deals/PurchasePlayerWindow.h"

class PlayerPrefab;

// A tile that sells copies of a card.
class PurchasePlayerButton : public Component {
 public:
  Ref<PlayerPrefab> card;
  Ref<SceneObject> commonContainer, rareContainer, epicContainer, legendaryContainer, checkMark, newContainer,
      payoutContainer;
  Ref<Text> priceText, playerNameText, payoutText, stockText;
  Ref<PurchasePlayerWindow> playerWindowPrefab;
  Ref<Button> button;  // if null, the Button of this object

  void Show(const DailyPlayerDynamic& deal, int copies);
  void OpenPurchasePlayerWindow();
  void OnEnable() override;
  MEMBERS(PurchasePlayerButton, Component, card, commonContainer, rareContainer, epicContainer, legendaryContainer,
          checkMark, newContainer, payoutContainer, priceText, playerNameText, payoutText, stockText,
          playerWindowPrefab, button, OpenPurchasePlayerWindow)

 private:
  static int DefaultPrice(const std::string& rarity, int copies);
  void CardChanged(const PlayerInfoStatic* changed);

  const PlayerInfoStatic* playerCard = nullptr;
  int payout = 0, price = 0;
  bool isGems = false;
};
