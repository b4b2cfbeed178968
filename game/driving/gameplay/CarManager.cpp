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
bool IsOnMesh(vec3 place) { return bool(Navigation::Nearest(place, 1)); }
// With all wheels on the street: the mesh ends a metre before the kerb.
bool FitsOnMesh(vec3 place) {
  const auto road = Navigation::Nearest(place, 1);
  return road && glm::distance(vec2(road->x, road->z), vec2(place.x, place.z)) < 0.1f;
}

}  // namespace

// Counts whatever sets off the trigger and does not look for cars: only moving things do so, and a car that is
// destroyed inside could no longer be recognised when it leaves.
void StartPoint::OnTriggerEnter(Collider&) { ++carsInside; }
void StartPoint::OnTriggerExit(Collider&) { --carsInside; }

// Rivals carry another tag: MarkAsRival() below gives it to them.
bool IsPlayersCar(const Collider& touched) { return touched.object->tag == "Player"; }

VKX_CarControllerV3* CarAtHand() {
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
  constexpr int draws = 100;  // then the last one has to do, even if another car stands there
  StartPoint* drawn = nullptr;
  for (int i = 0; i < draws; ++i) {
    drawn = Random::OneOf(startPoints).Get();
    if (drawn && drawn->CanUse() && IsOnMesh(drawn->Position())) break;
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
  return ManualSpawnPoint(FindValidGridPosition(point->Position(), point->Rotation(), 5), point->Rotation());
}

// Behind one another: beside the lane there are a kerb and oncoming cars.
vec3 CarManager::FindValidGridPosition(vec3 origin, quat heading, int attempts) {
  constexpr float gap = 6;  // metres
  for (int i = 0; i < attempts; ++i) {
    const vec3 place = origin - heading * vec3(0, 0, gap * float(Random::Range(0, FREEROAM_SPAWN_ROWS)));
    if (FitsOnMesh(place)) return place;
  }
  return origin;
}

vec3 CarManager::GetSafeFallbackPosition() const {
  if (const auto road = Navigation::Nearest(FALLBACK_SPAWN_POSITION, 50)) return *road + vec3(0, 0.5f, 0);
  const Hit ground = Physics::Ray(FALLBACK_SPAWN_POSITION + vec3(0, 150, 0), {0, -1, 0}, 200);
  return ground ? ground.point + vec3(0, 0.5f, 0) : FALLBACK_SPAWN_POSITION + vec3(0, 2, 0);
}

// Until the tutorial is over its missions say where the player starts: the second one, his first fare, has a place of
// its own. Later any free start point will do.
std::optional<ManualSpawnPoint> CarManager::ChooseSpawnPoint() const {
  const MissionData* mission = ThisDrive().currentMissionData.get();
  if (GameplayManager::IsTutorialShown()) {
    if (const auto point = DetermineValidStartPoint()) return point;
  } else if (tutorialNineSpawnPoint && (!mission || mission->MissionNumber != 2)) {
    return ManualSpawnPoint(*tutorialNineSpawnPoint);
  }
  if (tutorialTwoSpawnPoint) return ManualSpawnPoint(*tutorialTwoSpawnPoint);
  return {};
}

// Without the start-up, as when a scene is opened on its own, there is no bundle manager and the built-in model serves.
SceneObject* CarManager::Model(const CarDataInfo& info) {
  return AssetManager::Available() ? AssetManager::Instance()->LoadCarPrefab(info)
                                   : Template::Load("Playable Cars/" + info.PrefabName);
}

VKX_CarControllerV3* CarManager::SpawnCar(int carId, bool isInGarage, SceneObject* parent, bool isNPC) {
  constexpr quat unturned(1, 0, 0, 0);
  if (isInGarage) return ReplaceCar(carId, parent->transform->WorldPosition(), unturned, false, parent, isNPC, true);
  if (const auto point = ChooseSpawnPoint())
    return ReplaceCar(carId, point->position, point->rotation, true, parent, isNPC, false);
  LogWarning("[CarManager] No spawn points available, using fallback position");
  return ReplaceCar(carId, GetSafeFallbackPosition(), unturned, true, parent, isNPC, false);
}

namespace {

int carsMade = 0;

// Gates and zones look for the player by his tag, which a rival's model carries too.
void MarkAsRival(SceneObject& car) {
  car.SetLayers(Layers::Named("AiCar"));
  car.Visit([](SceneObject& part) {
    if (part.tag == "Player") part.tag = "Opponent";
    return true;
  });
  car.tag = "AiCar";
}

}  // namespace

// A car that everybody in the room sees. It drives once the room knows whose it is.
VKX_CarControllerV3* CarManager::MakeSharedCar(const CarDataInfo& info, vec3 position, quat rotation) {
  const std::string bundle = OnDemandBundleName::TryNormalize(AssetManager::GetBundleName(BundleType::GameBoard));
  SceneObject* made =
      info.DeliveryMethod == DeliveryType::BundleOnDemand
          ? QvPun::Instantiate(bundle, info.PrefabName, position, rotation)
          : VKX_PhotonManager::Rooms().Instantiate("Playable Cars/" + info.PrefabName, position, rotation);
  auto* car = made ? made->Get<VKX_CarControllerV3>() : nullptr;
  if (!car) return nullptr;
  car->carId = info.Id;
  VKX_PhotonManager::RegisterPlayerToRoom(VKX_PhotonManager::MyID, *made->Get<services::rooms::NetView>());
  if (auto* network = made->Get<VKX_PhotonNetwork>()) network->TellCar();
  return car;
}

VKX_CarControllerV3* CarManager::ReplaceCar(int carId, vec3 position, quat rotation, bool isControllable,
                                            SceneObject* parent, bool isNPC, bool isGarageCar) {
  const CarDataInfo* info = CarDataManager::Instance()->GetCarData(carId);
  if (!info) return nullptr;
  const MissionData* mission = ThisDrive().currentMissionData.get();
  const bool shared = !isNPC && !isGarageCar && mission && mission->IsMultiplayer;
  if (shared && !VKX_PhotonManager::InRoom()) return nullptr;  // the other players would not see it
  if (!isNPC && currentCar) {
    VKX::DeRegisterPlayerVehicle();  // or the camera, which may be attached to the car, is destroyed too
    Destroy(currentCar->object);
  }
  VKX_CarControllerV3* car = nullptr;
  if (shared)
    car = MakeSharedCar(*info, position, rotation);
  else if (const SceneObject* model = Model(*info))
    car = VKX::SpawnVKX(model, position, rotation, !isNPC, isControllable, isControllable, isGarageCar, carId);
  if (!car) return nullptr;
  PlaceOnFloor(car);
  if (parent) car->object->SetParent(parent);
  UpdateCarStats(car, carId, isNPC);
  car->object->name = fmt::format("{} {}", info->PrefabName, ++carsMade);  // the race notes its places by these names
  if (isNPC) {
    MarkAsRival(*car->object);
    npcCars.push_back(car);
  } else if (isControllable && carCam)
    carCam->SetPlayerCar(car);
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::CarLoaded);
  TrackCarPosition();
  return car;
}

// A car's origin lies higher than the ground below its tyres. Its child "floor" marks that ground, and the car is moved
// up by the distance between the two.
void CarManager::PlaceOnFloor(VKX_CarControllerV3* car) {
  SceneObject* floor = Tandrel::FindObjectWithTag(*car->object, "floor");
  if (!floor) return;
  const vec3 place = car->transform->WorldPosition();
  car->transform->SetWorldPosition(place + vec3(0, place.y - floor->transform->WorldPosition().y, 0));
  if (!car->isGarageCar)
    for (SceneObject* child : floor->Children()) child->SetActive(false);
}

// Also makes a car of the player the current one.
void CarManager::UpdateCarStats(VKX_CarControllerV3* car, int carId, bool isNPC) {
  constexpr size_t levelOfRivals = 5;  // of upgrades, or the highest that the car has
  const CarDataInfo* info = CarDataManager::Instance()->GetCarData(carId);
  if (!info) return;
  if (!isNPC) currentCar = car;
  ApplySkinMaterial(car, *info);
  if (!isNPC) ApplyChosenSkin(*car, carId);
  if (info->StatInfo.empty()) return;  // its model has all that it needs
  if (isNPC) {
    const CarStat& stat = info->StatInfo[std::min(info->StatInfo.size() - 1, levelOfRivals)];
    ChangeCarStat(car, stat, info->UseNos, info->UseNos);
  } else {
    const MissionData* mission = ThisDrive().currentMissionData.get();
    const PlayerInfo* player = PlayerInfo::IfAvailable();
    const bool charged = info->UseNos || (player && player->NosAmount(carId) > 0);
    const bool nitro = charged && (!player || player->PlayerTutorialLevel() != FirstSteps::FirstFare) &&
                       (!mission || mission->AllowNOS());
    const bool upgraded = player && (!mission || mission->AllowUpgrades());
    const CarSaveData* owned = upgraded ? player->FindOwnedCar(carId) : nullptr;
    ChangeCarStat(car, CarNumbers(*info, owned), nitro, info->UseNos);
    car->pushOfStars = owned ? PushOfStars(*owned) : 1;
  }
}

// Paint belongs to a car of the catalogue and not to its model, so that a rival in the same model looks different.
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
      wheel->ResetFrictionCurves(false);  // one without a car yet does this itself when it starts
  if (useNos) car->EnableNosOnVehicle();
}

void CarManager::StopCar(bool stopImmediately) {
  if (!currentCar) return;
  currentCar->canControl = false;
  currentCar->steerInput = 0;
  stopImmediately ? currentCar->StopCar() : currentCar->StopCarSlowly();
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
  recordings[size_t(rewindIndex)] = {.position = currentCar->transform->WorldPosition(),
                                     .speed = currentCar->rigid->Velocity(),
                                     .rotation = currentCar->transform->WorldRotation(),
                                     .progress = tracker ? tracker->Progress() : CourseProgress(),
                                     .laps = track ? track->playerCurrentLap : 0,
                                     .landed = track && track->FurthestActivatedGate() >= 0};
  rewindIndex = (rewindIndex + 1) % int(recordings.size());
}

// The oldest recording that there is.
int CarManager::GetRewindIndex() const {
  for (int i = 0; i < int(recordings.size()); ++i) {
    const int index = (rewindIndex + i) % int(recordings.size());
    if (recordings[size_t(index)].position != vec3(0)) return index;
  }
  return rewindIndex;
}

void CarManager::SetCarToRewindPoint() {
  if (!currentCar || recordings.empty()) return;
  if (recordings[size_t(GetRewindIndex())].position != vec3(0)) Run(Rewind());
}

Routine CarManager::Rewind() {
  const Ref<VKX_CarControllerV3> car = currentCar;
  const Recording target = recordings[size_t(GetRewindIndex())];
  // Traffic that has come to that place makes room, unless it is nearer to where he is now.
  constexpr float room = 10;  // metres
  const float away = glm::distance(car->transform->WorldPosition(), target.position);
  if (TrafficSystem* traffic = TrafficSystem::Instance())
    traffic->ClearTrafficNearPosition(target.position, std::min(room, away / 2));
  const std::vector<Collider*> all = car->object->AllInChildren<Collider>();
  const std::vector<Ref<Collider>> colliders(all.begin(), all.end());
  car->rigid->SetKinematic(true);
  for (const auto& collider : colliders) collider->SetEnabled(false);
  for (float elapsed = 0; elapsed < float(rewindLasts) && car; co_await NextFrame()) {
    elapsed += Time::delta;
    const float t = Clamp01(elapsed / float(rewindLasts));
    car->transform->SetWorldPose(Lerp(car->transform->WorldPosition(), target.position, t),
                                 glm::slerp(car->transform->WorldRotation(), target.rotation, t));
  }
  // The end of the count gives him the car, and stops it. By a real clock it comes a frame or two later.
  co_await Until([] { return !GameplayManager::Available() || !GameplayManager::Instance()->countdownStarted; });
  if (!car) co_return;
  car->transform->SetWorldPose(target.position, target.rotation);
  if (WayPointTracker* tracker = car->Get<WayPointTracker>()) tracker->GoBackTo(target.progress);
  if (RacingTrack* track = TrackBeingDriven()) {
    track->SetPlayerLaps(target.laps);
    if (!target.landed) track->ResetGates();  // a leap that he takes back does not count
  }
  for (const auto& collider : colliders)
    if (collider) collider->SetEnabled(true);
  car->rigid->SetKinematic(false);
  if (car->Enabled()) car->DriveOn(target.speed);  // else the race was lost meanwhile, and the car stopped
}
