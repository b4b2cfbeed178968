#pragma once
#include "game/Game.h"

// The buttons of the player's settings that play the guided matches once more, free of charge.
class TutorialReplay : public Component {
 public:
  void PlayTutorial();
  void PlayCoopTutorial();
  void OnStart() override;
  MEMBERS(TutorialReplay, Component, PlayTutorial, PlayCoopTutorial)

 private:
  void Play(bool together);
};
