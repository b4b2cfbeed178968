#include "game/driving/vehicles/ai/VKX_AICarController.h"

#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"

REGISTER(VKX_AICarController)

namespace {

constexpr float minBrakeTorque = 8000;  // drivers brake so late that a car with less would run wide

}  // namespace

Event<VKX_AICarController*> VKX_AICarController::OnVKXAISpawned, VKX_AICarController::OnVKXAIDestroyed;

void VKX_AICarController::OnCreate() {
  carController = Get<VKX_CarControllerV3>();
  rigid = Get<RigidBody>();
  if (carController) carController->externalController = true;
}

void VKX_AICarController::OnStart() {
  if (!waypointsContainer) waypointsContainer = Find<VKX_AIWaypointsContainer>();
  if (carController) {
    carController->steerHelperAngularVelStrength = 1;  // the driver expects the nose to follow the wheels at once
    carController->brakeTorque = std::max(carController->brakeTorque, minBrakeTorque);
  }
  detector = new SceneObject("Detector", object);
  detector->SetActive(false);
  SphereCollider* sphere = detector->Add<SphereCollider>();
  sphere->radius = detectionRange;
  sphere->isTrigger = true;
  UpdateDetector();
}

// In a chase the detector looks for cars, in a race only for the zones of the course: if all racers detected each
// other, that would cost more than driving them.
void VKX_AICarController::UpdateDetector() {
  if (!detector) return;
  const bool hunts = _AIType == AIType::ChaseTarget;
  const int layer = hunts ? object->layer : Layers::Named("ZoneDetector");
  if (detector->layer != layer) detector->SetActive(false);  // colliders only read their layer when they are activated
  detector->layer = layer;
  detector->SetActive(hunts || Find<VKX_AIBrakeZone>() || Find<VKX_AIBoostZone>());
}

void VKX_AICarController::OnFixedUpdate() {
  if (!carController || !carController->Enabled() || !carController->canControl) return;  // disabled by StopCar()
  ++_fixedUpdateCounter;
  if (_fixedUpdateCounter > RaycastSkipFrames) {
    _fixedUpdateCounter = 0;
    FixedRaycasts();
  }
  Navigation();
  LiftOff();
  FeedVKX();
  StabilizeAIChassis();
  Resetting();
}

void VKX_AICarController::OnUpdate() {
  if (carController && carController->canControl) targetChase = GetClosestEnemy();
}

void VKX_AICarController::Navigation() {
  if (_AIType == AIType::ChaseTarget) return NavigateChaseTarget();
  if (!startFollowingWayPoints) return;
  if (isDragRace) return NavigateDragLane();
  RebuildRacePath(false);
  if (_racePath.empty()) return Stop(false);
  if (!_completedSprintRunThrough) PassPoints();
  if (_completedSprintRunThrough) return ParkAfterFinish();
  UpdateSegment();
  const float speed = std::max(carController->speed / 3.6f, 0.f);
  Aim aim = FindAim(speed);
  ScanRoad(aim);
  const float lane = ChooseLane(aim, speed);
  aim.point += RightOf(FlatDirection(aim.look, transform->Forward())) * lane;
  Steer(aim.point);
  ControlSpeed(aim, speed);
  KeepPace(speed);
  KeepDistance(speed);
}

void VKX_AICarController::FeedVKX() {
  VKX_CarControllerV3& car = *carController;
  car.steerInput = steerInput;
  if (car.direction != 1) {  // in reverse the brake pedal is the throttle
    car.gasInput = 0;
    car.brakeInput = gasInput;
    return;
  }
  car.gasInput = gasInput;
  car.brakeInput = brakeInput;
  if (limitSpeed)
    car.gasInput *= Clamp01(10 * (1 - Clamp01(car.speed / std::max(maximumSpeed, 1.f))));  // less in the last tenth
  else if (inBoostZone) {
    car.useBoost = true;
    car.UseNOS(/*oneTimeCharge*/ false);
  }
}

void VKX_AICarController::ResetProgress() {
  currentWaypoint = _pathIdx = lap = totalWaypointPassed = 0;
  _completedSprintRunThrough = false;
  resetTime = _parkingSide = 0;
  _nearestSoFar = INFINITY;
  _lastProgress = Time::fixedNow;
  _heldUpTime = _overtakingSide = 0;
  _lane = NAN;  // ChooseLane() starts from the car's position then
  _lineIndex = _returnedTowards = -1;
  _startOriginPos = Position();
  _hasStartOrigin = true;
  _lastNavPathIdx = -1;
  _lastNavRefreshTime = -999;
  _activeSegmentCorners.clear();
  CaptureDragLaneFromCurrentPose();
}

void VKX_AICarController::StartFollowingWayPoints() {
  raceStartLoggingTime = Time::now;
  startFollowingWayPoints = true;
  gasInput = 1;
  brakeInput = steerInput = steerInputTarget = 0;
  ResetProgress();  // also stores the current position, where the course begins
  RebuildRacePath(true);
  ResetMistakes();
  inBrakeZone = inBoostZone = limitSpeed = false;
  UpdateDetector();
  if (VKX_CarControllerV3* car = carController.Get()) {
    car->SetCanControl(true);
    car->gasInput = gasInput;
    car->steerInput = 0;
  }
  Run(MonitorCarStart());
}

Routine VKX_AICarController::MonitorCarStart() {
  constexpr float checkDelay = 3, stuckBelow = 10;  // seconds, km/h
  co_await Seconds(checkDelay);
  const VKX_CarControllerV3* car = carController.Get();
  if (car && car->speed < stuckBelow && !_completedSprintRunThrough)
    LogWarning("[STUCK] {}: speed={:.1f}, gas={:.2f}, brake={:.2f}, gear={}, startFollowing={}", object->name,
               car->speed, car->gasInput, car->brakeInput, car->currentGear,
               startFollowingWayPoints ? "True" : "False");
}

void VKX_AICarController::SetCarToPosition(vec3 position, vec3 eulerAngles, bool hardStop) {
  startFollowingWayPoints = false;
  Stop(hardStop);
  transform->SetWorldPose(position, FromEuler(eulerAngles));
  ResetProgress();
  _cachedPathSource = nullptr;  // the course has to be built again
}

void VKX_AICarController::Stop(bool hardStop) {
  gasInput = steerInput = steerInputTarget = 0;
  brakeInput = 1;
  if (!hardStop) return;
  if (!rigid) rigid = Get<RigidBody>();
  if (rigid) rigid->Halt();
}

void VKX_AICarController::StopCar() {
  startFollowingWayPoints = false;
  if (carController) carController->StopCar();
}
