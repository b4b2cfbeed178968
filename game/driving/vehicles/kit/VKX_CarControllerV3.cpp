#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

#include "engine/draw/View.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/vehicles/kit/VKX_Chassis.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/driving/vehicles/sound/CarSounds.h"

REGISTER(VKX_CarControllerV3)

Event<VKX_CarControllerV3*> VKX_CarControllerV3::OnVKXPlayerSpawned, VKX_CarControllerV3::OnVKXPlayerDestroyed;
Event<VKX_CarControllerV3*, const Collision&> VKX_CarControllerV3::OnVKXPlayerCollision;

void VKX_CarControllerV3::OnCreate() {
  const VKX_Settings& settings = VKX_Settings::Instance();
  rigid = Get<RigidBody>();
  rigid->maxAngularVelocity = settings.maxAngularVelocity;
  for (VKX_WheelCollider* wheel : object->AllInChildren<VKX_WheelCollider>()) allWheelColliders.push_back(wheel);
  const std::pair<Ref<VKX_WheelCollider>, Ref<SceneObject>> corners[] = {
      {FrontLeftWheelCollider, FrontLeftWheelTransform},
      {FrontRightWheelCollider, FrontRightWheelTransform},
      {RearLeftWheelCollider, RearLeftWheelTransform},
      {RearRightWheelCollider, RearRightWheelTransform}};
  for (const auto& [wheel, model] : corners)
    if (wheel) wheel->wheelModel = model;
  for (size_t i = 0; i < std::min(ExtraRearWheelsCollider.size(), ExtraRearWheelsTransform.size()); ++i)
    if (ExtraRearWheelsCollider[i]) ExtraRearWheelsCollider[i]->wheelModel = ExtraRearWheelsTransform[i];
  if (SteeringWheel) orgSteeringWheelRot = SteeringWheel->transform->Rotation();
  orgSteerAngle = steerAngle;
  SetTorqueCurves();
  if (settings.runEngineAtAwake || externalController) SetEngine(true);
  originalGearShiftingDelay = gearShiftingDelay;
  ApplyBehavior(settings.behaviorType);
  SceneObject* chassis = object->Child("chassis");
  if (chassis && !settings.dontUseChassisJoint) chassis->Need<VKX_Chassis>();
  object->Need<CarSounds>();
}

void VKX_CarControllerV3::OnEnable() {
  currentGear = 0;
  changingGear = false;
  if (std::exchange(_hasInitialized, true)) return;
  Run(SettleAfterSpawn());
}

// Begins only once: a car that is hidden before it has ended could never move again.
Routine VKX_CarControllerV3::SettleAfterSpawn() {
  co_await EndOfFrame();
  if (!externalController) OnVKXPlayerSpawned(this);
  rigid->SetKinematic(true);
  for (int i = 0; i < 3; ++i) co_await NextFrame();
  rigid->SetKinematic(false);
}

void VKX_CarControllerV3::OnDestroy() {
  if (externalController) return;
  View::leftOut = vec3(0);
  OnVKXPlayerDestroyed(this);
}

// In this order: the speeds of the gears, the engine, and only then all that reckons with its revs.
void VKX_CarControllerV3::OnFixedUpdate() {
  isSleeping = glm::length(rigid->Velocity()) < 0.01f && std::abs(_steerInput()) < 0.01f &&
               std::abs(_gasInput()) < 0.01f && glm::length(rigid->AngularVelocity()) < 0.01f;
  SetTorqueCurves();
  Engine();
  if (canControl) {
    Gearbox();
    Clutch();
  }
  AntiRollBars();
  Landing();
  DriftVariables();
  Consumption();
  if (steeringHelper) SteerHelper();
  if (steeringHelper && !drifts) TurnIn();
  Bite();
  LeapForward();
  if (tractionHelper) TractionHelper();
  if (ESP) StabilityCheck();
  Drift();
  if (VKX_Settings::Instance().behaviorType == BehaviorType::Drift && RearLeftWheelCollider &&
      RearLeftWheelCollider->wheelCollider().Grounded())
    rigid->AddRelativeTorque(vec3(0, steerInput * _gasInput() * float(direction), 0), ForceMode::Acceleration);
  if (COM) rigid->SetCentreOfMass(transform->FromWorld(COM->transform->WorldPosition()));
  if (!touched.empty()) SlidePast();
  if (thrown != vec3(0)) BeThrown();
  velocityBefore = rigid->Velocity();
  spinBefore = rigid->AngularVelocity();
}

void VKX_CarControllerV3::OnUpdate() {
  if (_isLocked) return StopCar();
  const float dt = Time::delta;
  if (!canControl && !externalController) {
    gasInput = brakeInput = 0;
    handbrakeInput = 1;
    boostInput = 1;  // a factor of the torque: no nitro
  } else if (canControl) {
    if (!externalController) ReadOwnInputs();
    if (!couldControl) launched = launchedAtStart;
  }
  TurnSteeringWheel();
  indicatorTimer += dt;
  ShowFireAndIndicators();
  ResetWhenStuck();
  launched = Clamp01(launched + (_gasInput() >= 0.1f ? dt * _gasInput() : -dt));
  Odometer();
  timePlayed += Time::unscaledDelta;
  couldControl = canControl;
}

void VKX_CarControllerV3::ResetWhenStuck() {
  constexpr float leansTooFar = 60, patience = 3;  // degrees to either side, seconds
  constexpr float stuck = 10, stands = 5;          // km/h
  const float roll = transform->Angles().z;
  const bool lies = roll > leansTooFar && roll < 360 - leansTooFar;
  const bool held = brakeInput >= 0.5f || handbrakeInput >= 0.5f;
  const bool pushes = !lies && canControl && !externalController && gasInput > 0.5f && !held && speed < stands;
  if (!lies && !pushes) resetTime = 0;  // short tilts do not add up
  if (speed >= stuck || !VKX_Settings::Instance().autoReset || rigid->Kinematic()) return;
  forceResetTime = std::min(putBackAfter, forceResetTime + Time::delta);
  if (speed >= stands || !(lies || pushes)) return;
  constexpr float wedged = 0.4f;  // seconds
  const float before = resetTime;
  resetTime += Time::delta;
  const auto offCourse = [this] { return IsOffCourse(transform->WorldPosition()); };
  if (pushes && before <= wedged && resetTime > wedged && PushesWall() && !offCourse()) TurnOut();
  if (resetTime <= patience) return;
  if (lies || offCourse() || !PushesWhatMoves()) ForceResetCar();
  resetTime = 0;
}

void VKX_CarControllerV3::Odometer() {
  const vec3 here = transform->WorldPosition();
  if (!previousLocation || teleportedThisUpdate) {
    previousLocation = here;
    teleportedThisUpdate = false;
  } else if (const float moved = glm::distance(here, *previousLocation); moved > 0.01f) {
    distanceTravelled += moved;
    previousLocation = here;
  }
  constexpr float between = 3;  // seconds from one entry in the player's record to the next
  timeSinceDistanceUpdate += Time::delta;
  if (timeSinceDistanceUpdate < between || !IsPlayer() || !PlayerInfo::Available()) return;
  PlayerInfo::Instance()->UpdateDistanceTravelled(distanceTravelled - lastUpdateDistance);
  lastUpdateDistance = distanceTravelled;
  timeSinceDistanceUpdate = 0;
}
