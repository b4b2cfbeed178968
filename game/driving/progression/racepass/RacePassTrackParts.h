#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// The player's level and his way to the next one, as screens show them. Points go on beyond the track's last level, but
// that is where both end.
struct PassProgress {
  int level;
  float share;         // of the way
  std::string points;  // "12/25"

  static PassProgress Now();
};

// The number of a level on the track.
class RacePassLevelProgressDot : public Component {
 public:
  Ref<SceneObject> levelObtainedDot;
  Ref<Text> levelNumberText;
  void Populate(bool levelReached, int levelNumber);
  MEMBERS(RacePassLevelProgressDot, Component, levelObtainedDot, levelNumberText)
};

// A line between levels, with its number.
class RacePassSeparator : public Component {
 public:
  Ref<Text> starLevelText;
  void SetStarLevel(int starLevel);
  MEMBERS(RacePassSeparator, Component, starLevelText)
};

// An icon on its way to where it is counted: it is gone once it has landed.
class PassingIcon : public Component {
 public:
  float seconds = 1;
  void OnStart() override { Destroy(object, seconds); }
  MEMBERS(PassingIcon, Component, seconds)
};

// What the quests screen tells of the season: the level and how near the next one is. New points are added when their
// icon has landed here.
class SeasonCard : public Component {
 public:
  Ref<Text> season, timer, level, points;
  Ref<Transform> bar;      // its right anchor follows the points
  Ref<Transform> landing;  // jumps when points come in
  float flight = 0.8f;     // seconds that they are on their way
  void OnEnable() override;
  MEMBERS(SeasonCard, Component, season, timer, level, points, bar, landing, flight)

 private:
  void OnPoints();
  void PointsLand();
  void Show();
};
