#pragma once
#include "game/Game.h"

class CarSelection;
class UpdateSelectedCar;

// Refers to what a scene shows while it waits for the cars that are available after the tutorial. Not used so far.
class TutorialCompleteBundlePopupListener : public Component {
 public:
  Ref<SceneObject> loadingSpinner;
  Ref<CarSelection> carSelection;
  Ref<UpdateSelectedCar> updateSelectedCar;
  MEMBERS(TutorialCompleteBundlePopupListener, Component, loadingSpinner, carSelection, updateSelectedCar)
};
