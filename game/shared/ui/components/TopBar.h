#pragma once
#include "game/Game.h"

// The parts of a bar with the player's level and trophies. Not used so far.
class TopBar : public Component {
 public:
  Ref<SceneObject> ExperienceLevel, TrophyLevel;
  MEMBERS(TopBar, Component, ExperienceLevel, TrophyLevel)
};
