#include "game/driving/gameplay/CarManager.h"

#include "engine/navigation/Navigation.h"
#include "engine/scene/Layers.h"
#include "game/driving/city/traffic/TrafficSystem.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/AssetBundlePhotonPool.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"
#include "game/driving/vehicles/kit/VKX_SceneManager.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/shared/core/EventManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/rooms/NetView.h"

REGISTER(StartPoint)
REGISTER(CarManager)

namespace {

RacingTrack* TrackBeingDriven() {
  const GameplayManager* flow = GameplayManager::IfAvailable();
  return flow ? flow->CurrentTrack() : nullptr;
}
bool IsOnNavMesh(vec3 position) { return bool(Navigation::Nearest(position, 1)); }
// Whether a car has all wheels on the street here. The navigation mesh ends a metre before the kerb.
bool FitsOnNavMesh(vec3 position) {
  const auto road = Navigation::Nearest(position, 1);
  return road && glm::distance(vec2(road->x, road->z), vec2(position.x, position.z)) < 0.1f;
}

}  // namespace

// Counts all objects, not only cars: static ones don't set off triggers, and a car that is destroyed inside could no
// longer be identified when it leaves.
void StartPoint::OnTriggerEnter(Collider&) { ++carsInside; }
void StartPoint::OnTriggerExit(Collider&) { --carsInside; }

// Rivals have another tag, which MarkAsRival() below gives them.
bool IsPlayersCar(const Collider& touched) { return touched.object->tag == "Player"; }

VKX_CarControllerV3* CurrentCar() {
  return CarManager::Available() ? CarManager::Instance()->currentCar.Get() : nullptr;
}

void CarManager::PrepareSpawnPoints() {
  startPoints.clear();
  currentCar = nullptr;
  carCam = Find<VKX_Camera>();
  for (SceneObject* object : FindAllByTag("startPoint"))
    if (StartPoint* point = object->Get<StartPoint>()) startPoints.push_back(point);
  if (startPoints.empty()) {
    for (StartPoint* point : FindAll<StartPoint>(Inactive::Include)) startPoints.push_back(point);
    if (!startPoints.empty()) Log("[CarManager] Found {} spawn points (including inactive)", startPoints.size());
  }
  tutorialTwoSpawnPoint = FindInactiveSpawnPointByTag("TutorialTwoSpawnPoint");
  tutorialNineSpawnPoint = FindInactiveSpawnPointByTag("TutorialNineSpawnPoint");
  if (!tutorialTwoSpawnPoint) LogWarning("[CarManager] Tutorial Two spawn point not found (active or inactive)");
  if (!tutorialNineSpawnPoint) LogWarning("[CarManager] Tutorial Nine spawn point not found (active or inactive)");
}

StartPoint* CarManager::FindInactiveSpawnPointByTag(std::string_view tag) {
  for (StartPoint* point : FindAll<StartPoint>(Inactive::Include))
    if (point->object->tag == tag) return point;
  return nullptr;
}

StartPoint* CarManager::GetRandomUsableStartPoint() const {
  if (startPoints.empty()) {
    LogError("[CarManager] No start points available");
    return nullptr;
  }
  constexpr int maxDraws = 100;  // after that, the last point drawn is used even if a car is there
  StartPoint* drawn = nullptr;
  for (int i = 0; i < maxDraws; ++i) {
    drawn = Random::OneOf(startPoints).Get();
    if (drawn && drawn->CanUse() && IsOnNavMesh(drawn->Position())) break;
  }
  return drawn;
}

StartPoint* CarManager::GetUsableStartPoint() const {
  for (const auto& point : startPoints)
    if (point && point->CanUse()) return point.Get();
  return nullptr;
}

std::optional<ManualSpawnPoint> CarManager::DetermineValidStartPoint() const {
  if (startPoints.empty()) return {};
  if (const MissionData* mission = ThisDrive().currentMissionData.get(); mission && mission->IsMultiplayer)
    return TryDetermineFreeRoamMPStartpointFromGrid();
  const StartPoint* point = GetRandomUsableStartPoint();
  return point ? std::optional(ManualSpawnPoint(*point)) : std::nullopt;
}

std::optional<ManualSpawnPoint> CarManager::TryDetermineFreeRoamMPStartpointFromGrid() const {
  const MissionData* mission = ThisDrive().currentMissionData.get();
  const StartPoint* point = mission && mission->IsMultiplayer ? GetRandomUsableStartPoint() : nullptr;
  if (!point) return {};
  return ManualSpawnPoint(FindValidGridPosition(point->Position(), point->Rotation(), /*attempts*/ 5),
                          point->Rotation());
}

// Cars start one behind the other, because there is a kerb on one side of the lane and oncoming traffic on the other.
vec3 CarManager::FindValidGridPosition(vec3 origin, quat heading, int attempts) {
  constexpr float gap = 6;  // metres
  for (int i = 0; i < attempts; ++i) {
    const vec3 position = origin - heading * vec3(0, 0, gap * float(Random::Range(0, FREEROAM_SPAWN_ROWS)));
    if (FitsOnNavMesh(position)) return position;
  }
  return origin;
}

vec3 CarManager::GetSafeFallbackPosition() const {
  if (const auto road = Navigation::Nearest(FALLBACK_SPAWN_POSITION, 50)) return *road + vec3(0, 0.5f, 0);
  const Hit ground = Physics::Ray(FALLBACK_SPAWN_POSITION + vec3(0, 150, 0), {0, -1, 0}, 200);
  return ground ? ground.point + vec3(0, 0.5f, 0) : FALLBACK_SPAWN_POSITION + vec3(0, 2, 0);
}

// In the tutorial, the first fare has its own start point, and all other missions share one.
std::optional<ManualSpawnPoint> CarManager::ChooseSpawnPoint() const {
  const MissionData* mission = ThisDrive().currentMissionData.get();
  const bool isFirstFare = mission && mission->MissionNumber == 2;
  if (GameplayManager::IsTutorialShown()) {  // the tutorial is completed
    if (const auto point = DetermineValidStartPoint()) return point;
  } else if (tutorialNineSpawnPoint && !isFirstFare) {
    return ManualSpawnPoint(*tutorialNineSpawnPoint);
  }
  if (tutorialTwoSpawnPoint) return ManualSpawnPoint(*tutorialTwoSpawnPoint);
  return {};
}

// If a scene is opened on its own, without the startup, there is no AssetManager, and the built-in model is used.
SceneObject* CarManager::Model(const CarDataInfo& info) {
  return AssetManager::Available() ? AssetManager::Instance()->LoadCarPrefab(info)
                                   : Template::Load("Playable Cars/" + info.PrefabName);
}

VKX_CarControllerV3* CarManager::SpawnCar(int carId, const CarOptions& options) {
  constexpr quat noRotation(1, 0, 0, 0);
  if (const SceneObject* stand = options.garageStand)
    return ReplaceCar(carId, stand->transform->WorldPosition(), noRotation, options);
  if (const auto point = ChooseSpawnPoint()) {
    VKX_CarControllerV3* car = ReplaceCar(carId, point->position, point->rotation, options);
    if (car) car->transform->SetWorldPosition(point->position);  // ReplaceCar() took this height for the road's
    return car;
  }
  LogWarning("[CarManager] No spawn points available, using fallback position");
  return ReplaceCar(carId, GetSafeFallbackPosition(), noRotation, options);
}

namespace {

int carsMade = 0;

// Gates and zones recognise the player by the tag "Player". The model of a rival has it, too, so it is replaced here.
void MarkAsRival(SceneObject& car) {
  car.SetLayers(Layers::Named("AiCar"));
  car.Visit([](SceneObject& descendant) {
    if (descendant.tag == "Player") descendant.tag = "Opponent";
    return true;
  });
  car.tag = "AiCar";
}

}  // namespace

// Spawns a car that all players in the room see. It can drive once the room knows its owner.
VKX_CarControllerV3* CarManager::SpawnMultiplayerCar(const CarDataInfo& info, vec3 position, quat rotation) {
  const std::string bundle = OnDemandBundleName::TryNormalize(AssetManager::GetBundleName(BundleType::GameBoard));
  SceneObject* made =
      info.DeliveryMethod == DeliveryType::BundleOnDemand
          ? QvPun::Instantiate(bundle, info.PrefabName, position, rotation)
          : VKX_PhotonManager::Rooms().Instantiate("Playable Cars/" + info.PrefabName, position, rotation);
  auto* car = made ? made->Get<VKX_CarControllerV3>() : nullptr;
  if (!car) return nullptr;
  car->carId = info.Id;
  VKX_PhotonManager::RegisterPlayerToRoom(VKX_PhotonManager::MyID, *made->Get<services::rooms::NetView>());
  if (auto* network = made->Get<VKX_PhotonNetwork>()) network->UpdateOwnership();
  return car;
}

VKX_CarControllerV3* CarManager::ReplaceCar(int carId, vec3 position, quat rotation, const CarOptions& options) {
  const bool isRival = options.isRival, isGarageCar = options.garageStand;
  const bool isControllable = options.isControllable && !isGarageCar;
  const CarDataInfo* info = CarDataManager::Instance()->GetCarData(carId);
  if (!info) return nullptr;
  const MissionData* mission = ThisDrive().currentMissionData.get();
  const bool isMultiplayer = !isRival && !isGarageCar && mission && mission->IsMultiplayer;
  if (isMultiplayer && !VKX_PhotonManager::InRoom()) return nullptr;  // the other players would not see it
  if (!isRival && currentCar) {
    VKX::DeRegisterPlayerVehicle();  // otherwise the camera, which may be attached to the car, is destroyed, too
    Destroy(currentCar->object);
  }
  VKX_CarControllerV3* car = nullptr;
  if (isMultiplayer)
    car = SpawnMultiplayerCar(*info, position, rotation);
  else if (const SceneObject* model = Model(*info))
    car = VKX::SpawnVKX(model, position, rotation, !isRival, isControllable, /*engineRunning*/ isControllable,
                        isGarageCar, carId);
  if (!car) return nullptr;
  PlaceOnFloor(car);
  if (isGarageCar) car->object->SetParent(options.garageStand);
  UpdateCarStats(car, carId, isRival);
  car->object->name = fmt::format("{} {}", info->PrefabName, ++carsMade);  // the race identifies cars by these names
  if (isRival) {
    MarkAsRival(*car->object);
    npcCars.push_back(car);
  } else if (isControllable && carCam)
    carCam->SetPlayerCar(car);
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::CarLoaded);
  TrackCarPosition();
  return car;
}

// Moves the car up until its tyres are on the ground. The child "floor" marks their height.
void CarManager::PlaceOnFloor(VKX_CarControllerV3* car) {
  SceneObject* floor = Tandrel::FindObjectWithTag(*car->object, "floor");
  if (!floor) return;
  const vec3 position = car->transform->WorldPosition();
  car->transform->SetWorldPosition(position + vec3(0, position.y - floor->transform->WorldPosition().y, 0));
  // The children of "floor" are only for the garage. No car has any at present.
  if (!car->isGarageCar)
    for (SceneObject* child : floor->Children()) child->SetActive(false);
}

void CarManager::UpdateCarStats(VKX_CarControllerV3* car, int carId, bool isNPC) {
  constexpr size_t rivalLevel = 5;  // upgrade level; the highest one if the car has fewer
  const CarDataInfo* info = CarDataManager::Instance()->GetCarData(carId);
  if (!info) return;
  if (!isNPC) currentCar = car;
  ApplySkinMaterial(car, *info);
  if (!isNPC) ApplyChosenSkin(*car, carId);
  if (info->StatInfo.empty()) return;  // the model's own values are used
  if (isNPC) {
    const CarStat& stat = info->StatInfo[std::min(info->StatInfo.size() - 1, rivalLevel)];
    ChangeCarStat(car, stat, info->UseNos, info->UseNos);
  } else {
    const MissionData* mission = ThisDrive().currentMissionData.get();
    const PlayerInfo* player = PlayerInfo::IfAvailable();
    const bool hasNos = info->UseNos || (player && player->NosAmount(carId) > 0);
    const bool canUseNos = hasNos && (!player || player->PlayerTutorialLevel() != FirstSteps::FirstFare) &&
                           (!mission || mission->AllowNOS());
    const bool canUseUpgrades = player && (!mission || mission->AllowUpgrades());
    const CarSaveData* owned = canUseUpgrades ? player->FindOwnedCar(carId) : nullptr;
    ChangeCarStat(car, CarNumbers(*info, owned), canUseNos, info->UseNos);
    car->pushFactor = owned ? PushFactor(*owned) : 1;
  }
}

// The paint belongs to the catalogue entry and not to the model, so that a rival with the same model looks different.
void CarManager::ApplySkinMaterial(VKX_CarControllerV3* car, const CarDataInfo& info) {
  CarSkinMaterialSwapper* swapper = car->object->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include);
  if (info.SkinMaterialPath.empty() || !swapper) return;
  try {
    swapper->SwitchSkin(CarPaint::Load(info.SkinMaterialPath));
  } catch (const std::exception&) {
    LogWarning("[CarManager] Could not load skin material: {}", info.SkinMaterialPath);
  }
}

void CarManager::ApplyChosenSkin(const VKX_CarControllerV3& car, int carId) {
  const Skins::SkinDb* skins = PlayerInfo::Available() ? Skins::SkinDb::Instance() : nullptr;
  const Skins::SkinInfo* chosen = skins ? skins->GetSelectedSkinByCarID(carId) : nullptr;
  CarSkinMaterialSwapper* swapper = car.object->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include);
  if (chosen && chosen->material && swapper) swapper->SwitchSkin(chosen->material);
}

void CarManager::ChangeCarStat(VKX_CarControllerV3* car, const CarStat& stat, bool useNos, bool useUnlimitedNos) {
  car->nosEnabled = car->useNOS = useNos;
  car->unlimitedNos = useUnlimitedNos;
  car->maxspeed = stat.MaxSpeed;
  car->engineTorque = stat.EngineTorque * stat.Pull;
  car->brakeTorque = stat.BrakeTorque * stat.Hold;
  car->grip = stat.ExtremumValue;
  for (const auto& wheel : car->allWheelColliders)
    if (wheel && wheel->carController)
      wheel->ResetFrictionCurves(false);  // a wheel that has no car yet does this itself when it starts
  if (useNos) car->EnableNosOnVehicle();
}

void CarManager::StopCar(bool stopImmediately) {
  if (!currentCar) return;
  currentCar->canControl = false;
  currentCar->steerInput = 0;
  if (stopImmediately)
    currentCar->StopCar();
  else
    currentCar->StopCarSlowly();
  CancelCarPositionTracking();
}

void CarManager::ResetCar() {
  if (currentCar) currentCar->ResetCar(vec3(0), quat(1, 0, 0, 0));
}

void CarManager::ClearNPCs() {
  for (const auto& car : npcCars)
    if (car) Destroy(car->object);
  npcCars.clear();
}

void CarManager::ChangeCamera(CameraMode mode, bool overrideCamera) {
  if (carCam) carCam->ChangeCamera(mode, overrideCamera);
}
void CarManager::ToggleCamera() {
  if (const auto camera = VKX_SceneManager::Instance().activePlayerCamera) camera->ChangeCamera();
}
void CarManager::ResetCamera() {
  if (!carCam) return;
  carCam->cameraMode = CameraMode::TPS;
  carCam->ResetCamera();
}

void CarManager::TrackCarPosition() {
  if (!trackRewind) return;
  CancelCarPositionTracking();
  tracking = Run([this]() -> Routine {
    for (;; co_await Seconds(float(rewindTrackingTime))) RecordCarPosition();
  });
}

void CarManager::CancelCarPositionTracking() {
  if (!trackRewind) return;
  tracking.Stop();
  rewindIndex = 0;
  recordings.assign(size_t(rewindSecondsToTrack), {});
}

void CarManager::RecordCarPosition() {
  if (!currentCar || recordings.empty()) return;
  const WayPointTracker* tracker = currentCar->Get<WayPointTracker>();
  const RacingTrack* track = TrackBeingDriven();
  recordings[rewindIndex] = {.position = currentCar->transform->WorldPosition(),
                             .velocity = currentCar->rigid->Velocity(),
                             .rotation = currentCar->transform->WorldRotation(),
                             .progress = tracker ? tracker->Progress() : CourseProgress(),
                             .laps = track ? track->playerCurrentLap : 0,
                             .landed = track && track->FurthestActivatedGate() >= 0};
  rewindIndex = (rewindIndex + 1) % int(recordings.size());
}

// Returns the index of the oldest recording.
int CarManager::GetRewindIndex() const {
  for (int i = 0; i < int(recordings.size()); ++i) {
    const int index = (rewindIndex + i) % int(recordings.size());
    if (recordings[index].position != vec3(0)) return index;
  }
  return rewindIndex;
}

void CarManager::SetCarToRewindPoint() {
  if (!currentCar || recordings.empty()) return;
  if (recordings[GetRewindIndex()].position != vec3(0)) Run(Rewind());
}

Routine CarManager::Rewind() {
  const Ref<VKX_CarControllerV3> car = currentCar;
  const Recording target = recordings[GetRewindIndex()];
  // Removes traffic at the target position, unless it's closer to where the player is now.
  constexpr float clearRadius = 10;  // metres
  const float distanceToTarget = glm::distance(car->transform->WorldPosition(), target.position);
  if (TrafficSystem* traffic = TrafficSystem::Instance())
    traffic->ClearTrafficNearPosition(target.position, std::min(clearRadius, distanceToTarget / 2));
  const std::vector<Collider*> all = car->object->AllInChildren<Collider>();
  const std::vector<Ref<Collider>> colliders(all.begin(), all.end());
  car->rigid->SetKinematic(true);
  for (const auto& collider : colliders) collider->SetEnabled(false);
  for (float elapsed = 0; elapsed < float(rewindDuration) && car; co_await NextFrame()) {
    elapsed += Time::delta;
    const float t = Clamp01(elapsed / float(rewindDuration));
    car->transform->SetWorldPose(Lerp(car->transform->WorldPosition(), target.position, t),
                                 glm::slerp(car->transform->WorldRotation(), target.rotation, t));
  }
  // Wait until the end of the countdown, which gives control back and halts the car. It may come a frame or two late.
  co_await Until([] { return !GameplayManager::Available() || !GameplayManager::Instance()->countdownStarted; });
  if (!car) co_return;
  car->transform->SetWorldPose(target.position, target.rotation);
  if (WayPointTracker* tracker = car->Get<WayPointTracker>()) tracker->RestoreProgress(target.progress);
  if (RacingTrack* track = TrackBeingDriven()) {
    track->SetPlayerLaps(target.laps);
    if (!target.landed) track->ResetGates();  // a jump that is rewound doesn't count
  }
  for (const auto& collider : colliders)
    if (collider) collider->SetEnabled(true);
  car->rigid->SetKinematic(false);
  // If the race was lost meanwhile, the countdown hasn't given control back, and the car stays here.
  if (car->canControl) car->ResumeAt(target.velocity);
}
