#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class TooltipButton;

// The shop's entry to the card exchange, with the time until it opens or closes.
class ShopCardExchange : public Component {
 public:
  Ref<Text> timerText, openCloseText, exchangesLeftText;
  Ref<SceneObject> activeContainer, inactiveContainer;  // shown while it is open, and while it is closed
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
