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
  if (chassis && !settings.dontUseChassisJoint) chassis->GetOrAdd<VKX_Chassis>();
  object->GetOrAdd<CarSounds>();
}

void VKX_CarControllerV3::OnEnable() {
  currentGear = 0;
  changingGear = false;
  if (_hasInitialized) return;
  _hasInitialized = true;
  Run(SettleAfterSpawn());
}

// Holds a new car still for three frames. Only runs once: a car that is hidden meanwhile stays kinematic.
Routine VKX_CarControllerV3::SettleAfterSpawn() {
  co_await EndOfFrame();
  if (!externalController) OnVKXPlayerSpawned(this);
  rigid->SetKinematic(true);
  for (int i = 0; i < 3; ++i) co_await NextFrame();
  rigid->SetKinematic(false);
}

void VKX_CarControllerV3::OnDestroy() {
  if (externalController) return;
  View::hiddenCircle = vec3(0);
  OnVKXPlayerDestroyed(this);
}

// The order matters: the speeds of the gears, the engine, and only then everything that depends on its revs.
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
  DetectRearSlide();
  Consumption();
  if (steeringHelper) {
    SteerHelper();
    drifts.LimitTurnIn();
  }
  drifts.GripInBends();
  drifts.PushForward();
  if (tractionHelper) TractionHelper();
  if (ESP) StabilityCheck();
  drifts.Drift();
  if (VKX_Settings::Instance().behaviorType == BehaviorType::Drift && RearLeftWheelCollider &&
      RearLeftWheelCollider->wheelCollider().Grounded())
    rigid->AddRelativeTorque(vec3(0, steerInput * _gasInput() * float(direction), 0), ForceMode::Acceleration);
  if (COM) rigid->SetCentreOfMass(transform->FromWorld(COM->transform->WorldPosition()));
  glances.OnFixedUpdate();
}

void VKX_CarControllerV3::OnUpdate() {
  if (_isLocked) return StopCar();
  const float dt = Time::delta;
  if (!canControl && !externalController) {
    gasInput = brakeInput = 0;
    handbrakeInput = 1;
    boostInput = 1;  // no nitro: this is a factor on the torque
  } else if (canControl) {
    if (!externalController) ReadPlayerInputs();
    if (!couldControl) launched = launchedAtStart;
  }
  TurnSteeringWheel();
  indicatorTimer += dt;
  ShowFireAndIndicators();
  ResetWhenStuck();
  ResetWhenLost();
  launched = Clamp01(launched + (_gasInput() >= 0.1f ? dt * _gasInput() : -dt));
  Odometer();
  timePlayed += Time::unscaledDelta;
  couldControl = canControl;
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
  constexpr float updateInterval = 3;  // seconds between two updates of the player's save data
  timeSinceDistanceUpdate += Time::delta;
  if (timeSinceDistanceUpdate < updateInterval || !IsPlayer() || !PlayerInfo::Available()) return;
  PlayerInfo::Instance()->UpdateDistanceTravelled(distanceTravelled - lastUpdateDistance);
  lastUpdateDistance = distanceTravelled;
  timeSinceDistanceUpdate = 0;
}
