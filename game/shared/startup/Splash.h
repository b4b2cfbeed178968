#pragma once
#include "game/Game.h"

// Loads the scene that starts the game. The first scene does nothing else.
class Splash : public Component {
 public:
  std::string nextSceneName = "_preload";
  void OnStart() override;
  MEMBERS(Splash, Component, nextSceneName)
};

// For scenes that are opened directly: runs the start-up first.
class DevPreLoad : public Component {
 public:
  void OnCreate() override;
  MEMBERS(DevPreLoad, Component)
};
