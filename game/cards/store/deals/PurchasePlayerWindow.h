#pragma once
#include "engine/interface/Text.h"
#include "game/cards/windows/QvWindow.h"

struct PlayerInfoStatic;

// Asks whether the player wants to buy copies of a card. For coins or gems it sells only what the daily deals offer; of
// any other card it says that the offer is over.
class PurchasePlayerWindow : public QvWindow {
 public:
  Ref<SceneObject> playerCardParent;
  Ref<Text> nameText, priceText, cardDescriptionText;
  std::string productId;  // of the store; none: for coins or gems

  void Initialize(const PlayerInfoStatic* card, int payout, int price, bool isGems);
  void Purchase();
  MEMBERS(PurchasePlayerWindow, QvWindow, playerCardParent, nameText, priceText, cardDescriptionText, Purchase)

 private:
  void BuyCard();

  const PlayerInfoStatic* playerInfoStatic = nullptr;
  int payout = 0, price = 0;
  int64_t row = 0;  // of the deals that it belongs to
  bool isGems = false, pressed = false;
};

// Shows the menu's tile of a card, which can only be looked at. `saysMaxLevel`: below its name, if it has reached it.
void ShowCardTile(const PlayerInfoStatic* card, const Ref<SceneObject>& parent, bool saysMaxLevel = true);
