#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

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
