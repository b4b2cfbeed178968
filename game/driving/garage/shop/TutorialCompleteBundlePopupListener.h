#pragma once
#include "game/Game.h"

// Not used so far.

class CarSelection;
class UpdateSelectedCar;

// Refers to the objects that a scene shows while it waits for the cars that are available after the tutorial.
class TutorialCompleteBundlePopupListener : public Component {
 public:
  Ref<SceneObject> loadingSpinner;
  Ref<CarSelection> carSelection;
  Ref<UpdateSelectedCar> updateSelectedCar;
  MEMBERS(TutorialCompleteBundlePopupListener, Component, loadingSpinner, carSelection, updateSelectedCar)
};
