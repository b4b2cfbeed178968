#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

class LiveEventsScreen;
class PauseMenu;

// What the driver reads while he drives: speed, clock, place, laps, objective; and the controls to touch.
class DrivingHUD : public Component {
 public:
  Ref<SceneObject> objectivePanel;  // the first steps hide it, and point at the controls
  Ref<Image> gasImage, brakeImage;
  Ref<SceneObject> steeringLeft, steeringRight;
  Ref<PauseMenu> pauseMenu;
  Ref<LiveEventsScreen> liveEventsScreen;

  void OnMissionStart();
  void OnMissionEnd();
  void OnPassengerPickup();
  void OnPassengerDelivered();
  void OnObjectiveComplete(int objectiveId);
  void ShowGasBrakeControls(bool show);
  void ShowGasControls(bool show);
  void ShowBrakeControls(bool show);
  void ShowSteeringControls(bool show);
  void PressBrakeUIButton(bool active, float input);
  bool IsBrakeUIPress() const;
  float GetMobileGasInput() const;
  float GetMobileBrakeInput() const;
  void ShowRewindButton();
  void PauseGame();
  void ClickRewindButton();
  void ForceResetUserCars();
  void LiveEventsMenu();

  MEMBERS(DrivingHUD, Component, objectivePanel, gasImage, brakeImage, steeringLeft, steeringRight, pauseMenu,
          liveEventsScreen, PauseGame, ClickRewindButton, ForceResetUserCars, LiveEventsMenu)
};
