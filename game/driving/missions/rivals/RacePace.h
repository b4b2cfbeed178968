#pragma once
#include "game/driving/missions/rivals/CoursePlan.h"

// The race that a rival means to drive: his own, by the strength that the mission gives him and by his form on the day.
// Most keep to it whoever else is in the race, so a clean drive earns a gap. The two next to the player stay with him:
// the one behind hangs on his tail and tries to pass, the one ahead can be caught. At first each drives for the lead,
// and whoever is faster catches them one after the other.
//
// In a duel, with a boss or a single rival, the gap lives: it answers what the player does only after some seconds.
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
    float rank;      // how early a faster player catches him: 0 first of all, 1 last
    bool drag;
    bool boss;    // never far from the player
    bool single;  // alone with the player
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
  enum Does {
    DrivesAlone,  // somebody is between him and the player
    Leads,        // his turn to be caught has not come
    StaysAhead,   // of a slower player
    IsCaught,     // by a faster player, and then hangs on his tail
    Attacks       // a faster player
  };
  struct Manner;
  static const Manner manners[Attacks + 1];

  // The lead is the player's by their own paces, in seconds.
  Does Choose(float lead, bool next, float playersSpeed);
  float Gap(float lead) const;             // seconds that the lead shall be
  float Slowest(bool open) const;          // times his own speed
  float Notice(float lead, float passed);  // of the player, in seconds; returns what a single rival or boss goes by
  void CountCrash(float speed, bool next, float passed);  // of the player, in m/s
  float Reached() const;                                  // m/s, by the plan
  bool ComesUp(float speed) const;  // beside the player, at that speed in m/s, before the next bend
  float BesidePlayer(const Player& player, float passed);

  CoursePlan plan;
  bool dragRace = false, single = false, duel = false;
  float length = 0, whole = 0;              // metres and seconds of the race
  float slowness = 1;                       // times the seconds that the plan needs
  float formAtFirst = 0, formInTheEnd = 0;  // seconds later than that: half-way, and at the goal
  float leadsUntil = 0;                     // share of the race; then a faster player gets past
  float attacksAt = 0;                      // seconds after the start: first attack on a player who is faster
  float grid = 0;                           // metres, where he stood at the start
  float now = 0;                            // seconds after the start
  float ownPlace = 0, playersPlace = 0;     // metres
  float effort = 1;                         // times his own speed that he drives
  float lost = 0, owed = 0;                 // seconds by crashes of the player: all, and those not given back yet
  float noticed = 0, leadGrows = 0;         // of the player's lead: seconds, and how many more in a second
  float playersCar = 1;                     // times the plan's speed that it drives on a drag strip
  bool behindPlayer = true;                 // as he expects to be in the end
  bool pressed = false, pulled = false;
  Does does = DrivesAlone;
};
