#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class Fader;

// A loading screen that a guide keeps across a scene change ("DDOL": don't destroy on load). In the next scene it hides
// the menu, and then covers the change to the scene after that.
class TutorialDDOL : public Component {
 public:
  static inline bool DDOLFlagged = false;  // set by a guide: the next loading screen that updates is kept across scenes

  Ref<Fader> fader;
  Ref<Text> LoadingText;
  Ref<Rect> ProgressBarBackground, ProgressBarPercent;

  Routine LoadAScene(std::string sceneName);
  void OnUpdate() override;
  MEMBERS(TutorialDDOL, Component, fader, LoadingText, ProgressBarBackground, ProgressBarPercent)

 private:
  void OnSceneLoaded();
  std::shared_ptr<SceneLoad> sceneLoad;
  bool waitingForScene = false;
};
