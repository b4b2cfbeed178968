#pragma once
#include "game/Game.h"

// The first scene only leads on to the one that starts the game.
class Splash : public Component {
 public:
  std::string nextSceneName = "_preload";
  void OnStart() override;
  MEMBERS(Splash, Component, nextSceneName)
};

// In scenes that are opened on their own: goes through the start-up first.
class DevPreLoad : public Component {
 public:
  void OnCreate() override;
  MEMBERS(DevPreLoad, Component)
};
