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

constexpr int tutorialBossCar = 72;    // its id in CarData.json; MissionData.json lists it among the rivals
constexpr float rivalOffset = 2.4f;    // metres to the side, for rivals without a grid slot in content
constexpr float wallClearance = 2.4f;  // metres
// Metres from a waypoint within which a rival has passed it; see AiPath.cpp
constexpr int dragPassRadius = 28;  // has no effect, because rivals ignore it in drag races
constexpr int passRadius = 14;      // a lower value would change nothing

vec3 GridOffset(int track, int slot, float aside = TrackData::gridAside) {
  const vec2 at = TrackData::GridSlot(track, slot, aside);
  return {at.x, TrackData::aboveRoad, at.y};
}

}  // namespace

bool RacingTrack::IsDragLevel(int level) { return TrackData::IsDrag(level); }

// The props along the course are loaded once, and are shown and hidden with the track.
void RacingTrack::OnEnable() {
  const MissionData* mission = ThisDrive().currentMissionData.get();
  lightNow = mission && !mission->light.empty() ? mission->light : light;
  if (!lightNow.empty()) {
    lightBefore = View::environment.name;
    View::SetEnvironment(lightNow);
  }
  if (loadedDressing || dressing.empty()) return;
  if (const SceneObject* model = Template::Load(dressing)) {
    loadedDressing = CopyObject(model);
    loadedDressing->SetParent(object);
    for (Gate* gate : loadedDressing->AllInChildren<Gate>()) floorGates.push_back(gate);
    if (startingGate) startingGate->AttachOverhead(loadedDressing->Child("StartGate"));
    if (GoalLine* line = goalPoint ? goalPoint->Get<GoalLine>() : nullptr)
      line->AttachOverhead(loadedDressing->Child("FinishGate"));
  }
}

// Restores the previous environment, unless another one has been set in the meantime.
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
    // No sensor reads these three lengths. How far drivers look ahead is set in AiSensors.cpp.
    driver->wideRayLength = 14;
    driver->tightRayLength = 18;
    driver->sideRayLength = 3;
    driver->smoothedSteer = true;

    VKX_AIRacingEnhancements* enhancements = car->Get<VKX_AIRacingEnhancements>();
    if (!enhancements) enhancements = car->object->Add<VKX_AIRacingEnhancements>();
    enhancements->finishGoalTransform = goalPoint;
    enhancements->isDragRace = driver->isDragRace;
    enhancements->isCircuitLoop = driver->isCircuitLoop;
    carAIControllers.push_back(driver);
  }
  InitializeAIEnhancements();

  LayGridSlots();
  for (size_t i = 0; i < carAIControllers.size(); ++i) {
    VKX_AICarController& driver = *carAIControllers[i];
    if (i < npcGridSlots.size())
      driver.SetCarToPosition(npcGridSlots[i].position, npcGridSlots[i].angles, /*hardStop*/ true);
    if (wayPointsContainer) driver.waypointsContainer = wayPointsContainer;
  }
  TagBosses();
}

// Uses the slots from content first, then further ones of the starting grid. A boss starts in the front row.
void RacingTrack::LayGridSlots() {
  npcGridSlots.clear();
  for (const auto& point : npcStartPoints)
    if (point) npcGridSlots.push_back({point->transform->WorldPosition(), ToEuler(point->transform->WorldRotation())});

  const vec3 start = startingPoint ? startingPoint->WorldPosition() : vec3(0);
  const quat heading = startingPoint ? startingPoint->WorldRotation() : quat(1, 0, 0, 0);
  while (npcGridSlots.size() < carAIControllers.size()) {
    vec3 position = start + heading * GridOffset(level, int(npcGridSlots.size()), rivalOffset);
    if (!IsDragTrack())
      position = VKX_AICarController::EnsureStreetWallClearance(position, heading * vec3(0, 0, 1), wallClearance);
    npcGridSlots.push_back({position, ToEuler(heading)});
  }

  const MissionData* mission = ThisDrive().currentMissionData.get();
  if (!mission || mission->markerType != MissionMarkerType::Boss || !startingPoint || npcGridSlots.size() < 2) return;
  const auto ahead = [&](const Slot& slot) { return glm::dot(heading * vec3(0, 0, 1), slot.position - start); };
  constexpr float sideBySide = 0.01f;  // metres; a smaller distance doesn't put a car ahead
  const auto front = std::max_element(npcGridSlots.begin(), npcGridSlots.end(),
                                      [&](const Slot& a, const Slot& b) { return ahead(a) + sideBySide < ahead(b); });
  std::swap(*front, npcGridSlots.front());
}

// The tutorial boss is recognised by its car. Any other boss is the first rival that its mission lists.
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
  bossDistance = 0;
}

void RacingTrack::OnUpdate() {
  const VKX_CarControllerV3* player = bossSign ? GameplayManager::PlayersCar() : nullptr;
  if (!player) return;
  // The distance is rounded, because a number that changes in every frame can't be read.
  constexpr float step = 5;           // metres
  constexpr float hiddenWithin = 30;  // metres; no distance is shown to a boss closer than this
  const float away = glm::distance(bossSign->transform->WorldPosition(), player->transform->WorldPosition());
  const int metres = away < hiddenWithin ? 0 : int(step * std::round(away / step));
  if (metres == bossDistance) return;
  bossDistance = metres;
  SetText(bossSign->distanceText, metres == 0 ? "" : Say("{0} m", metres));
}

std::pair<vec3, quat> RacingTrack::GetGridPosition(int gridIndex) const {
  const quat heading = startingPoint->WorldRotation();
  return {startingPoint->WorldPosition() + heading * GridOffset(level, gridIndex), heading};
}

// The first free slot of the grid: beside the last rival if their number is odd, otherwise in the next row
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
  RacePace::NewDay();  // before the rivals start, because it decides their form
  if (!carAIControllers.empty()) InitializeAudioPriority();
  for (size_t i = 0; i < carAIControllers.size(); ++i) {
    if (!carAIControllers[i]) continue;
    carAIControllers[i]->StartFollowingWayPoints();
    if (auto* enhancements = carAIControllers[i]->Get<VKX_AIRacingEnhancements>()) {
      enhancements->SetStartingLaneOffset(int(i));
      enhancements->StartRacing();
    }
  }
  if (!IsDragTrack()) return;
  // In drag races, cars use the tyres and gearbox of their own templates.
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
    if (auto* enhancements = driver->Get<VKX_AIRacingEnhancements>()) enhancements->StopRacing();
  }
}

void RacingTrack::Reset() {
  for (size_t i = 0; i < carAIControllers.size(); ++i) {
    if (!carAIControllers[i]) continue;
    if (i < npcGridSlots.size())
      carAIControllers[i]->SetCarToPosition(npcGridSlots[i].position, npcGridSlots[i].angles, /*hardStop*/ true);
    if (auto* enhancements = carAIControllers[i]->Get<VKX_AIRacingEnhancements>()) enhancements->StopRacing();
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
  constexpr float signScale = 2;  // compared with a player's name
  display->transform->SetScale(display->transform->Scale() * signScale);
  constexpr float readableDistance = 11;  // metres
  if (auto* facing = display->Get<FaceCamera>()) facing->shrinksUntil = readableDistance;
  auto* sign = display->Get<SetUsernameDisplay>();
  if (!sign) return;
  sign->SetUsername(username);
  sign->usernameText->colour = Theme::ColourNamed("dropOff");
  ShowPart(sign->distanceText, true);
}
