#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class TooltipButton;

// The way to the card exchange in the shop, with the time until it opens or closes.
class ShopCardExchange : public Component {
 public:
  Ref<Text> timerText, openCloseText, exchangesLeftText;
  Ref<SceneObject> activeContainer, inactiveContainer;  // while it is open, while it is closed
  Ref<TooltipButton> tooltip;

  void OpenExchangePopup();
  void OnEnable() override;
  MEMBERS(ShopCardExchange, Component, timerText, openCloseText, exchangesLeftText, activeContainer, inactiveContainer,
          tooltip, OpenExchangePopup)

 private:
  void DisableExchange();
  void SetExchangeCountText();
  Routine CheckExchangeState();
  void UpdateDisplay();
};
