#pragma once
#include "game/Game.h"

// Not used so far.

class CarSelection;
class UpdateSelectedCar;

// Names what a scene shows while it waits for the cars that come after the guides.
class TutorialCompleteBundlePopupListener : public Component {
 public:
  Ref<SceneObject> loadingSpinner;
  Ref<CarSelection> carSelection;
  Ref<UpdateSelectedCar> updateSelectedCar;
  MEMBERS(TutorialCompleteBundlePopupListener, Component, loadingSpinner, carSelection, updateSelectedCar)
};
