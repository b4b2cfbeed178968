#pragma once
#include "engine/physics/RigidBody.h"

namespace engine {

// How tyre force grows with slip: to a peak, then down to what a sliding tyre keeps.
struct FrictionCurve {
  float extremumSlip = 0.2f, extremumValue = 1, asymptoteSlip = 0.5f, asymptoteValue = 0.75f, stiffness = 1;
  float At(float slip) const;  // without stiffness
  bool operator==(const FrictionCurve&) const = default;
};
FIELDS(FrictionCurve, extremumSlip, extremumValue, asymptoteSlip, asymptoteValue, stiffness)

// What a wheel stands on.
struct WheelHit {
  vec3 point{0}, normal{0};  // the normal is zero in the air
  Ref<Collider> collider;
  float load = 0;          // newtons
  float forwardSlip = 0;   // above 0: the wheel turns faster than the road
  float sidewaysSlip = 0;  // above 0: it slides to its right
};

// A sprung wheel of a RigidBody above it. The object stands at the wheel's centre with the spring fully pressed; the
// wheel hangs up to suspensionDistance below. What is set holds until it is set again. See WheelSolver.cpp.
class WheelCollider : public Component {
 public:
  float radius = 0.34f, suspensionDistance = 0.2f;  // metres
  float spring = 35000, damper = 4500;              // newtons for a metre, and for a metre a second
  float mass = 75;                                  // kilograms
  float dampingRate = 0.25f;                        // newton metres against each radian a second of its turning
  float forceAppPointDistance = 0.35f;              // metres above the ground, where the road's forces push the body
  FrictionCurve forward{0.2f, 2, 2, 2, 1.4f}, sideways{0.25f, 2, 2, 2, 1};
  float motorTorque = 0, brakeTorque = 0, steerAngle = 0;  // newton metres, degrees
  float drag = 0;         // newton metres against its turning, besides the brake: from an engine that gets no gas
  float slidingGrip = 1;  // share of its grip along the road; with less a brake soon locks it, and it slides

  bool Grounded() const { return grounded; }
  const WheelHit& GroundHit() const { return hit; }
  float Rpm() const { return omega * 9.5493f; }                                      // turns a minute: 60 / 2π
  float Pressed() const { return std::min(compression / suspensionDistance, 1.f); }  // share of the spring's way

  void Roll(float speed) { omega = speed / radius; }  // at once, as at so many metres a second

  // A bar that keeps two wheels level: newtons for the full travel of one spring.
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
  float omega = 0;        // radians a second; above 0 it rolls ahead
  float compression = 0;  // metres that the spring is pressed; from suspensionDistance on it is at its stop
  float lastBrake = 0, lastSteer = 0;  // of the last step: a change wakes the body
  Ref<WheelCollider> barWith;
  float barStrength = 0;
};

}  // namespace engine
