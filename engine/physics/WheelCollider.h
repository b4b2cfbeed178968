#pragma once
#include "engine/physics/RigidBody.h"

namespace engine {

// Tyre force as a function of slip: it rises to a peak, then falls to the lower force of a sliding tyre.
struct FrictionCurve {
  float extremumSlip = 0.2f, extremumValue = 1, asymptoteSlip = 0.5f, asymptoteValue = 0.75f, stiffness = 1;
  float At(float slip) const;  // before it is multiplied by `stiffness`
  bool operator==(const FrictionCurve&) const = default;
};
FIELDS(FrictionCurve, extremumSlip, extremumValue, asymptoteSlip, asymptoteValue, stiffness)

// The contact between a wheel and the ground.
struct WheelHit {
  vec3 point{0}, normal{0};  // the normal is zero in the air
  Ref<Collider> collider;
  float load = 0;          // newtons
  float forwardSlip = 0;   // above 0: the wheel turns faster than the car moves
  float sidewaysSlip = 0;  // above 0: it slides to its right
};

// A wheel with suspension, for the RigidBody on the same object or on a parent. The object is where the wheel's centre
// is when the spring is fully compressed; the wheel hangs up to `suspensionDistance` below. Torques and steering angle
// stay the same until they are set again. See WheelSolver.cpp.
class WheelCollider : public Component {
 public:
  float radius = 0.34f, suspensionDistance = 0.2f;  // metres
  float spring = 35000;                             // newtons per metre
  float damper = 4500;                              // newtons per m/s
  float mass = 75;                                  // kilograms
  float dampingRate = 0.25f;                        // newton metres per radian per second; slows the wheel's rotation
  float forceAppPointDistance = 0.35f;              // metres above the ground at which tyre forces act on the body
  FrictionCurve forward{0.2f, 2, 2, 2, 1.4f}, sideways{0.25f, 2, 2, 2, 1};
  float motorTorque = 0;  // newton metres
  float brakeTorque = 0;  // newton metres
  float steerAngle = 0;   // degrees
  float drag = 0;         // newton metres that slow the wheel in addition to the brake: engine braking
  float slidingGrip = 1;  // multiplies the grip in the rolling direction; below 1, the brake soon locks the wheel

  bool Grounded() const { return grounded; }
  const WheelHit& GroundHit() const { return hit; }
  float Rpm() const { return omega * 9.5493f; }  // revolutions per minute; the factor is 60 / 2π
  float CompressionFraction() const { return std::min(compression / suspensionDistance, 1.f); }

  void Roll(float speed) { omega = speed / radius; }  // rolls at this speed immediately, in m/s

  // Adds an anti-roll bar between two wheels. `strength` is in newtons at full travel of one spring.
  static void SetAntiRoll(WheelCollider& left, WheelCollider& right, float strength);

  void OnEnable() override;
  void OnDisable() override;

  MEMBERS(WheelCollider, Component, radius, suspensionDistance, spring, damper, mass, dampingRate,
          forceAppPointDistance, forward, sideways, motorTorque, brakeTorque, steerAngle, drag, slidingGrip)

 private:
  friend class WheelSolver;
  friend void StepWheels();
  Ref<RigidBody> body;
  WheelHit hit;
  bool grounded = false;
  float omega = 0;                     // radians per second; positive when rolling forwards
  float compression = 0;               // metres; from suspensionDistance on, the wheel is at its bump stop
  float lastBrake = 0, lastSteer = 0;  // of the last step: a change wakes the body
  Ref<WheelCollider> antiRollWheel;
  float antiRollStrength = 0;
};

}  // namespace engine
