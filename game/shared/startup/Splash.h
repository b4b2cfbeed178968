#pragma once
#include "game/Game.h"

// Loads the scene that starts the game. The first scene does nothing else.
class Splash : public Component {
 public:
  std::string nextSceneName = "_preload";
  void OnStart() override;
  MEMBERS(Splash, Component, nextSceneName)
};

// Runs the start-up first when developers open another scene directly.
class DevPreLoad : public Component {
 public:
  void OnCreate() override;
  MEMBERS(DevPreLoad, Component)
};
