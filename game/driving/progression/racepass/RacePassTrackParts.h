#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// The player's level in the season pass and the progress to the next one, as shown on screens. Both stop at the last
// level of the pass, even if the player has more points.
struct PassProgress {
  int level;
  float fraction;      // progress to the next level, 0 to 1
  std::string points;  // points since the last level, out of those needed for the next, such as "12/25"

  static PassProgress Now();
};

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

// An icon that flies to a counter. It is destroyed after `seconds`, which must be as long as its flight.
class PassingIcon : public Component {
 public:
  float seconds = 1;
  void OnStart() override { Destroy(object, seconds); }
  MEMBERS(PassingIcon, Component, seconds)
};

// Shows the season and the player's level on the quests screen. New points are only shown once their icon has arrived.
class SeasonCard : public Component {
 public:
  Ref<Text> season, timer, level, points;
  Ref<Transform> bar;      // its right anchor follows the points
  Ref<Transform> landing;  // pulses when points arrive
  float flight = 0.8f;     // seconds until an icon arrives
  void OnEnable() override;
  MEMBERS(SeasonCard, Component, season, timer, level, points, bar, landing, flight)

 private:
  void OnPointsEarned();
  void OnIconArrived();
  void Show();
};
