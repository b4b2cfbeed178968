#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

#include "engine/draw/View.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

REGISTER(VKX_WheelCollider)

namespace {

// Tyre grip of each handling preset. Custom isn't in the table: it keeps the tyres of the car's template.
struct TyrePreset {
  BehaviorType behavior;
  FrictionCurve forward, sideways;  // slip and value at the peak, then those of a sliding tyre
  float minForceAppPointDistance;   // metres above the road
};
const TyrePreset tyrePresets[] = {
    {BehaviorType::Simulator, {0.2f, 1, 0.8f, 0.75f}, {0.25f, 1, 0.5f, 0.75f}, 0},
    {BehaviorType::Racing, {0.2f, 1, 0.8f, 0.75f}, {0.3f, 1, 0.25f, 0.75f}, 0.25f},
    {BehaviorType::SemiArcade, {0.2f, 2, 2, 2}, {0.25f, 2, 2, 2}, 0.35f},
    {BehaviorType::Drift, {0.3f, 1, 0.8f, 1}, {0.3f, 1, 0.5f, 1}, 0.1f},
    {BehaviorType::Fun, {0.2f, 2, 2, 2}, {0.25f, 2, 2, 2}, 0.35f},
};

// Positions of the handbrake, 0 to 1. It only acts on the rear wheels. From `overridesPedal` on, the brake pedal has no
// effect, and the front wheels keep the brake torque that the pedal last set.
constexpr float overridesPedal = 0.5f;
constexpr float locksFrom = 0.75f;  // the rear wheels lock from here on
constexpr float lockedGrip = 0.3f;  // fraction of its grip along the road that a locked wheel keeps: the car slides on
constexpr float lockedSideGrip = 0.75f;  // the same for its sideways grip: the tail comes round
constexpr float noABSAbove = 0.1f;       // ABS is off above this, because it would keep the wheels from locking

constexpr float rearBraking = 0.5f;     // relative to the front wheels
constexpr float tractionFrom = 100;     // rpm of the wheel from which traction control acts
constexpr float smokesFrom = 8;         // km/h
constexpr float engineBraking = 0.27f;  // fraction of the engine's torque, with the throttle closed

// The smoke colour in the light of the street: white by day, violet by night.
Colour LitSmoke(const Colour& smoke) {
  constexpr float sunFraction = 0.2f;  // fraction that shines through the smoke
  const Environment& here = View::environment;
  const vec3 light = (here.ambientUp + here.ambientSide) / 2.f + here.sunColour * sunFraction;
  const vec3 seen = ToneMapped(vec3(smoke.r, smoke.g, smoke.b) * light, here.exposure);
  return {seen.r, seen.g, seen.b, smoke.a};
}

}  // namespace

WheelCollider& VKX_WheelCollider::wheelCollider() const {
  if (!_wheelCollider) _wheelCollider = Get<WheelCollider>();
  return *_wheelCollider;
}

void VKX_WheelCollider::OnStart() {
  carController = object->GetInParents<VKX_CarControllerV3>();
  const auto& car = *carController;
  _isAICar = car.Get<VKX_AICarController>();
  isFront = car.FrontLeftWheelCollider == this || car.FrontRightWheelCollider == this;
  isLeft = car.FrontLeftWheelCollider == this || car.RearLeftWheelCollider == this;
  isOnExtraAxle = Contains(car.ExtraRearWheelsCollider, this);
  WheelCollider& wheel = wheelCollider();
  if (VKX_Settings::Instance().useFixedWheelColliders) wheel.mass = carController->rigid->mass / 20;
  originalForwardFrictionCurve = wheel.forward;
  originalSidewaysFrictionCurve = wheel.sideways;
  originalForceAppPointDistance = wheel.forceAppPointDistance;
  ResetFrictionCurves(false);
  if (!VKX_Settings::Instance().dontUseSkidmarks && !carController->isGarageCar) skidmarks = &VKX_Skidmarks::Instance();
  if (VKX_Settings::Instance().dontUseAnyParticleEffects) return;
  if (const SceneObject* puffs = Template::Load("vehicles/smoke"))
    smoke = CopyObject(puffs, object)->Get<ParticleSystem>();
}

void VKX_WheelCollider::ResetFrictionCurves(bool useOriginal) {
  WheelCollider& wheel = wheelCollider();
  useOriginalBehavior = useOriginal;
  if (useOriginal) {
    wheel.forward = originalForwardFrictionCurve;
    wheel.sideways = originalSidewaysFrictionCurve;
    wheel.forceAppPointDistance = originalForceAppPointDistance;
    return;
  }
  forwardFrictionCurve = wheel.forward;
  sidewaysFrictionCurve = wheel.sideways;
  const BehaviorType behavior = VKX_Settings::Instance().behaviorType;
  const auto preset = std::ranges::find(tyrePresets, behavior, &TyrePreset::behavior);
  if (preset != std::end(tyrePresets)) {
    forwardFrictionCurve = preset->forward;
    sidewaysFrictionCurve = preset->sideways;
    wheel.forceAppPointDistance = glm::clamp(wheel.forceAppPointDistance, preset->minForceAppPointDistance, 1.f);
  }
  if (const float grip = carController->grip; grip > 0)
    for (FrictionCurve* curve : {&forwardFrictionCurve, &sidewaysFrictionCurve}) {
      curve->asymptoteValue *= grip / curve->extremumValue;  // the curve keeps its shape
      curve->extremumValue = grip;
    }
  if (behavior == BehaviorType::Drift && carController->_wheelTypeChoise == WheelType::FWD) {
    LogWarning(
        "Current behavior mode is ''Drift'', but your vehicle named {} was FWD. You have to use RWD, AWD, or BIASED to "
        "rear wheels. "
        "Setting it to *RWD* now. ",
        carController->object->name);
    carController->_wheelTypeChoise = WheelType::RWD;
  }
  forwardFrictionCurve.stiffness = forwardStiffness;
  sidewaysFrictionCurve.stiffness = sidewaysStiffness;
  wheel.forward = forwardFrictionCurve;
  wheel.sideways = sidewaysFrictionCurve;
}

void VKX_WheelCollider::UpdateFrictionCurves(const FrictionCurve& forward, const FrictionCurve& sideways) {
  forwardFrictionCurve = forward;
  sidewaysFrictionCurve = sideways;
  forwardStiffness = forward.stiffness;
  sidewaysStiffness = sideways.stiffness;
  useOriginalBehavior = false;
  wheelCollider().forward = forward;
  wheelCollider().sideways = sideways;
  const auto line = [](const char* name, const FrictionCurve& c) {
    return fmt::format(
        "{} - Stiffness: {}, ExtremumSlip: {}, ExtremumValue: {}, AsymptoteSlip: {}, AsymptoteValue: {}\n", name,
        c.stiffness, c.extremumSlip, c.extremumValue, c.asymptoteSlip, c.asymptoteValue);
  };
  Log("Updated friction curves with full parameters:\n{}{}", line("Forward", forward), line("Sideways", sideways));
}

void VKX_WheelCollider::OnFixedUpdate() {
  if (!carController || !carController->Enabled() || !wheelCollider().Enabled()) return;
  if (carController->isSleeping) return StopSkidSound();  // a rewind may have halted the car in the middle of a slide
  VKX_CarControllerV3& car = *carController;
  ++_frameSkipCounter;
  // About 9 % less than km/h. It stays like this because clutch, engine speed and torque are tuned to it.
  wheelRPMToSpeed = wheelCollider().Rpm() * wheelCollider().radius / 2.9f * car.transform->Scale().y;
  const float fraction = DriveFraction();
  if (fraction > 0) ApplyMotorTorque(car.engineTorque * fraction);
  const bool coasting = car._gasInput() < 0.05f && !car.changingGear;
  wheelCollider().drag = coasting ? engineBraking * car.engineTorque * fraction * (1 - car.clutchInput) : 0;
  if (isFront) ApplySteering();
  Brakes();
  Frictions();
  Effects();
  // Each wheel in the air helps to level the car. The last wheel decides whether the car counts as airborne.
  car.CarAirborne(!wheelCollider().Grounded());
}

float VKX_WheelCollider::DriveFraction() const {
  const VKX_CarControllerV3& car = *carController;
  if (isOnExtraAxle && car.applyEngineTorqueToExtraRearWheelColliders) return 1;
  switch (car._wheelTypeChoise) {
    case WheelType::FWD:
      return isFront;
    case WheelType::RWD:
      return !isFront && !isOnExtraAxle;
    case WheelType::AWD:
      return 1;
    case WheelType::BIASED:
      if (isOnExtraAxle) return 0;
      return (isFront ? 100 - car.biasedWheelTorque : car.biasedWheelTorque) / 100;
  }
  return 0;
}

void VKX_WheelCollider::ApplyMotorTorque(float torque) {
  VKX_CarControllerV3& car = *carController;
  WheelCollider& wheel = wheelCollider();
  if (car.TCS) {
    const float slip = GroundHit().forwardSlip, change = slip * torque * car.TCSStrength;
    const bool turns = std::abs(wheel.Rpm()) >= tractionFrom;
    car.TCSAct = turns && slip > startSlipValue;
    if (car.TCSAct)
      torque -= glm::clamp(change, 0.f, car.engineTorque);
    else if (turns)  // also reduces the torque of a wheel that turns more slowly than the car moves
      torque += glm::clamp(change, -car.engineTorque, 0.f);
  }
  if (car.speed > car.maxspeed || !car.engineRunning) torque = 0;
  wheel.motorTorque = torque * (1 - car.clutchInput) * car._boostInput() * car._gasInput() *
                      car.TorqueFactor(wheelRPMToSpeed * float(car.direction)) * float(car.direction);
}

void VKX_WheelCollider::ApplySteering() {
  const float most = carController->steerAngle;
  wheelCollider().steerAngle = glm::clamp(most * carController->_steerInput(), -most, most);
}

void VKX_WheelCollider::ApplyBrakeTorque(float brake) {
  VKX_CarControllerV3& car = *carController;
  if (car.ABS && car.handbrakeInput <= noABSAbove) {
    // A brake torque of 1 Nm already counts as full braking.
    car.ABSAct = std::abs(GroundHit().forwardSlip) * Clamp01(brake) >= car.ABSThreshold;
    if (car.ABSAct) brake = 0;
  }
  wheelCollider().brakeTorque = brake;
}

void VKX_WheelCollider::Brakes() {
  VKX_CarControllerV3& car = *carController;
  wheelCollider().slidingGrip = !isFront && car.handbrakeInput > locksFrom ? lockedGrip : 1;
  if (car.handbrakeInput > overridesPedal) {
    if (!isFront) ApplyBrakeTorque(car.brakeTorque * car.handbrakeInput);
    return;
  }
  ApplyBrakeTorque(car.brakeTorque * Clamp01(car._brakeInput()) * (isFront ? 1 : rearBraking));
  if (!car.ESP || !(isFront ? car.underSteering : car.overSteering)) return;
  // Each axle brakes by the slip of the other axle. This replaces the brake torque of the pedal, even if it comes to 0.
  const float slip = isFront ? car.rearSlip : car.frontSlip;
  ApplyBrakeTorque(car.brakeTorque * car.ESPStrength * std::max(0.f, isLeft ? -slip : slip));
}

void VKX_WheelCollider::Frictions() {
  const WheelHit& hit = GroundHit();
  if (!surface || groundCollider != hit.collider) {
    groundCollider = hit.collider;
    surface = &VKX_GroundMaterials::Instance().Of(groundCollider ? groundCollider->material : std::string());
  }
  const GroundMaterialFrictions& ground = *surface;
  WheelCollider& wheel = wheelCollider();
  const float handbrakeGrip = !isFront && carController->handbrakeInput > locksFrom ? lockedSideGrip : 1;
  const float sideways =
      handbrakeGrip * ground.sidewaysStiffness * tractionHelpedSidewaysStiffness * carController->corneringGrip;
  wheel.forward = useOriginalBehavior ? originalForwardFrictionCurve : forwardFrictionCurve;
  wheel.sideways = useOriginalBehavior ? originalSidewaysFrictionCurve : sidewaysFrictionCurve;
  wheel.forward.stiffness *= ground.forwardStiffness;
  wheel.sideways.stiffness *= sideways;
  wheel.dampingRate = ground.damp;
  DetectSlide();
  if (smoke) UpdateSmoke();
}

void VKX_WheelCollider::DetectSlide() {
  constexpr float minAngle = 8;   // degrees between the car's nose and its direction of travel
  constexpr float minSpeed = 25;  // km/h
  constexpr float maxTime = 2;    // seconds
  VKX_CarControllerV3& car = *carController;
  if (isFront || !wheelCollider().Grounded()) {
    tailOut = 0;
    wheelspin = false;
    return;
  }
  const vec3 localVelocity = glm::inverse(car.transform->WorldRotation()) * car.rigid->Velocity();
  const bool slid = car.speed > minSpeed && localVelocity.z > 0 &&
                    std::abs(localVelocity.x) > std::tan(glm::radians(minAngle)) * localVelocity.z;
  tailOut = slid ? std::min(tailOut + Time::fixedStep, maxTime) : 0;
  wheelspin = car.canControl && car.IsLaunching() && car.direction == 1 && car.gasInput > 0.9f;
}

// The longer a slide lasts, the thicker the smoke. In the end sparks fly too.
void VKX_WheelCollider::UpdateSmoke() {
  constexpr float fullSmokeAfter = 1.2f, sparksAfter = 0.35f;  // seconds
  constexpr float wheelspinUntil = 75;                         // km/h
  constexpr float minRate = 45, maxRate = 130;                 // puffs per second
  constexpr float minSize = 0.95f, maxSize = 2.1f;             // metres
  const GroundMaterialFrictions& ground = *surface;
  const bool slips = totalSlip > ground.slip && carController->speed > smokesFrom;
  smoke->emitting = wheelCollider().Grounded() && (slips || tailOut > 0 || wheelspin);
  const float slideSmoke = tailOut > 0 ? 0.25f + tailOut / fullSmokeAfter : 0;
  const float wanted = Clamp01(wheelspin ? 0.7f - carController->speed / wheelspinUntil : slideSmoke);
  smokeDensity = MoveTowards(smokeDensity, wanted, (wanted > smokeDensity ? 4 : 1.5f) * Time::fixedStep);
  smoke->rate = Lerp(minRate, maxRate, smokeDensity);
  smoke->size.y = Lerp(minSize, maxSize, smokeDensity);
  smoke->colour = LitSmoke(ground.smoke);
  smoke->colour.a *= 1 + 0.8f * smokeDensity;
  smoke->endColour = smoke->colour.WithAlpha(0);
  const bool hard = ground.groundMaterial == "asphalt";
  UpdateSparks(hard && !_isAICar ? Clamp01(tailOut - sparksAfter) : 0);
}

void VKX_WheelCollider::UpdateSparks(float fraction) {
  if (!sparks) {
    const SceneObject* effect = fraction > 0 ? Template::Load("vehicles/tyre_sparks") : nullptr;
    if (!effect) return;
    sparks = CopyObject(effect, object)->Get<ParticleSystem>();
  }
  sparks->emitting = fraction > 0;
  sparks->rate = Lerp(40.f, 220.f, fraction);
  sparks->size = vec2(0.035f, 0.015f) * (1 + fraction);
}

void VKX_WheelCollider::StopSkidSound() {
  totalSlip = tailOut = 0;
  wheelspin = false;
  if (smoke) smoke->emitting = false;
  if (sparks) sparks->emitting = false;
}

void VKX_WheelCollider::Effects() {
  if (_isAICar && _frameSkipCounter <= SkipFramesForEffects) return;
  _frameSkipCounter = 0;
  const WheelHit& hit = GroundHit();
  wheelSlipAmountForward = std::abs(hit.forwardSlip);
  wheelSlipAmountSideways = std::abs(hit.sidewaysSlip);
  const float slip = wheelSlipAmountForward + wheelSlipAmountSideways;
  const bool isGrounded = wheelCollider().Grounded();
  totalSlip = isGrounded ? Lerp(totalSlip, slip, Clamp01(3 * Time::delta)) : 0;
  const bool leavesMark =
      skidmarks && isGrounded && glm::length(carController->rigid->Velocity()) > 1 && slip > startSlipValue;
  lastSkidmark = leavesMark ? skidmarks->AddSkidMark(hit.point, hit.normal, totalSlip, lastSkidmark) : -1;
}

void VKX_WheelCollider::Dust() {
  if (!smoke) return;
  constexpr int puffs = 14;
  const float usualHeight = smoke->above;
  const vec2 usualSpeed = smoke->speed;
  const quat usualRotation = smoke->transform->Rotation();
  smoke->transform->SetRotation(FromEuler({-12, 0, 0}));
  smoke->speed = vec2(0.45f, 0.95f) * (carController->speed / 3.6f);
  if (wheelCollider().Grounded())  // the landing has compressed the springs, so the wheel is low
    smoke->above = std::max(smoke->transform->WorldPosition().y - GroundHit().point.y, 0.01f);
  smoke->Burst(puffs);
  smoke->above = usualHeight;
  smoke->speed = usualSpeed;
  smoke->transform->SetRotation(usualRotation);
}

void VKX_WheelCollider::OnUpdate() {
  if (!carController || !carController->Enabled() || carController->isSleeping) return;
  WheelAlign();
}

void VKX_WheelCollider::WheelAlign() {
  if (!wheelModel) {
    LogError("{} wheel of the {} is missing wheel model. This wheel is disabled", object->name,
             carController->object->name);
    return SetEnabled(false);
  }
  const WheelCollider& wheel = wheelCollider();
  const quat car = carController->transform->WorldRotation();
  constexpr float highest = 0.7f;  // at full compression, the tyre would stick out of the wing
  compression = Lerp(compression, std::min(wheel.CompressionFraction(), highest), Clamp01(50 * Time::delta));
  constexpr float degreesPerSecond = 6;  // per rpm
  wheelRotation = std::fmod(wheelRotation + wheel.Rpm() * degreesPerSecond * Time::delta, 360.f);
  wheelModel->transform->SetWorldPose(
      transform->WorldPosition() - car * vec3(0, (1 - compression) * wheel.suspensionDistance, 0),
      car * FromEuler({0, wheel.steerAngle, camber}) * glm::angleAxis(glm::radians(wheelRotation), vec3(1, 0, 0)));
}
