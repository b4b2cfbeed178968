/*
 * Declares the control that steps through the cars on display; the button handlers and the view
 * state's change event both lead into its private methods.
 */
#pragma once
#include "game/garage/scene/GarageCarViewState.h"

// Steps from one car on display to the next.
class DisplayCarsControls : public StrictSingleton<DisplayCarsControls> {
 public:
  // Both are shown only while more than one slot holds a car.
  Ref<SceneObject> previousCarButton, nextCarButton;
  Ref<SceneObject> displayCarFTUE;  // a hint for the first time

  // Next goes down through the slots and Last goes up; both wrap round at the ends.
  void OnNextButtonClick() { StepBy(-1, "Next"); }
  void OnLastButtonClick() { StepBy(1, "Last"); }
  void OnBackButtonClick() { NotBuilt("CarInfoPanel::BackToGarage"); }
  int GetCurrentlySelectedDisplayCarIndex() const { return _currentlySelectedDisplayCarIndex; }

  DisplayCarsControls() { autoFlagDDOL = false; }
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(DisplayCarsControls, Component, previousCarButton, nextCarButton, displayCarFTUE, OnNextButtonClick,
          OnLastButtonClick, OnBackButtonClick)

 private:
  using GarageViewType = GarageCarViewState::GarageViewType;
  void StepBy(int way, const char* button);
  void OnViewChanged(GarageViewType oldType, GarageViewType newType, int slot);
  // Changed only by StepBy, so it keeps its value while the component is disabled.
  int _currentlySelectedDisplayCarIndex = 0;
};
