#pragma once
#include "game/driving/missions/rivals/CoursePlan.h"

// The race that a rival means to drive: his own, by the strength that the mission gives him and by his form on the day.
// He keeps to it whoever else is in the race, so the player wins by driving well and not by staying near. Only the gap
// between them is made clear where it is small, and drawn together where it is large: the driver who is ahead by his
// own pace wins, but the other stays in sight. A player who leads is attacked by some on the way.
class RacePace {
 public:
  // Before each race: its rivals have a good day or a usual one. Good days come at regular intervals and not by chance,
  // so a player who drives well does not meet several in a row.
  static void NewDay();
  void Begin(CoursePlan course, float metres, float strength);  // length of the race; 1 is as fast as a good player
  // How fast he drives now, in m/s, `seconds` after the start. Without a course he drives as fast as he can, without a
  // player he races for himself alone.
  float Speed(float seconds, vec3 here, const vec3* player);
  float SecondsTo(float metres) const;  // that he means to need

 private:
  float Settle(float gap);  // the player's lead by their own paces, in seconds; returns the lead that he shall have

  CoursePlan plan;
  float length = 0, whole = 0;              // metres and seconds of the race
  float slowness = 1;                       // times the seconds that the plan needs
  float formAtFirst = 0, formInTheEnd = 0;  // seconds later than that: half-way, and at the goal
  float attacksAt = 0;                      // share of the race at which he is ahead of a player who is faster
  float ownPlace = 0, playersPlace = 0;     // metres
  bool behindPlayer = true;                 // as he expects to be in the end
};
