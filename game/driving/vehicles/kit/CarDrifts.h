#pragma once
#include "game/Game.h"

class VKX_CarControllerV3;

// Helps a driver round bends and out of them: more grip at full lock, drifts, and extra pushes. `speed` is in
// km/h, and all other speeds are in m/s. Times are in seconds.
class CarDrifts {
 public:
  explicit CarDrifts(VKX_CarControllerV3& car) : car(car) {}
  // The car calls these in each fixed step, in this order; the first one only if `steeringHelper` is on.
  void LimitTurnIn();
  void GripInBends();
  void PushForward();
  void Drift();

  // Extra acceleration off the line and out of bends, in m/s². `since`: seconds since the start or the bend.
  static constexpr float startPushDuration = 2;
  static float StartPush(float since);
  static float BendPush(float since, float speed);
  void BeginLaunch() { sinceStart = 0; }
  void CancelLaunch() { sinceStart = INFINITY; }
  bool IsLaunching() const { return sinceStart < startPushDuration; }

 private:
  float SlidingGrip() const;
  float CornerSpeed() const;
  float CorneringLoss(float pace) const;  // how much a car at full lock slows down, in m/s²
  enum class DriftCause { None, Handbrake, Throttle };
  DriftCause FindDriftCause() const;
  float DriftYawRate(DriftCause cause, float pace) const;
  bool BeginsDrift(DriftCause cause) const;
  void TurnInDrift(DriftCause cause, float tailOut);
  float NextDriftSpeed(DriftCause cause) const;
  void EndDrift();

  VKX_CarControllerV3& car;
  float lastYawRate = 0;                   // radians per second
  float fullLockTime = 0;                  // time at full lock
  float fullLock = 0;                      // 0 to 1: how far the help at full lock has built up
  float sinceStart = INFINITY;             // time on the throttle since the start
  float sinceBend = INFINITY;              // time since the last bend
  static constexpr float bendGrip = 1.3f;  // grip in a bend at full lock, relative to a handbrake drift
  bool isDriftAssisted = false;            // Drift() sets the car's motion
  float driftHeading = 0;                  // direction of travel, in radians
  float driftSpeed = 0;
  float driftTime = 0;      // time that this drift has lasted
  float handbrakeTime = 0;  // time of this drift with the handbrake on
  float kick = 0;           // extra acceleration out of the bend, earned by drifting; m/s²
};
