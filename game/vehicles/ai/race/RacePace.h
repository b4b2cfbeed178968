#pragma once
#include "game/vehicles/ai/race/CoursePlan.h"

// The race that a rival means to drive: his own, by the strength that the mission gives him and by his form on the day.
// He keeps to it whoever else is in the race, so the player wins by driving well and not by staying near. Only the gap
// between them is made clear where it is small, and drawn together where it is large: who is ahead by his own pace
// stays ahead, but in sight.
class RacePace {
 public:
  // Before each race: its rivals have a good day or a usual one. Good days come in turn and not by lot, so nobody who
  // drives well meets one after the other.
  static void NewDay();
  void Begin(CoursePlan course, float metres, float strength);  // length of the race; 1 is as fast as a good player
  // How fast he drives now, in m/s, so many seconds after the start; without a course as fast as he can,
  // without a player he races for himself alone.
  float Speed(float seconds, vec3 here, const vec3* player);
  float SecondsTo(float metres) const;  // that he means to need

 private:
  float Settle(float gap);  // seconds that the player is ahead by everybody's own pace; returns what they shall be

  CoursePlan plan;
  float length = 0, whole = 0;              // metres and seconds of the race
  float slowness = 1;                       // times the seconds that the plan needs
  float formAtFirst = 0, formInTheEnd = 0;  // seconds later than that: half-way, and at the goal
  float ownPlace = 0, playersPlace = 0;     // metres
  bool behindPlayer = true;                 // as he expects to be in the end
};
