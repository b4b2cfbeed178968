#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

namespace UI {

// Asks how the player wants to roam the city: with others, or in a match of his own.
class FreeRoamPopup : public Component {
 public:
  Ref<Text> playButtonText, playersOnline;
  Ref<SceneObject> vipButton, infoBubble;
  Action<> startFreeRoamAction, customMatchAction;

  MEMBERS(FreeRoamPopup, Component, playButtonText, playersOnline, vipButton, infoBubble)
};

}  // namespace UI
