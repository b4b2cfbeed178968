#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

#include "engine/draw/View.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

REGISTER(VKX_WheelCollider)

namespace {

// How tyres grip in each way to drive. Custom, which the game has chosen in content/vehicles/settings.json, is not in
// the table: it leaves the tyres of the car's template.
struct TyrePreset {
  BehaviorType behavior;
  FrictionCurve forward, sideways;   // slip and value of the peak, then of what a sliding tyre keeps
  float leastForceAppPointDistance;  // metres above the road
};
const TyrePreset tyrePresets[] = {
    {BehaviorType::Simulator, {0.2f, 1, 0.8f, 0.75f}, {0.25f, 1, 0.5f, 0.75f}, 0},
    {BehaviorType::Racing, {0.2f, 1, 0.8f, 0.75f}, {0.3f, 1, 0.25f, 0.75f}, 0.25f},
    {BehaviorType::SemiArcade, {0.2f, 2, 2, 2}, {0.25f, 2, 2, 2}, 0.35f},
    {BehaviorType::Drift, {0.3f, 1, 0.8f, 1}, {0.3f, 1, 0.5f, 1}, 0.1f},
    {BehaviorType::Fun, {0.2f, 2, 2, 2}, {0.25f, 2, 2, 2}, 0.35f},
};

// The handbrake, 0 to 1. It holds the rear wheels only; from `takesOver` on the pedal changes nothing, and the front
// wheels keep the brake that it asked for last.
constexpr float takesOver = 0.5f;
constexpr float locks = 0.75f;           // from here on the wheels slide
constexpr float lockedGrip = 0.3f;       // of a locked wheel along the road: the car slides on
constexpr float lockedSideGrip = 0.75f;  // and across it: the tail comes round
constexpr float noABSFrom = 0.1f;        // or it would keep the wheels from locking

constexpr float rearBraking = 0.5f;     // of what the front wheels brake
constexpr float tractionFrom = 100;     // revolutions a minute from which traction control acts
constexpr float smokesFrom = 8;         // km/h
constexpr float engineBraking = 0.27f;  // of the engine's torque, without gas

// Smoke as it looks in the light of the street: white by day, violet by night.
Colour Lit(const Colour& smoke) {
  constexpr float ofSun = 0.2f;  // the share that shines through it
  const Environment& here = View::environment;
  const vec3 light = (here.ambientUp + here.ambientSide) / 2.f + here.sunColour * ofSun;
  const vec3 seen = Shown(vec3(smoke.r, smoke.g, smoke.b) * light, here.exposure);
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
  front = car.FrontLeftWheelCollider == this || car.FrontRightWheelCollider == this;
  left = car.FrontLeftWheelCollider == this || car.RearLeftWheelCollider == this;
  extra = Contains(car.ExtraRearWheelsCollider, this);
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
    wheel.forceAppPointDistance = glm::clamp(wheel.forceAppPointDistance, preset->leastForceAppPointDistance, 1.f);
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
  if (!carController || !carController->Enabled() || carController->isSleeping || !wheelCollider().Enabled()) return;
  VKX_CarControllerV3& car = *carController;
  ++_frameSkipCounter;
  // Some 9 % less than km/h. Clutch, revs and torque reckon with it, so with the true value every car would drive
  // differently.
  wheelRPMToSpeed = wheelCollider().Rpm() * wheelCollider().radius / 2.9f * car.transform->Scale().y;
  const float share = DriveShare();
  if (share > 0) ApplyMotorTorque(car.engineTorque * share);
  const bool coasting = car._gasInput() < 0.05f && !car.changingGear;
  wheelCollider().drag = coasting ? engineBraking * car.engineTorque * share * (1 - car.clutchInput) : 0;
  if (front) ApplySteering();
  Brakes();
  Frictions();
  Effects();
  car.CarAirborne(!wheelCollider().Grounded());  // each wheel in the air turns the car a little; the last one decides
}

float VKX_WheelCollider::DriveShare() const {
  const VKX_CarControllerV3& car = *carController;
  if (extra && car.applyEngineTorqueToExtraRearWheelColliders) return 1;
  switch (car._wheelTypeChoise) {
    case WheelType::FWD:
      return front;
    case WheelType::RWD:
      return !front && !extra;
    case WheelType::AWD:
      return 1;
    case WheelType::BIASED:
      return extra ? 0 : (front ? 100 - car.biasedWheelTorque : car.biasedWheelTorque) / 100;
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
    if (turns)
      torque += car.TCSAct ? -glm::clamp(change, 0.f, car.engineTorque) : glm::clamp(change, -car.engineTorque, 0.f);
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
  if (car.ABS && car.handbrakeInput <= noABSFrom) {
    car.ABSAct = std::abs(GroundHit().forwardSlip) * Clamp01(brake) >= car.ABSThreshold;  // 1 Nm counts as braking
    if (car.ABSAct) brake = 0;
  }
  wheelCollider().brakeTorque = brake;
}

void VKX_WheelCollider::Brakes() {
  VKX_CarControllerV3& car = *carController;
  wheelCollider().slidingGrip = !front && car.handbrakeInput > locks ? lockedGrip : 1;
  if (car.handbrakeInput > takesOver) {
    if (!front) ApplyBrakeTorque(car.brakeTorque * car.handbrakeInput);
    return;
  }
  ApplyBrakeTorque(car.brakeTorque * Clamp01(car._brakeInput()) * (front ? 1 : rearBraking));
  if (!car.ESP || !(front ? car.underSteering : car.overSteering)) return;
  // Each axle answers to the slip of the other one. This takes the place of the pedal's brake, even where it is 0.
  const float slip = front ? car.rearSlip : car.frontSlip;
  ApplyBrakeTorque(car.brakeTorque * car.ESPStrength * std::max(0.f, left ? -slip : slip));
}

void VKX_WheelCollider::Frictions() {
  const WheelHit& hit = GroundHit();
  if (!onGround || standsOn != hit.collider) {
    standsOn = hit.collider;
    onGround = &VKX_GroundMaterials::Instance().Of(standsOn ? standsOn->material : std::string());
  }
  const GroundMaterialFrictions& ground = *onGround;
  WheelCollider& wheel = wheelCollider();
  const float handbrake = !front && carController->handbrakeInput > locks ? lockedSideGrip : 1;
  const float sideways = handbrake * ground.sidewaysStiffness * tractionHelpedSidewaysStiffness * carController->bite;
  wheel.forward = useOriginalBehavior ? originalForwardFrictionCurve : forwardFrictionCurve;
  wheel.sideways = useOriginalBehavior ? originalSidewaysFrictionCurve : sidewaysFrictionCurve;
  wheel.forward.stiffness =
      (useOriginalBehavior ? originalForwardFrictionCurve.stiffness : forwardStiffness) * ground.forwardStiffness;
  wheel.sideways.stiffness =
      (useOriginalBehavior ? originalSidewaysFrictionCurve.stiffness : sidewaysStiffness) * sideways;
  wheel.dampingRate = ground.damp;
  Slide();
  if (smoke) ShowSmoke();
}

void VKX_WheelCollider::Slide() {
  constexpr float out = 8, slowest = 25, longest = 2;  // degrees between the car's nose and its way, km/h, seconds
  VKX_CarControllerV3& car = *carController;
  if (front || !wheelCollider().Grounded()) {
    slides = 0;
    spins = false;
    return;
  }
  const vec3 way = glm::inverse(car.transform->WorldRotation()) * car.rigid->Velocity();
  const bool slid = car.speed > slowest && way.z > 0 && std::abs(way.x) > std::tan(glm::radians(out)) * way.z;
  slides = slid ? std::min(slides + Time::fixedStep, longest) : 0;
  spins = car.canControl && car.LeavesLine() && car.direction == 1 && car.gasInput > 0.9f;
}

// The longer a slide lasts, the thicker the smoke; at last sparks fly.
void VKX_WheelCollider::ShowSmoke() {
  constexpr float thickens = 1.2f, sparksFrom = 0.35f;  // seconds
  constexpr float spinsUntil = 75;                      // km/h
  constexpr float usualRate = 45, mostRate = 130;       // puffs a second
  constexpr float usualSize = 0.95f, mostSize = 2.1f;   // metres
  const GroundMaterialFrictions& ground = *onGround;
  const bool slips = totalSlip > ground.slip && carController->speed > smokesFrom;
  smoke->emitting = wheelCollider().Grounded() && (slips || slides > 0 || spins);
  const float wanted =
      Clamp01(spins ? 0.7f - carController->speed / spinsUntil : 0.25f * float(slides > 0) + slides / thickens);
  thick = MoveTowards(thick, wanted, (wanted > thick ? 4 : 1.5f) * Time::fixedStep);
  smoke->rate = Lerp(usualRate, mostRate, thick);
  smoke->size.y = Lerp(usualSize, mostSize, thick);
  smoke->colour = Lit(ground.smoke);
  smoke->colour.a *= 1 + 0.8f * thick;
  smoke->endColour = smoke->colour.WithAlpha(0);
  const bool hard = ground.groundMaterial == "asphalt";
  ShowSparks(hard && !_isAICar ? Clamp01(slides - sparksFrom) : 0);
}

void VKX_WheelCollider::ShowSparks(float share) {
  if (!sparks) {
    const SceneObject* effect = share > 0 ? Template::Load("vehicles/tyre_sparks") : nullptr;
    if (!effect) return;
    sparks = CopyObject(effect, object)->Get<ParticleSystem>();
  }
  sparks->emitting = share > 0;
  sparks->rate = Lerp(40.f, 220.f, share);
  sparks->size = vec2(0.035f, 0.015f) * (1 + share);
}

void VKX_WheelCollider::StopSkidSound() {
  totalSlip = slides = 0;
  spins = false;
  if (smoke) smoke->emitting = false;
  if (sparks) sparks->emitting = false;
}

void VKX_WheelCollider::Effects() {
  if (_isAICar && _frameSkipCounter <= SkipFramesForEffects) return;
  _frameSkipCounter = 0;
  const WheelHit& hit = GroundHit();
  wheelSlipAmountForward = std::abs(hit.forwardSlip);
  wheelSlipAmountSideways = std::abs(hit.sidewaysSlip);
  totalSlip = wheelCollider().Grounded()
                  ? Lerp(totalSlip, wheelSlipAmountForward + wheelSlipAmountSideways, Clamp01(3 * Time::delta))
                  : 0;
  const bool marks = skidmarks && wheelCollider().Grounded() && glm::length(carController->rigid->Velocity()) > 1 &&
                     wheelSlipAmountForward + wheelSlipAmountSideways > startSlipValue;
  lastSkidmark = marks ? skidmarks->AddSkidMark(hit.point, hit.normal, totalSlip, lastSkidmark) : -1;
}

void VKX_WheelCollider::Dust() {
  if (!smoke) return;
  constexpr int puffs = 14;
  const vec2 usual = smoke->speed;
  const quat backwards = smoke->transform->Rotation();
  smoke->transform->SetRotation(FromEuler({-12, 0, 0}));
  smoke->speed = vec2(0.45f, 0.95f) * (carController->speed / 3.6f);
  smoke->Burst(puffs);
  smoke->speed = usual;
  smoke->transform->SetRotation(backwards);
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
  compression = Lerp(compression, wheel.Pressed(), Clamp01(50 * Time::delta));
  constexpr float degreesASecond = 6;  // for each revolution a minute
  wheelRotation = std::fmod(wheelRotation + wheel.Rpm() * degreesASecond * Time::delta, 360.f);
  wheelModel->transform->SetWorldPose(
      transform->WorldPosition() - car * vec3(0, (1 - compression) * wheel.suspensionDistance, 0),
      car * FromEuler({0, wheel.steerAngle, camber}) * glm::angleAxis(glm::radians(wheelRotation), vec3(1, 0, 0)));
}
