#include "game/driving/missions/track/RacingTrack.h"

#include "engine/draw/View.h"
#include "engine/interface/Theme.h"
#include "engine/scene/Template.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/FaceCamera.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/TrackData.h"
#include "game/driving/missions/rivals/AITelemetry.h"
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "game/driving/missions/track/DynamicTrackObjects.h"
#include "game/driving/missions/track/Gate.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/StartingGate.h"
#include "game/driving/missions/track/WaypointPassed.h"
#include "game/driving/vehicles/SetUsernameDisplay.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/driving/vehicles/sound/AIAudioPriorityManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(RacingTrack)

namespace {

constexpr float rivalAside = 2.4f;     // metres: for computer cars that content gives no slot
constexpr float wallClearance = 2.4f;  // metres
// Metres from a waypoint. Drivers mind none on a drag strip, and less than 14 makes no difference elsewhere: see
// `leastOnStraights` in AiPath.cpp.
constexpr int dragPassRadius = 28, passRadius = 14;
constexpr int tutorialBossCar = 72;  // its id in CarData.json; MissionData.json names it among the rivals

vec3 GridOffset(int track, int slot, float aside = TrackData::gridAside) {
  const vec2 at = TrackData::GridSlot(track, slot, aside);
  return {at.x, TrackData::aboveRoad, at.y};
}

}  // namespace

bool RacingTrack::IsDragLevel(int level) { return TrackData::IsDrag(level); }

// What stands along the course is there as long as the track is switched on.
void RacingTrack::OnEnable() {
  const MissionData* mission = ThisDrive().currentMissionData.get();
  lightNow = mission && !mission->light.empty() ? mission->light : light;
  if (!lightNow.empty()) {
    lightBefore = View::environment.name;
    View::SetEnvironment(lightNow);
  }
  if (dressed || dressing.empty()) return;
  if (const SceneObject* model = Template::Load(dressing)) {
    dressed = CopyObject(model);
    dressed->SetParent(object);
    for (Gate* gate : dressed->AllInChildren<Gate>()) floorGates.push_back(gate);
    if (startingGate) startingGate->Hang(dressed->Child("StartGate"));
    if (GoalLine* line = goalPoint ? goalPoint->Get<GoalLine>() : nullptr) line->Hang(dressed->Child("FinishGate"));
  }
}

// The earlier environment comes back, unless another one has been set meanwhile.
void RacingTrack::OnDisable() {
  if (!lightBefore.empty() && View::environment.name == lightNow) View::SetEnvironment(lightBefore);
  lightBefore.clear();
}

void RacingTrack::PrepareNPCPositions() {
  ResetGates();
  carAIControllers.clear();
  if (!CarManager::Available()) return LogWarning("[RacingTrack] No CarManager or npcCars available");

  for (const auto& car : CarManager::Instance()->npcCars) {
    if (!car) continue;
    VKX_AICarController* driver = car->Get<VKX_AICarController>();
    if (!driver) {
      driver = car->object->Add<VKX_AICarController>();
      car->useNOS = car->nosEnabled = false;
    }
    driver->finishGoalTransform = goalPoint ? goalPoint->object : nullptr;
    driver->isDragRace = IsDragTrack();
    driver->isCircuitLoop = !IsDragTrack() && requiredLaps > 1;
    driver->nextWaypointPassRadius = IsDragTrack() ? dragPassRadius : passRadius;
    // How far he looks is `inHisWay` and `whiskers` in AiSensors.cpp: no sensor reads these three lengths.
    driver->wideRayLength = 14;
    driver->tightRayLength = 18;
    driver->sideRayLength = 3;
    driver->smoothedSteer = true;

    VKX_AIRacingEnhancements* layer = car->Get<VKX_AIRacingEnhancements>();
    if (!layer) layer = car->object->Add<VKX_AIRacingEnhancements>();
    layer->finishGoalTransform = goalPoint;
    layer->isDragRace = driver->isDragRace;
    layer->isCircuitLoop = driver->isCircuitLoop;
    carAIControllers.push_back(driver);
  }
  InitializeAIEnhancements();

  LayGridSlots();
  for (size_t i = 0; i < carAIControllers.size(); ++i) {
    VKX_AICarController& driver = *carAIControllers[i];
    if (i < npcDefaultPlaces.size())
      driver.SetCarToPosition(npcDefaultPlaces[i].position, npcDefaultPlaces[i].angles, true);
    if (wayPointsContainer) driver.waypointsContainer = wayPointsContainer;
  }
  TagBosses();
}

// The slots that content gives, then further ones behind each other. The boss starts from the front.
void RacingTrack::LayGridSlots() {
  npcDefaultPlaces.clear();
  for (const auto& point : npcStartPoints)
    if (point)
      npcDefaultPlaces.push_back({point->transform->WorldPosition(), ToEuler(point->transform->WorldRotation())});

  const vec3 start = startingPoint ? startingPoint->WorldPosition() : vec3(0);
  const quat heading = startingPoint ? startingPoint->WorldRotation() : quat(1, 0, 0, 0);
  while (npcDefaultPlaces.size() < carAIControllers.size()) {
    vec3 place = start + heading * GridOffset(level, int(npcDefaultPlaces.size()), rivalAside);
    if (!IsDragTrack())
      place = VKX_AICarController::EnsureStreetWallClearance(place, heading * vec3(0, 0, 1), wallClearance);
    npcDefaultPlaces.push_back({place, ToEuler(heading)});
  }

  const MissionData* mission = ThisDrive().currentMissionData.get();
  if (!mission || mission->markerType != MissionMarkerType::Boss || !startingPoint || npcDefaultPlaces.size() < 2)
    return;
  const auto ahead = [&](const Slot& slot) { return glm::dot(heading * vec3(0, 0, 1), slot.position - start); };
  constexpr float level = 0.01f;  // metres: two cars side by side
  const auto front = std::max_element(npcDefaultPlaces.begin(), npcDefaultPlaces.end(),
                                      [&](const Slot& a, const Slot& b) { return ahead(a) + level < ahead(b); });
  std::swap(*front, npcDefaultPlaces.front());
}

// The boss of the first steps is known by his car, any other is the first rival that his mission names.
VKX_AICarController* RacingTrack::Boss() const {
  const MissionData* mission = ThisDrive().currentMissionData.get();
  if (!mission || !IsBoss(mission->markerType)) return nullptr;
  for (const auto& driver : carAIControllers) {
    const VKX_CarControllerV3* car = driver ? driver->Get<VKX_CarControllerV3>() : nullptr;
    if (mission->markerType == MissionMarkerType::Boss || (car && car->carId == tutorialBossCar)) return driver.Get();
  }
  return nullptr;
}

void RacingTrack::TagBosses() {
  const VKX_AICarController* boss = Boss();
  if (!boss) return;
  SpawnUsernameDisplayOnCar(boss->object, Say("BOSS"));
  bossSign = boss->object->GetInChildren<SetUsernameDisplay>();
  bossAway = 0;
}

void RacingTrack::OnUpdate() {
  const VKX_CarControllerV3* player = bossSign ? GameplayManager::PlayersCar() : nullptr;
  if (!player) return;
  constexpr float step = 5, inSight = 30;  // metres: a number that changes in every frame can't be read
  const float away = glm::distance(bossSign->transform->WorldPosition(), player->transform->WorldPosition());
  const int metres = away < inSight ? 0 : int(step * std::round(away / step));
  if (std::exchange(bossAway, metres) != metres) Write(bossSign->distanceText, metres == 0 ? "" : Say("{0} m", metres));
}

std::pair<vec3, quat> RacingTrack::GetGridPosition(int gridIndex) const {
  const quat heading = startingPoint->WorldRotation();
  return {startingPoint->WorldPosition() + heading * GridOffset(level, gridIndex), heading};
}

// Right behind the computer cars.
std::pair<vec3, quat> RacingTrack::GetPlayerGridPosition() const {
  if (!startingPoint) return {vec3(0), quat(1, 0, 0, 0)};
  const size_t rivals = CarManager::Available() ? CarManager::Instance()->npcCars.size() : 0;
  if (rivals) return GetGridPosition(int(rivals));
  return {startingPoint->WorldPosition(), startingPoint->WorldRotation()};
}

void RacingTrack::StartCountDown(int number) {
  if (!startingGate) return OnGameStarts();
  startingGate->object->SetActive(true);
  startingGate->CountDown(number, {this, &RacingTrack::OnGameStarts});
}

void RacingTrack::OnGameStarts() {
  if (AITelemetry* telemetry = AITelemetry::Instance()) telemetry->StartRace();
  RacePace::NewDay();  // before the drivers start: they race in the form of that day
  if (!carAIControllers.empty()) InitializeAudioPriority();
  for (size_t i = 0; i < carAIControllers.size(); ++i) {
    if (!carAIControllers[i]) continue;
    carAIControllers[i]->StartFollowingWayPoints();
    if (auto* layer = carAIControllers[i]->Get<VKX_AIRacingEnhancements>()) {
      layer->SetStartingLaneOffset(int(i));
      layer->StartRacing();
    }
  }
  if (!IsDragTrack()) return;
  if (VKX_CarControllerV3* car = GameplayManager::Instance()->currentCar.Get()) car->ResetVKXArcadeSettings(true);
  for (const auto& car : CarManager::Instance()->npcCars)
    if (car) car->ResetVKXArcadeSettings(true);
}

void RacingTrack::StopCar() {
  if (AITelemetry* telemetry = AITelemetry::Instance()) telemetry->EndRace();
  if (audioManager) audioManager->StopManaging();
  for (const auto& driver : carAIControllers) {
    if (!driver) continue;
    driver->StopCar();
    if (auto* layer = driver->Get<VKX_AIRacingEnhancements>()) layer->StopRacing();
  }
}

void RacingTrack::Reset() {
  for (size_t i = 0; i < carAIControllers.size(); ++i) {
    if (!carAIControllers[i]) continue;
    if (i < npcDefaultPlaces.size())
      carAIControllers[i]->SetCarToPosition(npcDefaultPlaces[i].position, npcDefaultPlaces[i].angles, true);
    if (auto* layer = carAIControllers[i]->Get<VKX_AIRacingEnhancements>()) layer->StopRacing();
  }
  if (wayPointsContainer)
    for (const auto& waypoint : wayPointsContainer->waypoints)
      if (WaypointPassed* marker = waypoint ? waypoint->Get<WaypointPassed>() : nullptr) marker->resetWaypoint();
  for (const auto& props : dynamicTrackObjects)
    if (props) props->Reset();
  if (startingGate) startingGate->Reset();
  ResetLaps();
}

void RacingTrack::ResetGates() {
  for (const auto& gate : floorGates)
    if (gate) gate->Reset();
}

int RacingTrack::FurthestActivatedGate() const {
  int furthest = -1;
  for (const auto& gate : floorGates)
    if (gate && gate->Activated) furthest = std::max(furthest, gate->Value);
  return furthest;
}

// The first of the gates that were touched, whatever its name says.
int RacingTrack::ClosestUnactivatedGate() const {
  constexpr int none = 1000;
  int closest = none;
  for (const auto& gate : floorGates)
    if (gate && gate->Activated) closest = std::min(closest, gate->Value);
  return closest == none ? -1 : closest;
}

void RacingTrack::SpawnUsernameDisplayOnCar(SceneObject* car, const std::string& username) {
  const SceneObject* model = Template::Load("Online/UsernameDisplay");
  if (!model) return;
  SceneObject* display = CopyObject(model);
  display->SetParent(car);
  display->transform->SetPosition({0, 1.5f, 0});
  ShowPart(display->Child("Player"), false);
  ShowPart(display->Child("Rival"), true);
  constexpr float larger = 2;  // than the name of a player
  display->transform->SetScale(display->transform->Scale() * larger);
  constexpr float readable = 11;  // metres
  if (auto* sign = display->Get<FaceCamera>()) sign->shrinksUntil = readable;
  auto* text = display->Get<SetUsernameDisplay>();
  if (!text) return;
  text->SetUsername(username);
  text->usernameText->colour = Theme::ColourNamed("dropOff");
  ShowPart(text->distanceText, true);
}
