#pragma once
#include "engine/base/Spline.h"
#include "game/gameplay/Laps.h"
#include "game/vehicles/CarManager.h"

class RacingTrack;
class VKX_AICarController;

// Opens the city for a first drive: the player's car on the grid of a course, and rivals beside it. The mission flow
// takes its place.
class FirstDrive : public Component {
 public:
  int carId = -1;  // −1: the one chosen in the garage
  std::vector<int> rivals{110, 112, 111, 120};
  int track = 0, laps = 0;  // 0: the courses take turns; as many as the course asks
  float topSpeed = 115;     // of the fastest rival, km/h
  std::string environment;  // empty: that of the course

  struct Racer {
    Ref<VKX_CarControllerV3> car;
    Ref<VKX_AICarController> driver;  // none: the player
    Laps laps;
    double finished = 0;  // when
    float astray = 0;     // for how many seconds
    int returns = 0;      // put back onto the course, how often
  };
  std::vector<Racer> racers;  // the player is the last one
  const TrackData* course = nullptr;
  Spline way;          // along the course
  double started = 0;  // game time; 0: not yet

  int Position(const Racer& racer) const;  // 1 is first

  void OnStart() override;
  void OnDestroy() override;
  void OnFixedUpdate() override;
  MEMBERS(FirstDrive, Component, carId, rivals, track, laps, topSpeed, environment)

 private:
  Routine Begin();
  void LayCourse();
  void DrawWay();
  void SwitchLamps(bool red, bool amber, bool green);
  void PlaceCars();
  void Go();
  void PutBack(Racer& racer) const;
  void DriveOn(VKX_CarControllerV3& car) const;
  double Progress(const Racer& racer) const;
  Ref<RacingTrack> laid;  // the course in the city
};
