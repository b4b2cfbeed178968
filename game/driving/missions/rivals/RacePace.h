#pragma once
#include "game/driving/missions/rivals/CoursePlan.h"

// Decides how fast a rival drives through a race. Each rival has a target time, which follows from the strength that
// the mission gives it and from its form on the day, and most rivals keep to that time whatever the others do. The
// rival next to the player duels with the player instead: the two overtake each other until their own paces decide who
// finishes ahead. A boss always duels, and the other rivals in its race stay behind both.
//
// A rival never visibly waits for the player. While it is in view it loses time only in bends, where it makes mistakes
// when somebody faster is close behind.
class RacePace {
 public:
  struct Player {
    vec3 place;
    float speed;    // m/s
    bool adjacent;  // no other car between this rival and the player
  };
  struct Entry {
    float metres;    // length of the race
    float strength;  // 1 = a good player
    bool drag;
    bool boss;      // duels with the player throughout
    bool withBoss;  // stays behind the boss and the player
  };

  // Call before each race: decides whether its rivals have a good day. Good days come at regular intervals instead of
  // at random, so that a player who drives well doesn't meet several in a row.
  static void NewDay();
  void Begin(CoursePlan course, const Entry& entry);
  // The speed to drive now, in m/s. Without a course the rival drives flat out; without a player it keeps to its own
  // target time.
  float Speed(float seconds, vec3 here, const Player* player);
  float SecondsTo(float metres) const;  // target time for that distance
  // Makes mistakes in bends.
  bool Pressed() const { return pressed; }
  bool Pulled() const { return pulled; }  // needs extra force to keep up on open road

 private:
  float TargetGap(float lead,
                  bool adjacent);  // seconds to the player; `lead`: the player's if both kept to their own paces
  float MinimumEffort(bool openRoad) const;                     // smallest allowed `effort`
  void TrackCrashes(float speed, bool adjacent, float passed);  // `speed` is the player's, in m/s
  float ReachableSpeed() const;                                 // speed the car can have reached here, in m/s
  float DragRaceSpeed(const Player& player, float passed);

  CoursePlan plan;
  bool dragRace = false, boss = false, withBoss = false;
  float length = 0;                           // metres
  float targetTime = 0;                       // seconds, by strength and form
  float slowness = 1;                         // target time divided by the plan's time
  float earlyForm = 0, finalForm = 0;         // time lost to form by half distance, and by the finish, in seconds
  float duelPeriod = 0;                       // seconds from one strong phase to the next
  float grid = 0;                             // position on the grid in metres; behind the start line it is negative
  float now = 0;                              // seconds since the start
  float ownDistance = 0, playerDistance = 0;  // metres along the course
  float effort = 1;                           // current speed as a multiple of the rival's own pace
  float crashLoss = 0, catchUpLeft = 0;       // seconds the player lost in crashes: in total, and not yet given back
  bool onGrid = true;                         // until the player moves off
  float startDelay = 0;                       // how late the player moved off, in seconds
  float playerCarPace = 1;                    // drag race: how fast the player's car is, compared with the plan
  bool behindPlayer = true;                   // expected to finish behind the player
  bool pressed = false, pulled = false;
};
