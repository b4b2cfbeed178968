#pragma once
#include "game/Game.h"

// The buttons in the player's settings that replay the guided matches for free.
class TutorialReplay : public Component {
 public:
  void PlayTutorial();
  void PlayCoopTutorial();
  void OnStart() override;
  MEMBERS(TutorialReplay, Component, PlayTutorial, PlayCoopTutorial)

 private:
  void Play(bool coop);
};
