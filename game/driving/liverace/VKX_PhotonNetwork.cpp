#include "game/driving/liverace/VKX_PhotonNetwork.h"

#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/screens/CanvasManager.h"  // up: opens windows
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"
#include "game/driving/vehicles/SetUsernameDisplay.h"
#include "game/driving/vehicles/kit/VKX_SceneManager.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"

using namespace services::rooms;

REGISTER(VKX_PhotonNetwork)
REMOTE(VKX_PhotonNetwork, RaceCreated, ChallengeAccepted, ChallengeConfirmed)

namespace {

constexpr float jumpDistance = 15;   // metres; a copy that is this far off jumps to the position of its car
constexpr float followRate = 5;      // per second; the rate at which a copy adopts the position and rotation of its car
constexpr float movingSpeed = 0.5f;  // m/s; a slower car counts as stationary
constexpr float maxClimb = 0.05f;    // metres that a copy may climb onto a car that is elsewhere in its owner's game
constexpr double maxPrediction = 1;  // seconds for which a position is predicted, at most
constexpr double contactDuration = 0.3;  // seconds after a collision during which `maxClimb` applies
constexpr float labelHeight = 0.75f;     // metres over the roof

}  // namespace

// --- Updates

Json CarUpdate::Write() const {
  Json values = Json::array();
  EachField(
      [&](const char*, auto field, auto) {
        const auto& value = this->*field;
        if constexpr (std::is_same_v<std::decay_t<decltype(value)>, std::vector<float>>)
          for (const float one : value) values.push_back(one);
        else
          values.push_back(ToJson(value));
      },
      const_cast<CarUpdate*>(this));
  return values;
}

std::optional<CarUpdate> CarUpdate::Read(const Json& values, size_t wheels) {
  CarUpdate update;
  size_t at = 0;
  bool valid = values.is_array();
  const auto take = [&](auto& into) { valid = valid && at < values.size() && FromJson(values[at++], into).empty(); };
  EachField(
      [&](const char*, auto field, auto) {
        auto& value = update.*field;
        if constexpr (std::is_same_v<std::decay_t<decltype(value)>, std::vector<float>>) {
          value.resize(wheels);
          for (float& one : value) take(one);
        } else
          take(value);
      },
      &update);
  if (!valid || at != values.size() || !update.IsPossible()) return {};
  return update;
}

bool CarUpdate::IsPossible() const {
  constexpr float maxValue = 1e5f;  // for all numbers
  constexpr float maxSpeed = 200;   // m/s
  constexpr int maxGears = 12;
  bool possible = true;
  const auto check = [&](bool holds) { possible = possible && holds; };
  const auto bounded = [&](float number) { check(std::abs(number) <= maxValue); };  // also fails for NaN
  EachField(
      [&](const char*, auto field, auto) {
        const auto& value = this->*field;
        using T = std::decay_t<decltype(value)>;
        if constexpr (std::is_same_v<T, float>)
          bounded(value);
        else if constexpr (std::is_enum_v<T>)
          check(!NameOf(value).empty());
        else if constexpr (std::is_same_v<T, std::vector<float>>)
          std::for_each(value.begin(), value.end(), bounded);
      },
      const_cast<CarUpdate*>(this));
  for (int i = 0; i < 3; ++i) bounded(position[i]);
  check(glm::length(velocity) <= maxSpeed && std::abs(glm::length(rotation) - 1) < 0.1f);
  check(totalGears > 0 && totalGears <= maxGears && currentGear >= 0 && currentGear < totalGears);
  check(std::abs(direction) <= 1 && minEngineRPM > 0 && maxEngineRPM > minEngineRPM && highspeedsteerAngleAtspeed > 0);
  return possible;
}

template <class Take>
constexpr void VKX_PhotonNetwork::EachSharedValue(Take take) {
  using Car = VKX_CarControllerV3;
#define RV_SHARED(name) take(&Car::name, &CarUpdate::name);
  RV_LIST(RV_SHARED, gasInput, brakeInput, steerInput, handbrakeInput, boostInput, clutchInput, idleInput, currentGear,
          direction, changingGear, semiAutomaticGear, fuelInput, engineRunning, lowBeamHeadLightsOn,
          highBeamHeadLightsOn, indicatorsOn, applyEngineTorqueToExtraRearWheelColliders, biasedWheelTorque,
          canGoReverseNow, engineTorque, brakeTorque, minEngineRPM, maxEngineRPM, engineInertia, useRevLimiter,
          useExhaustFlame, useClutchMarginAtFirstGear, highspeedsteerAngle, highspeedsteerAngleAtspeed,
          antiRollFrontHorizontal, antiRollRearHorizontal, antiRollVertical, maxspeed, engineHeat, engineHeatRate,
          totalGears, gearShiftingDelay, gearShiftingThreshold, clutchInertia, NGear, launched, ABS, TCS, ESP,
          steeringHelper, tractionHelper, applyCounterSteering, useNOS, useTurbo)
#undef RV_SHARED
  take(&Car::_wheelTypeChoise, &CarUpdate::wheelType);
}

CarUpdate VKX_PhotonNetwork::ReadCar() const {
  constexpr int notShared = [] {
    int count = 0;
    EachField([&](auto...) { ++count; }, static_cast<CarUpdate*>(nullptr));
    EachSharedValue([&](auto...) { --count; });
    return count;
  }();
  static_assert(notShared == 9, "is the new value among those that EachSharedValue() takes from the car?");
  CarUpdate now;
  const VKX_CarControllerV3& car = *carController;
  EachSharedValue([&](auto ofCar, auto ofUpdate) { now.*ofUpdate = car.*ofCar; });
  for (const VKX_WheelCollider* wheel : wheelColliders) now.cambers.push_back(wheel->camber);
  const quat rotation = transform->WorldRotation();
  now.position = transform->WorldPosition();
  now.rotation = {rotation.x, rotation.y, rotation.z, rotation.w};
  now.velocity = car.rigid ? car.rigid->Velocity() * Time::scale : vec3(0);  // to others, a paused car is stationary
  now.raceStatus = car.liveRaceStatus;
  now.trackId = car.liveRaceTrackId;
  return now;
}

// --- Ownership

int VKX_PhotonNetwork::ViewID() const {
  const NetView* known = object->Get<NetView>();
  return known ? known->id : -1;
}

std::string VKX_PhotonNetwork::OwnerNickname() const {
  const RoomPlayer* owner = view ? view->Owner() : nullptr;
  return owner ? owner->nickname : "";
}

void VKX_PhotonNetwork::UpdateOwnership() {
  if (auto* car = Get<VKX_CarControllerV3>()) car->isMine = ViewID() == VKX_PhotonManager::MyPhotonViewID();
}

void VKX_PhotonNetwork::OnStart() {
  view = object->Get<NetView>();
  if (!VKX_PhotonManager::SupportsLiveRaceProtocol() || !VKX_PhotonManager::MissionIsShared()) return;
  carController = object->Get<VKX_CarControllerV3>();
  if (!carController || !view) return;
  object->Visit([this](SceneObject& child) {
    if (auto* wheel = child.Get<VKX_WheelCollider>()) wheelColliders.push_back(wheel);
    return true;
  });
  view->Observe(this);
  GetValues();
  carController->externalController = true;
  carController->canControl = false;  // until its owner is known
  object->name += std::to_string(view->id);
}

void VKX_PhotonNetwork::SetDetails(int carId, int starLevel, const std::string& skinGuid) {
  networkCarId = carId;
  networkStarLevel = starLevel;
  selectedSkinGUID = skinGuid;
}

void VKX_PhotonNetwork::GetValues() {
  received = ReadCar();
  const Skins::SkinDb* skins = Skins::SkinDb::Instance();
  const Skins::SkinInfo* skin =
      skins && carController->carId >= 0 ? skins->GetSelectedSkinByCarID(carController->carId) : nullptr;
  selectedSkinGUID = skin ? skin->guid : "";
}

void VKX_PhotonNetwork::SetAsMyCar() {
  _initialized = true;
  VKX::RegisterPlayerVehicle(carController.Get());
  GameplayManager::Instance()->currentCar = carController;
  CarManager::Instance()->currentCar = carController;
  VKX_PhotonManager::CurrentState.CarLoaded = true;
  // A position at the origin means that none is known, because there are no streets there.
  const bool isPositionKnown = glm::dot(lastKnownPlayerPos, lastKnownPlayerPos) >= 1e-10f;
  if (isReconnect && isPositionKnown) {
    transform->SetWorldPose(lastKnownPlayerPos, lastKnownPlayerRot);
    isReconnect = false;
    lastKnownPlayerPos = vec3(0);
    lastKnownPlayerRot = quat(1, 0, 0, 0);
    CarManager::Instance()->UpdateCarStats(carController.Get(), PlayerInfo::Instance()->CurrentCarId(),
                                           /*isNPC*/ false);
  }
  carController->liveRaceStatus = LiveRaceStatus::None;
  carController->SetupCarOnlineRaceNetworkDetails();
  if (const auto race = std::exchange(keptRace, {})) Run(ContinueRace(*race));
}

void VKX_PhotonNetwork::SetAsNotMyCar() {
  _initialized = true;
  const RoomPlayer* owner = view ? view->Owner() : nullptr;
  if (!MapController::Available() || !owner) return LogError("[VKX_Network] there is no map, or nobody owns this car");
  Guard("[VKX_Network] Error in SetAsNotMyCar", [&] {
    MapController::Instance()->InitMultiplayerMarker(object, owner->user);
    DisplayOwnerUsername();
    Log("[VKX_Network] Successfully set as not my car for user: {}", owner->user);
  });
}

void VKX_PhotonNetwork::DisplayOwnerUsername() {
  const SceneObject* original = Template::Load("Online/UsernameDisplay");
  if (!original) return LogError("[VKX_Network] there is no label for names");
  float above = 0;
  object->Visit([&](SceneObject& child) {
    if (const auto* solid = child.Get<Collider>(); solid && !solid->isTrigger) {
      const Bounds bounds = solid->GetBounds();
      above = std::max(above, (bounds.high.y - bounds.low.y) / 2);
    }
    return true;
  });
  SceneObject* label = Copy(original, object);
  label->transform->SetPosition({0, above + labelHeight, 0});
  if (auto* display = label->Get<SetUsernameDisplay>()) display->SetUsername(OwnerNickname());
}

// --- The stream

Json VKX_PhotonNetwork::WriteStream() {
  if (!carController) return Json::array();
  CarUpdate now = ReadCar();
  now.skin = selectedSkinGUID;
  now.starLevel = networkStarLevel;
  now.carId = networkCarId;
  return now.Write();
}

void VKX_PhotonNetwork::ReadStream(const Json& values, double sent) {
  if (!carController) return;
  const std::optional<CarUpdate> update = CarUpdate::Read(values, wheelColliders.size());
  if (!update) return;
  received = *update;
  sentTime = sent;
  updateTime = float(Time::now);
  const bool justWon = received.raceStatus == LiveRaceStatus::Won && raceStatus != LiveRaceStatus::Won;
  raceStatus = received.raceStatus;
  liveRaceTrackId = received.trackId;
  SetDetails(received.carId, received.starLevel, received.skin);
  if (justWon) EndLostRace();
}

// Ends the race immediately. Otherwise a player who has paused could drive on and win as well, once the winner has left
// the finish line.
void VKX_PhotonNetwork::EndLostRace() {
  const VKX_CarControllerV3* playerCar = CurrentCar();
  const auto* playerNetwork = playerCar ? playerCar->object->Get<VKX_PhotonNetwork>() : nullptr;
  if (!playerNetwork || playerCar->liveRaceStatus != LiveRaceStatus::InRace || !playerNetwork->IsMatchedOpponent(this))
    return;
  GameplayManager::Instance()->OnFinishLineCrossed(carController.Get(), this);
  CanvasManager::Instance()->CloseDialogs();  // some pause the game, and one offers a rewind, which is too late now
}

void VKX_PhotonNetwork::OnFixedUpdate() {
  UpdateOwnership();
  if (!carController || !view || !view->id) return;
  // Only true once the car is registered as the player's. Before that, view->IsMine() already says that this client
  // owns it.
  isMine = *carController->isMine;
  carController->externalController = !isMine;
  UpdateControl();
  if (isMine && _initialized) {
    lastKnownPlayerPos = transform->WorldPosition();
    lastKnownPlayerRot = transform->WorldRotation();
    if (carController->liveRaceStatus == LiveRaceStatus::InRace && !opponentVOZ) RestoreOpponent();
  } else if (!view->IsMine())
    FollowOwner();
  velocityBefore = carController->rigid->Velocity();
  spinBefore = carController->rigid->AngularVelocity();
  if (_initialized) return;
  const bool isPlayerCarLoaded = VKX_PhotonManager::CurrentState.CarLoaded;
  if (view->IsMine() && isMine && !isPlayerCarLoaded)
    SetAsMyCar();
  else if (!view->IsMine() && HasUpdates() && isPlayerCarLoaded)  // the player's own car may not be registered yet
    SetAsNotMyCar();
}

// Unlocks the player's car once the countdown is over. Live races set `canControl` themselves.
void VKX_PhotonNetwork::UpdateControl() {
  if (!IsOneOf(carController->liveRaceStatus, {LiveRaceStatus::None, LiveRaceStatus::Searching})) return;
  const GameplayManager* game = GameplayManager::IfAvailable();
  const bool isLocked =
      game && (game->countdownStarted || IsOneOf(game->gameState, {GameState::GAME_LOADING, GameState::GAME_BEGIN}));
  carController->canControl = isMine && !isLocked;
}

void VKX_PhotonNetwork::FollowOwner() {
  if (!HasUpdates()) {
    carController->rigid->SetVelocity(vec3(0));
    copyWasMoving = false;
    return;
  }
  const bool jumped = MoveCopyTowards(PredictedPosition());
  CorrectCopySpeed(jumped);
  DriveCopy();
}

vec3 VKX_PhotonNetwork::PredictedPosition() const {
  // A long frame runs several steps at once. Each needs its own time; otherwise the copy would run ahead and jump back.
  const double ago = glm::clamp(Time::now - Time::fixedNow, 0.0, double(Time::maxFrameTime));
  const double age = glm::clamp(VKX_PhotonManager::Rooms().Time() - ago - sentTime, 0.0, maxPrediction);
  return received.position + received.velocity * float(age);
}

// Returns whether the copy was so far off that it jumped to the target.
bool VKX_PhotonNetwork::MoveCopyTowards(vec3 target) {
  const quat heading(received.rotation.w, received.rotation.x, received.rotation.y, received.rotation.z);
  const vec3 position = transform->WorldPosition();
  if (glm::distance(position, target) >= jumpDistance) {
    transform->SetWorldPose(target, heading);
    return true;
  }
  const float fraction = std::min(followRate * Time::delta, 1.f);
  vec3 next = position + WithoutReversing((target - position) * fraction);
  if (Time::fixedNow - lastContact < contactDuration) next.y = std::min(next.y, target.y + maxClimb);
  transform->SetWorldPose(next, glm::slerp(transform->WorldRotation(), heading, fraction));
  return false;
}

// The copy drives with its own engine and brakes. Where they aren't enough, it takes over the speed of its owner's car.
void VKX_PhotonNetwork::CorrectCopySpeed(bool jumped) {
  constexpr float minPush = 3;  // m/s
  RigidBody& body = *carController->rigid;
  const bool isMoving = glm::length(received.velocity) >= movingSpeed;
  const bool startsOrStops = !isMoving || !copyWasMoving;
  const bool mayDrift = received.handbrakeInput > 0;  // the copy would only brake
  const bool needsPush = received.gasInput > 0.5f && glm::distance(body.Velocity(), received.velocity) > minPush;
  if (jumped || startsOrStops || mayDrift || needsPush) body.SetVelocity(received.velocity);
  copyWasMoving = isMoving;
}

// When a car brakes, it isn't as far as predicted. Its copy then slows down until the car has caught up, but never
// reverses.
vec3 VKX_PhotonNetwork::WithoutReversing(vec3 correction) const {
  constexpr float maxSlowdown = 0.5f;  // fraction of its speed
  const float speed = glm::length(received.velocity);
  if (speed < movingSpeed) return correction;
  const vec3 ahead = received.velocity / speed;
  const float driven = std::max(glm::dot(carController->rigid->Velocity(), ahead), 0.f) * Time::delta;
  return correction - ahead * std::min(glm::dot(correction, ahead) + driven * maxSlowdown, 0.f);
}

// Limits the effect of collisions with copies. A copy follows its owner's car and never gives way, so it would send
// other cars flying.
void VKX_PhotonNetwork::SoftenCollision(const Collision& touch, float maxGain) {
  const RigidBody* other = touch.other->Body();
  if (!carController || !other || !other->object->Get<VKX_PhotonNetwork>()) return;
  lastContact = Time::fixedNow;
  RigidBody& body = *carController->rigid;
  vec3 gained = isMine ? body.Velocity() - velocityBefore : vec3(0);
  gained.y = std::min(gained.y, 0.f);
  if (const float speed = glm::length(gained); speed > maxGain) gained *= maxGain / speed;
  body.SetVelocity(velocityBefore + gained);
  body.SetAngularVelocity({spinBefore.x, isMine ? body.AngularVelocity().y : spinBefore.y, spinBefore.z});
}

void VKX_PhotonNetwork::DriveCopy() {
  VKX_CarControllerV3& car = *carController;
  EachSharedValue([&](auto ofCar, auto ofUpdate) { car.*ofCar = received.*ofUpdate; });
  for (size_t i = 0; i < wheelColliders.size(); ++i) wheelColliders[i]->camber = received.cambers[i];
  UpdateAppearance();
  car.liveRaceStatus = raceStatus;
  car.liveRaceTrackId = liveRaceTrackId;
}

// The owner can change the skin at any time.
void VKX_PhotonNetwork::UpdateAppearance() {
  if (carController->carId == networkCarId && selectedSkinGUID == lastSkinGuid) return;
  carController->carId = networkCarId;
  lastSkinGuid = carController->ownersSkin = selectedSkinGUID;
  carController->UpdateCarAppearance(/*isPlayer*/ false);
}
