#pragma once
#include "game/Game.h"

namespace UI {

// Lets the player pay two gas instead of watching the advertisement between two races.
class SkipAdWithGasPopup : public Component {
 public:
  Ref<SceneObject> gasPopup;  // for a player who has too little
  Event<SkipAdWithGasPopup*> OnPlayAdPressed;

  void ShowAd();
  void PayGas();

  void OnEnable() override;
  MEMBERS(SkipAdWithGasPopup, Component, gasPopup, ShowAd, PayGas)
};

}  // namespace UI
