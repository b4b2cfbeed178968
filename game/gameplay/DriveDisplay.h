#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Slider.h"
#include "game/gameplay/FirstDrive.h"
#include "game/screens/SettingsMenu.h"

// What the driver reads while he drives: speed, place, laps and the clock.
class DriveDisplay : public Component {
 public:
  Ref<FirstDrive> drive;
  Ref<Text> speed, unit, position, ending, laps, checkpoints, clock, message;
  Ref<Slider> revs, nitro;
  Ref<SceneObject> pausePopup;

  void Say(const std::string& words, const char* sound);
  void Pause();
  void Resume();
  void Leave();  // for the garage
  void ChangeCamera();
  void OpenSettings() { SettingsMenu::Open(); }

  void OnUpdate() override;
  MEMBERS(DriveDisplay, Component, speed, unit, position, ending, laps, checkpoints, clock, message, revs, nitro,
          pausePopup, Pause, Resume, Leave, ChangeCamera, OpenSettings)

 private:
  int shownPlace = 0;
  bool finished = false;
};
