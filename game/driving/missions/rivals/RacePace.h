#pragma once
#include "game/driving/missions/rivals/CoursePlan.h"

// The race that a rival means to drive: his own, by the strength that the mission gives him and by his form on the day.
// Most keep to it whoever else is in the race. Who is next to the player races with him, door to door: they pass each
// other again and again, and by their own paces it is decided who of them is ahead at the goal. A boss always does, and
// the others of his race stay behind the two.
//
// Nobody waits where the player can see it. There a rival has only his bends to lose time in, and while he is pressed
// by somebody faster he makes mistakes in them.
class RacePace {
 public:
  struct Player {
    vec3 place;
    float speed;  // m/s
    bool next;    // nobody drives between the two
  };
  struct Entry {
    float metres;    // of the whole race
    float strength;  // 1: as strong as a good player
    bool drag;
    bool boss;      // never far from the player
    bool withBoss;  // never between the two
  };

  // Before each race: its rivals have a good day or a usual one. Good days come at regular intervals and not by chance,
  // so a player who drives well does not meet several in a row.
  static void NewDay();
  void Begin(CoursePlan course, const Entry& entry);
  // How fast he drives now, in m/s, `seconds` after the start. Without a course he drives as fast as he can, without a
  // player he races for himself alone.
  float Speed(float seconds, vec3 here, const Player* player);
  float SecondsTo(float metres) const;  // that he means to need
  bool Pressed() const { return pressed; }
  bool Pulled() const { return pulled; }  // by more than his engine, to keep his pace on open road

 private:
  float Gap(float lead, bool next);    // the player's lead by their own paces, in seconds; returns what it shall be
  float Slowest(bool openRoad) const;  // times his own speed
  void CountCrash(float speed, bool next, float passed);  // of the player, in m/s
  float Reached() const;                                  // m/s, by the plan
  float BesidePlayer(const Player& player, float passed);

  CoursePlan plan;
  bool dragRace = false, boss = false, withBoss = false;
  float length = 0, whole = 0;              // metres and seconds of the race
  float slowness = 1;                       // times the seconds that the plan needs
  float formAtFirst = 0, formInTheEnd = 0;  // seconds later than that: half-way, and at the goal
  float stretches = 0;                      // seconds, a strong and a weak one together
  float grid = 0;                           // metres, where he stood at the start
  float now = 0;                            // seconds after the start
  float ownPlace = 0, playersPlace = 0;     // metres
  float effort = 1;                         // times his own speed that he drives
  float lost = 0, owed = 0;                 // seconds by crashes of the player: all, and those not given back yet
  bool onGrid = true;                       // the player, who has not set off yet
  float slept = 0;                          // seconds, after a late start
  float playersCar = 1;                     // times the plan's speed that it drives on a drag strip
  bool behindPlayer = true;                 // as he expects to be in the end
  bool pressed = false, pulled = false;
};
