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

constexpr float leapsFrom = 15;  // metres; a copy that is so far off jumps to the place of its car
constexpr float followRate = 5;  // a second; the rate at which a copy closes the gap to its car, and turns like it
constexpr float stands = 0.5f;   // m/s; a slower car counts as standing
constexpr float climbs = 0.05f;  // metres that a copy may climb onto a car that its owner's game has elsewhere
constexpr double longestForecast = 1, touchLasts = 0.3;  // seconds
constexpr float labelAbove = 0.75f;                      // metres over the roof

}  // namespace

// --- The update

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
  bool sound = values.is_array();
  const auto take = [&](auto& into) { sound = sound && at < values.size() && FromJson(values[at++], into).empty(); };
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
  if (!sound || at != values.size() || !update.IsPossible()) return {};
  return update;
}

bool CarUpdate::IsPossible() const {
  constexpr float largest = 1e5f, fastest = 200;  // of any number; m/s
  constexpr int mostGears = 12;
  bool possible = true;
  const auto check = [&](bool holds) { possible = possible && holds; };
  const auto bounded = [&](float number) { check(std::abs(number) <= largest); };  // false for NaN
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
  check(glm::length(velocity) <= fastest && std::abs(glm::length(rotation) - 1) < 0.1f);
  check(totalGears > 0 && totalGears <= mostGears && currentGear >= 0 && currentGear < totalGears);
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
  constexpr int others = [] {
    int count = 0;
    EachField([&](auto...) { ++count; }, static_cast<CarUpdate*>(nullptr));
    EachSharedValue([&](auto...) { --count; });
    return count;
  }();
  static_assert(others == 9, "is the new value among those that EachSharedValue() takes from the car?");
  CarUpdate now;
  const VKX_CarControllerV3& car = *carController;
  EachSharedValue([&](auto ofCar, auto ofUpdate) { now.*ofUpdate = car.*ofCar; });
  for (const VKX_WheelCollider* wheel : wheelColliders) now.cambers.push_back(wheel->camber);
  const quat rotation = transform->WorldRotation();
  now.position = transform->WorldPosition();
  now.rotation = {rotation.x, rotation.y, rotation.z, rotation.w};
  now.velocity = car.rigid ? car.rigid->Velocity() * Time::scale : vec3(0);  // others see a paused car stand still
  now.raceStatus = car.liveRaceStatus;
  now.trackId = car.liveRaceTrackId;
  return now;
}

// --- Whose car it is

int VKX_PhotonNetwork::ViewID() const {
  const NetView* known = object->Get<NetView>();
  return known ? known->id : -1;
}

std::string VKX_PhotonNetwork::OwnerNickname() const {
  const RoomPlayer* owner = view ? view->Owner() : nullptr;
  return owner ? owner->nickname : "";
}

void VKX_PhotonNetwork::TellCar() {
  if (auto* car = Get<VKX_CarControllerV3>()) car->isMine = ViewID() == VKX_PhotonManager::MyPhotonViewID();
}

void VKX_PhotonNetwork::OnStart() {
  view = object->Get<NetView>();
  if (!VKX_PhotonManager::SupportsLiveRaceProtocol() || !VKX_PhotonManager::MissionIsShared()) return;
  carController = object->Get<VKX_CarControllerV3>();
  if (!carController || !view) return;
  object->Visit([this](SceneObject& part) {
    if (auto* wheel = part.Get<VKX_WheelCollider>()) wheelColliders.push_back(wheel);
    return true;
  });
  view->Observe(this);
  GetValues();
  carController->externalController = true;
  carController->canControl = false;  // until it is known whose it is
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
  const bool placeKnown = glm::dot(lastKnownPlayerPos, lastKnownPlayerPos) >= 1e-10f;  // no street is at the origin
  if (isReconnect && placeKnown) {
    transform->SetWorldPose(lastKnownPlayerPos, lastKnownPlayerRot);
    isReconnect = false;
    lastKnownPlayerPos = vec3(0);
    lastKnownPlayerRot = quat(1, 0, 0, 0);
    CarManager::Instance()->UpdateCarStats(carController.Get(), PlayerInfo::Instance()->CurrentCarId(), false);
  }
  carController->liveRaceStatus = LiveRaceStatus::None;
  carController->SetupCarOnlineRaceNetworkDetails();
  if (const auto race = std::exchange(keptRace, {})) Run(GoOnRacing(*race));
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
  object->Visit([&](SceneObject& part) {
    if (const auto* solid = part.Get<Collider>(); solid && !solid->isTrigger) {
      const Bounds bounds = solid->GetBounds();
      above = std::max(above, (bounds.high.y - bounds.low.y) / 2);
    }
    return true;
  });
  SceneObject* label = Copy(original, object);
  label->transform->SetPosition({0, above + labelAbove, 0});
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
  if (justWon) EndRaceLost();
}

// At once: a player who has paused would otherwise drive on, and win as well, when the winner has left the line.
void VKX_PhotonNetwork::EndRaceLost() {
  const VKX_CarControllerV3* own = CarAtHand();
  const auto* ownNetwork = own ? own->object->Get<VKX_PhotonNetwork>() : nullptr;
  if (!ownNetwork || own->liveRaceStatus != LiveRaceStatus::InRace || !ownNetwork->IsMatchedOpponent(this)) return;
  GameplayManager::Instance()->OnFinishLineCrossed(carController.Get(), this);
  CanvasManager::Instance()->CloseDialogs();  // some stop the game's clock, and one begins a rewind: too late now
}

void VKX_PhotonNetwork::OnFixedUpdate() {
  TellCar();
  if (!carController || !view || !view->id) return;
  // True only once the car is registered as the player's; view->IsMine() says earlier that this program owns it.
  isMine = *carController->isMine;
  carController->externalController = !isMine;
  const LiveRaceStatus status = carController->liveRaceStatus;
  const GameplayManager* game = GameplayManager::IfAvailable();
  const bool held = game && (game->countdownStarted || game->gameState == GameState::GAME_LOADING);
  if (status != LiveRaceStatus::Matched && status != LiveRaceStatus::InRace)
    carController->canControl = isMine && !held;
  bool heard = true;
  if (isMine && _initialized) {
    lastKnownPlayerPos = transform->WorldPosition();
    lastKnownPlayerRot = transform->WorldRotation();
    if (status == LiveRaceStatus::InRace && !opponentVOZ) MeetAgain();
  } else if (!view->IsMine())
    heard = FollowOwner();
  velocityBefore = carController->rigid->Velocity();
  spinBefore = carController->rigid->AngularVelocity();
  if (_initialized || !heard) return;
  const bool ownLoaded = VKX_PhotonManager::CurrentState.CarLoaded;
  if (!ownLoaded && view->IsMine() && isMine)
    SetAsMyCar();
  else if (ownLoaded && !view->IsMine())  // one's own car may wait for its registration
    SetAsNotMyCar();
}

// A copy aims at the place where its car is now. What was sent says where it was then. False while nothing is sent.
bool VKX_PhotonNetwork::FollowOwner() {
  RigidBody& body = *carController->rigid;
  if (float(Time::now) - updateTime > NETWORK_TIMEOUT) {
    body.SetVelocity(vec3(0));
    copyMoves = false;
    return false;
  }
  // A long frame brings several steps at once: each needs its own time, or the copy runs ahead and comes back.
  const double ago = glm::clamp(Time::now - Time::fixedNow, 0.0, double(Time::longestFrame));
  const double age = glm::clamp(VKX_PhotonManager::Rooms().Time() - ago - sentTime, 0.0, longestForecast);
  const vec3 target = received.position + received.velocity * float(age);
  const quat heading(received.rotation.w, received.rotation.x, received.rotation.y, received.rotation.z);
  const vec3 place = transform->WorldPosition();
  const float share = std::min(followRate * Time::delta, 1.f);
  const bool leaps = glm::distance(place, target) >= leapsFrom;
  if (leaps)
    transform->SetWorldPose(target, heading);
  else {
    vec3 next = place + WithoutReversing((target - place) * share);
    if (Time::fixedNow - lastTouch < touchLasts) next.y = std::min(next.y, target.y + climbs);
    transform->SetWorldPose(next, glm::slerp(transform->WorldRotation(), heading, share));
  }
  // Without the speed it would trail behind until its own engine has caught up, or roll on when its car has halted. Its
  // handbrake only brakes, where its car may drift, and on the gas its car is also thrown forward.
  constexpr float thrown = 3;  // m/s
  const bool drives = glm::length(received.velocity) >= stands;
  const bool helped = received.handbrakeInput > 0 ||
                      (received.gasInput > 0.5f && glm::distance(body.Velocity(), received.velocity) > thrown);
  if (leaps || !drives || !copyMoves || helped) body.SetVelocity(received.velocity);
  copyMoves = drives;
  DriveCopy();
  return true;
}

// A car that brakes is not as far as was forecast: its copy slows down until it has caught up, and never comes back.
vec3 VKX_PhotonNetwork::WithoutReversing(vec3 correction) const {
  constexpr float slowsBy = 0.5f;  // of its speed
  const float speed = glm::length(received.velocity);
  if (speed < stands) return correction;
  const vec3 way = received.velocity / speed;
  const float driven = std::max(glm::dot(carController->rigid->Velocity(), way), 0.f) * Time::delta;
  return correction - way * std::min(glm::dot(correction, way) + driven * slowsBy, 0.f);
}

// A copy goes where its player is and gives way to nobody, so what it is driven into would fly off.
void VKX_PhotonNetwork::SoftenTouch(const Collision& touch, float most) {
  const RigidBody* other = touch.other->Body();
  if (!carController || !other || !other->object->Get<VKX_PhotonNetwork>()) return;
  lastTouch = Time::fixedNow;
  RigidBody& body = *carController->rigid;
  vec3 gained = isMine ? body.Velocity() - velocityBefore : vec3(0);
  gained.y = std::min(gained.y, 0.f);
  if (const float speed = glm::length(gained); speed > most) gained *= most / speed;
  body.SetVelocity(velocityBefore + gained);
  body.SetAngularVelocity({spinBefore.x, isMine ? body.AngularVelocity().y : spinBefore.y, spinBefore.z});
}

void VKX_PhotonNetwork::DriveCopy() {
  VKX_CarControllerV3& car = *carController;
  EachSharedValue([&](auto ofCar, auto ofUpdate) { car.*ofCar = received.*ofUpdate; });
  for (size_t i = 0; i < wheelColliders.size(); ++i) wheelColliders[i]->camber = received.cambers[i];
  TakeLook();
  car.liveRaceStatus = raceStatus;
  car.liveRaceTrackId = liveRaceTrackId;
}

// Car and skin come with the first update, and another skin whenever the player paints the car.
void VKX_PhotonNetwork::TakeLook() {
  if (carController->carId == networkCarId && selectedSkinGUID == lastSkinGuid) return;
  carController->carId = networkCarId;
  lastSkinGuid = carController->ownersSkin = selectedSkinGUID;
  carController->UpdateCarAppearance(false);
}
