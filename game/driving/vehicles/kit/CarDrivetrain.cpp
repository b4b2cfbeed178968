#include "engine/base/Spline.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/driving/vehicles/sound/CarSounds.h"

namespace {

// How far a gear reaches above its nominal top speed, and the engine above `maxEngineRPM`. At the nominal top speed the
// engine is still about 9 % below `maxEngineRPM`, because `wheelRPMToSpeed` is too low by that much.
constexpr float reserve = 1.1f;
constexpr float limiterRelease = 0.95f;  // fraction of `maxEngineRPM` below which the limiter restores the throttle

// How fast engine speed and clutch approach their targets: times the difference, per second
constexpr float idleResponse = 5, highRevResponse = 50, clutchResponse = 5;

// The automatic gearbox
constexpr float upshiftAt = 0.9f, downshiftBelow = 0.7f;    // fractions of targetSpeedForGear
constexpr float minUpshiftSpeed = 5;                        // km/h
constexpr float engageReverse = 0.9f, leaveReverse = 0.1f;  // above and below this brake input
constexpr float nearlyStopped = 1;                          // m/s
constexpr int firstGear = 0, reverseGear = -1;              // for ChangeGear()
static_assert(downshiftBelow < upshiftAt, "it would change up and down all the time");

constexpr float coldest = 15, hottest = 120;  // degrees Celsius

bool ShouldUpshift(const VKX_CarControllerV3& car, float speed) {  // km/h
  return car.currentGear < car.totalGears - 1 && speed > minUpshiftSpeed &&
         speed >= upshiftAt * car.targetSpeedForGear[car.currentGear];
}

}  // namespace

// In reverse, an automatic gearbox swaps the pedals: the brake accelerates, and the throttle brakes.
float VKX_CarControllerV3::_gasInput() {
  if (_fuelInput() <= 0 || changingGear || cutGas) return 0;
  const bool pedalsSwapped = VKX_Settings::Instance().useAutomaticGear && !semiAutomaticGear && direction != 1;
  return Clamp01(pedalsSwapped ? brakeInput : gasInput);
}

float VKX_CarControllerV3::_brakeInput() const {
  if (!VKX_Settings::Instance().useAutomaticGear || semiAutomaticGear) return Clamp01(brakeInput);
  return cutGas ? 0 : Clamp01(direction != 1 ? gasInput : brakeInput);
}

float VKX_CarControllerV3::_fuelInput() {
  if (fuelTank > 0) return fuelInput;
  if (engineRunning) KillEngine();
  return 0;
}

float VKX_CarControllerV3::_boostInput() { return useNOS && NoS > emptyNoS && _gasInput() >= 0.5f ? boostInput : 1; }

// The speeds of the gears follow the top speed, which upgrades change. Code that makes a car faster for a while, in a
// slipstream or to catch up, switches both `autoGenerate…` flags off. Then the car still shifts at the same speeds, and
// only the last gear gets a new torque curve.
void VKX_CarControllerV3::SetTorqueCurves() {
  if (totalGears < 1) {
    LogError("You are trying to set your vehicle gear to 0 or below! Why you trying to do this???");
    totalGears = 1;
  }
  const size_t gears = size_t(totalGears);
  if (orgMaxSpeed == maxspeed && orgGearShiftingThreshold == gearShiftingThreshold && maxSpeedForGear.size() == gears)
    return;
  const float n = float(totalGears);
  maxSpeedForGear.resize(gears);
  targetSpeedForGear.resize(gears - 1);
  const bool rebuildAllGears = autoGenerateGearCurves || engineTorqueCurve.size() != gears;
  engineTorqueCurve.resize(gears);
  for (size_t i = 0; i < gears; ++i) {
    // Fractions of the top speed at which this gear ends, and the one below it.
    const float end = float(i + 1) / n, previousEnd = float(i) / n;
    maxSpeedForGear[i] = end * maxspeed * reserve;
    if (i + 1 < gears && autoGenerateTargetSpeedsForChangingGear)
      targetSpeedForGear[i] = end * maxspeed * Clamp01(gearShiftingThreshold);
    if (!rebuildAllGears && i + 1 < gears) continue;
    // Speeds in km/h, with their torque factors.
    if (i == 0)
      engineTorqueCurve[i] = {{0, 2}, {maxSpeedForGear[0] / 5, 2.5f}, {maxSpeedForGear[0], 0}};
    else
      engineTorqueCurve[i] = {{0, 1 - 0.95f * end},
                              {0.5f * maxspeed * previousEnd, 1 - 0.5f * previousEnd},
                              {maxspeed * end, 0.15f},
                              {2 * maxspeed * end, -3}};
  }
  currentGear = std::min(currentGear, totalGears - 1);  // a car at speed must not drop into first gear
  orgMaxSpeed = maxspeed;
  orgGearShiftingThreshold = gearShiftingThreshold;
}

// Cubic interpolation between the keys. The slope at a key is that of the line between its neighbours.
float VKX_CarControllerV3::TorqueFactor(float wheelSpeed) const {
  if (engineTorqueCurve.empty()) return 1;
  const std::vector<vec2>& keys = engineTorqueCurve[std::clamp(currentGear, 0, totalGears - 1)];
  if (wheelSpeed <= keys.front().x) return keys.front().y;
  if (wheelSpeed >= keys.back().x) return keys.back().y;
  size_t i = 0;
  while (wheelSpeed > keys[i + 1].x) ++i;
  const auto slope = [&](size_t k) {
    const vec2 a = keys[k ? k - 1 : 0], b = keys[std::min(k + 1, keys.size() - 1)];
    return (b.y - a.y) / std::max(b.x - a.x, 1e-4f);
  };
  const float length = keys[i + 1].x - keys[i].x;
  const HermiteWeights weights((wheelSpeed - keys[i].x) / length);
  return keys[i].y * weights.from + slope(i) * length * weights.leaving + keys[i + 1].y * weights.to +
         slope(i + 1) * length * weights.arriving;
}

void VKX_CarControllerV3::Engine() {
  const float dt = Time::delta;
  speed = glm::length(rigid->Velocity()) * 3.6f;
  steerAngle = Lerp(orgSteerAngle, highspeedsteerAngle, Clamp01(speed / highspeedsteerAngleAtspeed));
  const bool front = _wheelTypeChoise == WheelType::FWD;
  const auto& left = front ? FrontLeftWheelCollider : RearLeftWheelCollider;
  const auto& right = front ? FrontRightWheelCollider : RearRightWheelCollider;
  const float wheelSpeed =
      left && right ? (left->wheelRPMToSpeed + right->wheelRPMToSpeed) * float(direction) * 0.5f : 0;
  // A closed clutch ties the engine to the wheels. An open one lets the throttle rev it freely.
  const float coupling = Clamp01((1 - clutchInput) * wheelSpeed / std::max(maxSpeedForGear[currentGear], 1.f));
  idleInput = engineRunning ? 1 - Clamp01(engineRPM / minEngineRPM) : 0;
  const float target = maxEngineRPM * reserve * Clamp01(_gasInput() * clutchInput + idleInput + coupling);
  rawEngineRPM =
      glm::clamp(MoveTowards(rawEngineRPM, target, engineInertia * 100), 0.f, maxEngineRPM * reserve) * _fuelInput();
  engineRPM = Lerp(engineRPM, rawEngineRPM,
                   Clamp01(Lerp(idleResponse * dt, highRevResponse * dt, Clamp01(rawEngineRPM / maxEngineRPM))));

  // Without `autoReverse`, the driver has to release the brake once before it engages reverse.
  if (VKX_Settings::Instance().autoReverse || (_brakeInput() < 0.5f && speed < 5))
    canGoReverseNow = true;
  else if (_brakeInput() > 0 && LocalForwardVelocity() > 1)
    canGoReverseNow = false;
}

void VKX_CarControllerV3::Gearbox() {
  const bool automatic = VKX_Settings::Instance().useAutomaticGear;
  const float forwardSpeed = LocalForwardVelocity();
  if (!externalController && automatic && !semiAutomaticGear && !changingGear) {
    if (brakeInput > engageReverse && forwardSpeed < nearlyStopped && canGoReverseNow && direction != -1)
      Run(ChangeGear(reverseGear));
    else if (brakeInput < leaveReverse && forwardSpeed > -nearlyStopped && direction == -1)
      Run(ChangeGear(firstGear));
  }
  if (!automatic || changingGear || Time::fixedNow - lastGearChangeTime < double(GearChangeCooldown)) return;
  if (direction == -1) return;  // the next gear would drive forward again
  if (ShouldUpshift(*this, speed))
    Run(ChangeGear(currentGear + 1));
  else if (currentGear >= 1 && speed < downshiftBelow * targetSpeedForGear[currentGear - 1])
    Run(ChangeGear(currentGear - 1));
}

Routine VKX_CarControllerV3::ChangeGear(int gear) {
  changingGear = true;
  if (VKX_Settings::Instance().useTelemetry) Log("Shifted to: {}", gear);
  for (double end = Time::fixedNow + double(gearShiftingDelay); Time::fixedNow < end - 1e-6;) co_await FixedStep();
  currentGear = std::max(gear, firstGear);
  direction = gear == reverseGear ? -1 : 1;
  if (NGear) direction = 0;
  changingGear = false;
  lastGearChangeTime = Time::fixedNow;
}

// Sets the velocity, with the gear and wheel speed that match it, so that the car doesn't slow down at once.
void VKX_CarControllerV3::ResumeAt(vec3 velocity) {
  constexpr float standstill = 3;  // m/s
  const float forwardSpeed = glm::dot(velocity, transform->Forward());
  rigid->SetVelocity(velocity);
  if (forwardSpeed <= standstill) return;
  drifts.CancelLaunch();  // a car that is already moving isn't pushed off the line
  while (ShouldUpshift(*this, forwardSpeed * 3.6f)) ++currentGear;
  for (const auto& wheel : allWheelColliders)
    if (wheel) wheel->wheelCollider().Roll(forwardSpeed);
}

void VKX_CarControllerV3::Clutch() {
  float target = changingGear ? 1 : 0;
  if (currentGear == 0) {  // pulling away: the more throttle and the faster the wheels, the more it closes
    const float rearWheelSpeed =
        RearLeftWheelCollider && RearRightWheelCollider
            ? (RearLeftWheelCollider->wheelRPMToSpeed + RearRightWheelCollider->wheelRPMToSpeed) * 0.5f
            : speed;
    const float rollingFraction =
        Clamp01(rearWheelSpeed / std::max(targetSpeedForGear.empty() ? maxspeed : targetSpeedForGear[0], 1.f));
    target = Lerp(1.f, Lerp(clutchInertia, 0.f, rollingFraction), _gasInput());
    if (useClutchMarginAtFirstGear && launched < clutchOpenBelow) target = 1 / std::max(speed, 1e-3f);
  }
  clutchInput = Lerp(clutchInput, target, Clamp01(clutchResponse * Time::delta));
  if (cutGas || handbrakeInput >= 0.1f || NGear) clutchInput = 1;
  clutchInput = Clamp01(clutchInput);
}

// Closes the clutch at once after a drift. The engine has been revving freely, so its speed is limited.
void VKX_CarControllerV3::CloseClutch() {
  clutchInput = 0;
  cutGas = false;
  rawEngineRPM = engineRPM = std::min(engineRPM, 0.9f * maxEngineRPM);
}

// Updates the rev limiter, the turbo, the fuel tank and the engine's temperature.
void VKX_CarControllerV3::Consumption() {
  const float dt = Time::delta, load = engineRPM / 10000;  // 1 at 10,000 rpm
  if (useRevLimiter && engineRPM >= maxEngineRPM)
    cutGas = true;
  else if (engineRPM < limiterRelease * maxEngineRPM)
    cutGas = false;
  if (useTurbo) {  // only builds up near full throttle or near the highest revs
    const float gas = maxTurboBoost * std::pow(_gasInput(), 10.f);
    const float target = glm::clamp(gas + maxTurboBoost * std::pow(engineRPM / maxEngineRPM, 10.f), 0.f, maxTurboBoost);
    turboBoost = Lerp(turboBoost, target, Clamp01(10 * dt));
  }
  if (useFuelConsumption) fuelTank = glm::clamp(fuelTank - load * fuelConsumptionRate * dt, 0.f, fuelTankCapacity);
  if (useEngineHeat) {
    engineHeat += load * engineHeatRate * dt;
    if (engineHeat > engineCoolingWaterThreshold) engineHeat -= engineCoolRate * dt;
    engineHeat = glm::clamp(engineHeat - engineCoolRate / 10 * dt, coldest, hottest);
  }
}

void VKX_CarControllerV3::GearShiftUp() {
  if (currentGear < totalGears - 1 && !changingGear) Run(ChangeGear(direction != -1 ? currentGear + 1 : firstGear));
}

void VKX_CarControllerV3::GearShiftDown() {
  if (currentGear >= 0 && !changingGear) Run(ChangeGear(currentGear - 1));  // from first gear into reverse
}

void VKX_CarControllerV3::KillOrStartEngine() {
  if (engineRunning) return KillEngine();
  StartEngine();
}
void VKX_CarControllerV3::KillEngine() { SetEngine(false); }
void VKX_CarControllerV3::SetEngine(bool on) {
  engineRunning = on;
  fuelInput = on ? 1 : 0;
}
void VKX_CarControllerV3::StartEngine(bool atOnce) {
  if (atOnce) return SetEngine(true);
  if (CarSounds* sounds = Get<CarSounds>()) sounds->StartEngine();
  Run([this]() -> Routine {
    SetEngine(false);
    co_await Seconds(1);
    SetEngine(true);
  });
}
