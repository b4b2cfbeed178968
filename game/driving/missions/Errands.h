#pragma once
#include "game/driving/missions/MissionNavigate.h"

class Dropoff;
class Pickup;

// Timed errands: pick somebody up, and take them where they want to go.
namespace GameObjectives {

class PickupDropoff;

// What the player has to do, and how much it pays.
class GameObjective {
 public:
  std::string desc;
  int bounty = 0, extra_bounty = 0;  // coins; not paid out so far

  int getBounty() const { return bounty; }
  std::string ToString() const;
};

// The timer of an errand. Counts real seconds, starting when it is created.
class TimeErrand {
 public:
  using TimingHandler = std::function<void(PickupDropoff* errand, float secondsLeft)>;  // called every second

  TimeErrand(float timeLimit, TimingHandler timingHandler);  // in seconds; 0 or less: no limit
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

// One errand, with its pickup and drop-off rings.
class PickupDropoff {
 public:
  // The rings only store these values. Cars are detected by the triggers in passengers/pickup.json and dropoff.json.
  static constexpr float pickupRadius = 15, dropoffRadius = 20;  // metres
  static constexpr float pickSpeed = 5, dropSpeed = 5;           // km/h
  using CompleteHandler = std::function<void(PickupDropoff*)>;

  PickupDropoff(Pickup* client, Dropoff* dropOff, GameObjective objective, std::unique_ptr<TimeErrand> timer,
                CompleteHandler completeHandler);

  const CompleteHandler completeHandler;  // to be called when the errand is done; nothing does so far
  void startTimer() { timer->start(); }
  void stopTimer() { timer->stop(); }
  void resetTimer() { startTimer(); }  // a timer always starts from 0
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
  bool isPickedUp = false;  // never set so far
};

}  // namespace GameObjectives
