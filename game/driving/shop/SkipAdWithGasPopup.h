#pragma once
#include "game/Game.h"

namespace UI {

// Lets the player pay 2 gas to skip the ad between two races. Not used so far: no content has this popup, so
// AdsBetweenRaces.cpp doesn't find it, and the ad is shown.
class SkipAdWithGasPopup : public Component {
 public:
  Ref<SceneObject> gasPopup;  // opens if the player has too little
  Event<SkipAdWithGasPopup*> OnPlayAdPressed;

  void ShowAd();
  void PayGas();

  void OnEnable() override;
  MEMBERS(SkipAdWithGasPopup, Component, gasPopup, ShowAd, PayGas)
};

}  // namespace UI
