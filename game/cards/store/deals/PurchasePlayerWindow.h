#pragma once
#include "engine/interface/Text.h"
#include "game/cards/windows/QvWindow.h"

struct PlayerInfoStatic;

// Asks whether the player wants to buy copies of a card. If it is sold for coins or gems, it must still be one of the
// daily deals when they agree.
class PurchasePlayerWindow : public QvWindow {
 public:
  Ref<SceneObject> playerCardParent;
  Ref<Text> nameText, priceText, cardDescriptionText;
  std::string productId;  // if empty, the card is sold for coins or gems

  void Initialize(const PlayerInfoStatic* card, int payout, int price, bool isGems);
  void Purchase();
  MEMBERS(PurchasePlayerWindow, QvWindow, playerCardParent, nameText, priceText, cardDescriptionText, Purchase)

 private:
  void BuyCard();

  const PlayerInfoStatic* playerInfoStatic = nullptr;
  int payout = 0, price = 0;
  int64_t row = 0;  // DailyDeals::Row() when the window was opened
  bool isGems = false, pressed = false;
};

// Shows the menu's tile of a card, for display only. With `showMaxLevel`, a card at its maximum level says so below its
// name.
void ShowCardTile(const PlayerInfoStatic* card, const Ref<SceneObject>& parent, bool showMaxLevel = true);
