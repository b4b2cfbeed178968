#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class Fader;

// A loading screen that a guide keeps alive from the menu into the next scene, and that covers the one after it.
class TutorialDDOL : public Component {
 public:
  static inline bool DDOLFlagged = false;  // the next loading screen that sees this stays alive

  Ref<Fader> fader;
  Ref<Text> LoadingText;
  Ref<Rect> ProgressBarBackground, ProgressBarPercent;

  Routine LoadAScene(std::string sceneName);
  void OnUpdate() override;
  MEMBERS(TutorialDDOL, Component, fader, LoadingText, ProgressBarBackground, ProgressBarPercent)

 private:
  void OnSceneLoaded();
  std::shared_ptr<SceneLoad> async;
  bool waitsForScene = false;
};
