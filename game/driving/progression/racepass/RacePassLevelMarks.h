#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Marks a level on the season pass track: shows its number, and a dot once the player has reached it.
class RacePassLevelProgressDot : public Component {
 public:
  Ref<SceneObject> levelObtainedDot;
  Ref<Text> levelNumberText;
  void Populate(bool levelReached, int levelNumber);
  MEMBERS(RacePassLevelProgressDot, Component, levelObtainedDot, levelNumberText)
};

// A line between levels, labelled with the number of a level. Not used so far.
class RacePassSeparator : public Component {
 public:
  Ref<Text> starLevelText;
  void SetStarLevel(int starLevel);
  MEMBERS(RacePassSeparator, Component, starLevelText)
};
