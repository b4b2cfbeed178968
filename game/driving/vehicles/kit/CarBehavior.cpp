#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

namespace {

// Limits for a value. If they contradict each other, `least` wins.
struct TuningLimits {
  float least = -INFINITY, most = INFINITY;
};
constexpr TuningLimits unchanged;
constexpr TuningLimits exactly(float value) { return {value, value}; }
constexpr TuningLimits atLeast(float value) { return {value, INFINITY}; }

// How a handling preset changes the tuning of a car's model. Custom, which content/vehicles/settings.json selects,
// isn't in the table: it changes nothing.
struct Tuning {
  BehaviorType behavior;
  bool helpersOn = true;    // switches the steering and traction helpers on
  bool assistsOff = false;  // switches ABS, TCS and ESP off
  // Strengths of the traction helper, and of both parts of the steering helper.
  TuningLimits traction = unchanged, travelFollowsNose = unchanged, noseFollowsWheels = unchanged;
  TuningLimits antiRoll = unchanged;       // newtons
  TuningLimits gearDelay = unchanged;      // seconds
  TuningLimits highSpeedLock = unchanged;  // degrees of full lock at high speed; "high" is then 100 km/h or more
  TuningLimits engineTorque = unchanged, angularDamping = unchanged;
};
constexpr Tuning tunings[] = {
    {.behavior = BehaviorType::Simulator, .helpersOn = false, .antiRoll = atLeast(1000)},
    {.behavior = BehaviorType::Racing,
     .traction = {0.25f, 1},
     .travelFollowsNose = {0.25f, 1},
     .noseFollowsWheels = {0.25f, 1},
     .antiRoll = atLeast(10000)},
    {.behavior = BehaviorType::SemiArcade,
     .assistsOff = true,
     .traction = {0.25f, 1},
     .travelFollowsNose = {0.5f, 1},
     .noseFollowsWheels = exactly(1),
     .antiRoll = atLeast(10000),
     .gearDelay = {0, 0.1f}},
    {.behavior = BehaviorType::Drift,
     .assistsOff = true,
     .traction = exactly(0.05f),
     .travelFollowsNose = exactly(0),
     .noseFollowsWheels = exactly(0.05f),
     .antiRoll = atLeast(1000),
     .gearDelay = {0, 0.15f},
     .highSpeedLock = {40, 50},
     .engineTorque = atLeast(2000),
     .angularDamping = {0.5f, 1}},
    {.behavior = BehaviorType::Fun,
     .assistsOff = true,
     .travelFollowsNose = {0.5f, 1},
     .noseFollowsWheels = exactly(1),
     .antiRoll = atLeast(20000),
     .gearDelay = {0, 0.1f},
     .highSpeedLock = {30, 50}},
};

void ApplyLimits(float& value, TuningLimits limits) { value = std::max(std::min(value, limits.most), limits.least); }

}  // namespace

void VKX_CarControllerV3::ApplyBehavior(BehaviorType behavior) {
  const Tuning* const found = std::ranges::find(tunings, behavior, &Tuning::behavior);
  if (found == std::end(tunings)) return;
  const Tuning& tuning = *found;
  if (tuning.helpersOn) steeringHelper = tractionHelper = true;
  if (tuning.assistsOff) ABS = TCS = ESP = false;
  ApplyLimits(tractionHelperStrength, tuning.traction);
  ApplyLimits(steerHelperLinearVelStrength, tuning.travelFollowsNose);
  ApplyLimits(steerHelperAngularVelStrength, tuning.noseFollowsWheels);
  ApplyLimits(antiRollFrontHorizontal, tuning.antiRoll);
  ApplyLimits(antiRollRearHorizontal, tuning.antiRoll);
  ApplyLimits(gearShiftingDelay, tuning.gearDelay);
  ApplyLimits(highspeedsteerAngle, tuning.highSpeedLock);
  if (tuning.highSpeedLock.least > 0) ApplyLimits(highspeedsteerAngleAtspeed, {100, maxspeed});
  ApplyLimits(engineTorque, tuning.engineTorque);
  // Only lasts until the next call of CarAirborne(), which sets the damping too.
  ApplyLimits(rigid->angularDamping, tuning.angularDamping);
}

void VKX_CarControllerV3::ResetVKXArcadeSettings(bool reset) {
  if (!reset) return ApplyBehavior(BehaviorType::SemiArcade);
  for (const auto& wheel : allWheelColliders)
    if (wheel) wheel->ResetFrictionCurves(true);
  gearShiftingDelay = originalGearShiftingDelay;
}
