#pragma once
#include "game/driving/garage/scene/GarageCarViewState.h"

class CarInfoPanel;

// Lets the player browse the cars on display: other cars of the player, which stand in the garage's display slots.
class DisplayCarsControls : public StrictSingleton<DisplayCarsControls> {
 public:
  Ref<SceneObject> previousCarButton, nextCarButton;
  Ref<SceneObject> displayCarFTUE;  // a hint for this view; shown every time, not only to new players as its name says
  Ref<CarInfoPanel> carInfoPanel;

  void OnNextButtonClick() { StepBy(-1, "Next"); }  // −1 is intentional: the slots are browsed backwards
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
  void StepBy(int direction, const char* button);
  void OnViewChanged(GarageViewType oldType, GarageViewType newType, int slot);
  int _currentlySelectedDisplayCarIndex = 0;
};

// Reports to analytics how players use the cars on display, at most once per frame.
class GarageDisplayCarsTracking : public Component, public Tandrel::IEventNotifiable {
 public:
  void SendDisplayCarEvent(int displayCarIndex);  // −1 = the player only looked at them
  void OnEventHappend(Tandrel::EventType eventType) override;
  void OnStart() override;
  MEMBERS(GarageDisplayCarsTracking, Component)

 private:
  using GarageViewType = GarageCarViewState::GarageViewType;
  void OnViewChanged(GarageViewType oldType, GarageViewType newType, int slot);
  int64_t sentInFrame = -1;
};
