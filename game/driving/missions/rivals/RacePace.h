#pragma once
#include "game/driving/missions/rivals/CoursePlan.h"

// Decides how fast a rival drives through a race. Each rival has a target time, which follows from the strength that
// the mission gives it and from its form on the day, and most rivals keep close to that time. A rival next to the
// player duels with the player instead: the two overtake each other until their own paces decide who finishes ahead. A
// boss always duels, and the other rivals in its race stay behind both.
//
// A rival never visibly waits for the player. Close ahead of the player it only loses time in bends, where it makes
// mistakes if the player should be in front.
class RacePace {
 public:
  struct Player {
    vec3 position;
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
  float Speed(float raceTime, vec3 here, const Player* player);
  float SecondsTo(float metres) const;  // target time for that distance
  // Under pressure: makes mistakes in bends.
  bool Pressed() const { return pressed; }
  bool Pulled() const { return pulled; }  // may need extra force to keep up

 private:
  // Seconds that the rival should be behind the player; negative values are ahead. `lead`: seconds by which the player
  // would be ahead if both kept to their own paces.
  float TargetGap(float lead, bool adjacent);
  float OwnSpeed(float late, float elapsed);                    // m/s; adapts `effort` to the seconds it is late
  float MinimumEffort(bool openRoad) const;                     // smallest allowed `effort`
  void TrackDelays(float speed, bool adjacent, float elapsed);  // `speed` is the player's, in m/s
  float ReachableSpeed() const;                                 // speed the car can have reached here, in m/s
  float DragRaceSpeed(const Player& player, float elapsed);

  CoursePlan plan;
  bool dragRace = false, boss = false, withBoss = false;
  float length = 0;                           // metres
  float targetTime = 0;                       // seconds, by strength alone; SecondsTo() adds the form
  float slowness = 1;                         // target time divided by the plan's time
  float earlyForm = 0, finalForm = 0;         // seconds lost to form: on the way, at most, and by the finish
  float duelPeriod = 0;                       // seconds from one strong phase to the next
  float grid = 0;                             // position on the grid in metres; behind the start line it is negative
  float now = 0;                              // seconds since the start
  float ownDistance = 0, playerDistance = 0;  // metres along the course
  float effort = 1;                           // current speed as a multiple of the rival's own pace
  float crashLoss = 0, catchUpLeft = 0;       // seconds the player lost in crashes: in total, and not yet given back
  bool onGrid = true;                         // until the player moves off
  float startDelay = 0;                       // seconds by which the player started later than tolerated
  float playerCarPace = 1;                    // drag race: how fast the player's car is, compared with the plan
  bool behindPlayer = true;                   // expected to finish behind the player
  bool pressed = false, pulled = false;
};
