#pragma once
#include "game/Game.h"

// Hides a part of the home page until the player has played `matches` matches, unless it has something new or a guide
// points at it. Each part has its own number, so that they appear one by one.
class QuietForNewcomers : public Component {
 public:
  int matches = 0;
  Ref<SceneObject> alert;  // the part's badge, active if it has something new; optional
  void OnLateUpdate() override;
  MEMBERS(QuietForNewcomers, Component, matches, alert)

 private:
  bool hidden = false;
  bool hadAlert = false;  // there was something new; the part stays visible until the player leaves the menu
};
