#pragma once
#include "game/driving/missions/MissionNavigate.h"

class Dropoff;
class Pickup;

// Errands against the clock: fetch somebody, and bring him where he wants to go.
namespace GameObjectives {

class PickupDropoff;

// What the player is asked to do, and what it pays.
class GameObjective {
 public:
  std::string desc;
  int bounty = 0, extra_bounty = 0;  // coins, which nobody pays so far

  int getBounty() const { return bounty; }
  std::string ToString() const;
};

// Counts the seconds of an errand by the real clock, from the moment it is made.
class TimeErrand {
 public:
  using TimingHandler = std::function<void(PickupDropoff* errand, float secondsLeft)>;

  TimeErrand(float timeLimit, TimingHandler timingHandler);  // seconds; 0 or less: without end
  ~TimeErrand() { stop(); }
  TimeErrand(const TimeErrand&) = delete;

  void setMission(PickupDropoff* errand) { mission = errand; }
  void start();  // from 0
  void stop() { ticking.Stop(); }
  float getTimeLimit() const { return timelimit; }
  bool timeOut() const { return timelimit > 0 && currentTime >= timelimit; }
  std::string ToString() const;

 private:
  float timelimit, currentTime = 0;
  TimingHandler timingHandler;
  PickupDropoff* mission = nullptr;
  RoutineHandle ticking;
};

// One errand, with the rings of both its ends.
class PickupDropoff {
 public:
  // The rings only note these numbers: a car is noticed by the trigger in passengers/pickup.json and dropoff.json.
  static constexpr float pickupRadius = 15, dropoffRadius = 20;  // metres
  static constexpr float pickSpeed = 5, dropSpeed = 5;           // km/h
  using CompleteHandler = std::function<void(PickupDropoff*)>;

  PickupDropoff(Pickup* client, Dropoff* dropOff, GameObjective objective, std::unique_ptr<TimeErrand> timer,
                CompleteHandler completeHandler);

  const CompleteHandler completeHandler;  // for the caller that notices that the errand is done
  void startTimer() { timer->start(); }
  void stopTimer() { timer->stop(); }
  void resetTimer() { timer->start(); }
  float getTimeLimit() const { return timer->getTimeLimit(); }
  const GameObjective& getGameObjective() const { return gameObjective; }
  vec3 getTargetPoint() const { return missionNavigate.getTargetPoint(); }
  bool getPickup() const { return isPickedUp; }
  void cleanup();

 private:
  Ref<Pickup> client;
  Ref<Dropoff> dropOff;
  MissionNavigate missionNavigate;
  GameObjective gameObjective;
  std::unique_ptr<TimeErrand> timer;
  bool isPickedUp = false;
};

}  // namespace GameObjectives
