#pragma once
#include "engine/interface/Text.h"
#include "game/cards/menus/MenuEmotePrefab.h"
#include "game/cards/windows/QvWindow.h"

// Asks the player to confirm the purchase of an emote for gems.
class PurchaseEmoteWindow : public QvWindow {
 public:
  Ref<MenuEmotePrefab> emotePrefab;
  Ref<Text> priceText, descriptionText;

  void Initialize(const EmoteCosmetic* emote, int price);
  void Purchase();
  MEMBERS(PurchaseEmoteWindow, QvWindow, emotePrefab, priceText, descriptionText, Purchase)

 private:
  void BuyEmote();
  const EmoteCosmetic* emote = nullptr;
  int price = 0;
  bool pressed = false;
};

// The shop tile of an emote.
class PurchaseEmoteButton : public Component {
 public:
  Ref<MenuEmotePrefab> emotePrefab;
  Ref<Text> descriptionText, priceText;
  Ref<PurchaseEmoteWindow> purchaseEmoteWindow;
  Ref<Button> button;  // if null, the one on the same object
  Ref<SceneObject> checkMark;

  void SetEmote(const EmoteCosmetic* emote, int price);
  void PurchaseEmote();
  void OnEnable() override;
  MEMBERS(PurchaseEmoteButton, Component, emotePrefab, descriptionText, priceText, purchaseEmoteWindow, button,
          checkMark, PurchaseEmote)

 private:
  void UpdateDisplay();
  const EmoteCosmetic* emote = nullptr;
  int price = 0;
};
