#pragma once
#include "game/driving/garage/scene/GarageCarViewState.h"

class CarInfoPanel;

// Steps from one car on display to the next.
class DisplayCarsControls : public StrictSingleton<DisplayCarsControls> {
 public:
  Ref<SceneObject> previousCarButton, nextCarButton;
  Ref<SceneObject> displayCarFTUE;  // a hint for the first time
  Ref<CarInfoPanel> carInfoPanel;

  void OnNextButtonClick() { StepBy(-1, "Next"); }  // no slip: the stands are gone through backwards
  void OnLastButtonClick() { StepBy(1, "Last"); }
  void OnBackButtonClick();
  int GetCurrentlySelectedDisplayCarIndex() const { return _currentlySelectedDisplayCarIndex; }

  DisplayCarsControls() { autoFlagDDOL = false; }
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(DisplayCarsControls, Component, previousCarButton, nextCarButton, displayCarFTUE, carInfoPanel,
          OnNextButtonClick, OnLastButtonClick, OnBackButtonClick)

 private:
  using GarageViewType = GarageCarViewState::GarageViewType;
  void StepBy(int way, const char* button);
  void OnViewChanged(GarageViewType oldType, GarageViewType newType, int slot);
  int _currentlySelectedDisplayCarIndex = 0;
};

// Reports to analytics how the stands are used; once a frame at most.
class GarageDisplayCarsTracking : public Component, public Tandrel::IEventNotifiable {
 public:
  void SendDisplayCarEvent(int displayCarIndex);  // −1: only looked at
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(GarageDisplayCarsTracking, Component)

 private:
  using GarageViewType = GarageCarViewState::GarageViewType;
  void OnViewChanged(GarageViewType oldType, GarageViewType newType, int slot);
  int64_t sentInFrame = -1;
};
