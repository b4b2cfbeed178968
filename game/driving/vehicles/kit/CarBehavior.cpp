#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

namespace {

// A value is capped first, then raised, so that `least` wins where the two cross.
struct Between {
  float least = -INFINITY, most = INFINITY;
};
constexpr Between asItIs;
constexpr Between exactly(float value) { return {value, value}; }
constexpr Between atLeast(float value) { return {value, INFINITY}; }

// What a way to drive changes in the tuning of a car's model. Custom, which the game has chosen in
// content/vehicles/settings.json, is not in the table: it changes nothing.
struct Tuning {
  BehaviorType behavior;
  bool helps = true;                                             // steering and traction helper are on
  bool plain = false;                                            // ABS, TCS and ESP are off
  Between traction = asItIs, linear = asItIs, angular = asItIs;  // strengths of the helpers
  Between antiRoll = asItIs;                                     // newtons
  Between gearDelay = asItIs;                                    // seconds
  Between fastLock = asItIs;  // degrees of steering at high speed, from 100 km/h on or later
  Between engineTorque = asItIs, angularDamping = asItIs;
};
constexpr Tuning tunings[] = {
    {.behavior = BehaviorType::Simulator, .helps = false, .antiRoll = atLeast(1000)},
    {.behavior = BehaviorType::Racing,
     .traction = {0.25f, 1},
     .linear = {0.25f, 1},
     .angular = {0.25f, 1},
     .antiRoll = atLeast(10000)},
    {.behavior = BehaviorType::SemiArcade,
     .plain = true,
     .traction = {0.25f, 1},
     .linear = {0.5f, 1},
     .angular = exactly(1),
     .antiRoll = atLeast(10000),
     .gearDelay = {0, 0.1f}},
    {.behavior = BehaviorType::Drift,
     .plain = true,
     .traction = exactly(0.05f),
     .linear = exactly(0),
     .angular = exactly(0.05f),
     .antiRoll = atLeast(1000),
     .gearDelay = {0, 0.15f},
     .fastLock = {40, 50},
     .engineTorque = atLeast(2000),
     .angularDamping = {0.5f, 1}},
    {.behavior = BehaviorType::Fun,
     .plain = true,
     .linear = {0.5f, 1},
     .angular = exactly(1),
     .antiRoll = atLeast(20000),
     .gearDelay = {0, 0.1f},
     .fastLock = {30, 50}},
};

void Keep(float& value, Between limits) { value = std::max(std::min(value, limits.most), limits.least); }

}  // namespace

void VKX_CarControllerV3::ApplyBehavior(BehaviorType behavior) {
  const Tuning* const found = std::ranges::find(tunings, behavior, &Tuning::behavior);
  if (found == std::end(tunings)) return;
  const Tuning& tuning = *found;
  if (tuning.helps) steeringHelper = tractionHelper = true;
  if (tuning.plain) ABS = TCS = ESP = false;
  Keep(tractionHelperStrength, tuning.traction);
  Keep(steerHelperLinearVelStrength, tuning.linear);
  Keep(steerHelperAngularVelStrength, tuning.angular);
  Keep(antiRollFrontHorizontal, tuning.antiRoll);
  Keep(antiRollRearHorizontal, tuning.antiRoll);
  Keep(gearShiftingDelay, tuning.gearDelay);
  Keep(highspeedsteerAngle, tuning.fastLock);
  if (tuning.fastLock.least > 0) Keep(highspeedsteerAngleAtspeed, {100, maxspeed});
  Keep(engineTorque, tuning.engineTorque);
  // It lasts only until the first fixed step, since CarAirborne writes the damping in each.
  Keep(rigid->angularDamping, tuning.angularDamping);
}

void VKX_CarControllerV3::ResetVKXArcadeSettings(bool reset) {
  if (!reset) return ApplyBehavior(BehaviorType::SemiArcade);
  for (const auto& wheel : allWheelColliders)
    if (wheel) wheel->ResetFrictionCurves(true);
  gearShiftingDelay = originalGearShiftingDelay;
}
