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
  Ref<SceneObject> pausePopup, result;
  Ref<Text> resultPlace, resultTime;

  void Say(const std::string& words, const char* sound);
  void Pause();
  void Resume();
  void Leave();  // for the garage
  void Next();
  void ChangeCamera();
  void OpenSettings() { SettingsMenu::Open(); }

  void OnUpdate() override;
  MEMBERS(DriveDisplay, Component, speed, unit, position, ending, laps, checkpoints, clock, message, revs, nitro,
          pausePopup, result, resultPlace, resultTime, Pause, Resume, Leave, Next, ChangeCamera, OpenSettings)

 private:
  void ShowResult();
  int shownPlace = 0, shownReturns = 0;
  bool finished = false;
};
