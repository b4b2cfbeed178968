// Checks during play scripts that the HUD and the minimap are right.
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/missions/track/StartingGate.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/FadeOutText.h"
#include "game/play/driving/RoadWatch.h"

namespace {

// The pick-up is ticked off while the passenger is in the car, the drop-off only for a moment afterwards.
bool TicksAreRight(const Drive& drive) {
  const bool isPickUp = drive.mission.mType == MissionType::PickUp;
  if (drive.hud.pickUpMissionPanel->Active() != isPickUp) return false;
  const auto ride = std::dynamic_pointer_cast<PassengerMission>(drive.game.CurrentRide());
  if (!isPickUp || !ride) return true;
  const bool aboard = ride->missionState == PassengerMission::MissionState::STARTED;
  return drive.hud.pickUpToggle->Active() == aboard && !drive.hud.dropToggle->Active();
}

bool MapIsThere(const Drive& drive) {
  using enum MissionType;
  const MapController* map = MapController::IfAvailable();
  const bool mustBeHidden = IsOneOf(drive.mission.mType, {Obstacle, FloorJump, DistanceJump});
  return map && map->mapDisplay->Active() != mustBeHidden;
}

// Null while the minimap is hidden.
const MapController* ShownMap() {
  const MapController* map = MapController::IfAvailable();
  return map && map->mapDisplay->Active() ? map : nullptr;
}

std::vector<SceneObject*> MarkersOn(const MapController& map, std::string_view name) {
  std::vector<SceneObject*> markers = map.mapObjectContainer->object->Children();
  std::erase_if(markers, [&](const SceneObject* marker) { return marker->name != name || !marker->Active(); });
  return markers;
}

bool MapShowsRivals(const Drive&) {
  constexpr float tolerance = 12;  // map units; a marker may be a frame behind its car
  const MapController* map = ShownMap();
  if (!map) return true;
  const std::vector<SceneObject*> markers = MarkersOn(*map, "Opponent");
  const auto& rivals = CarManager::Instance()->npcCars;
  const auto isMarked = [&](const Ref<VKX_CarControllerV3>& rival) {
    const vec3 position = map->getProjectPointOnMap(rival->transform->WorldPosition());
    return std::ranges::any_of(markers, [&](const SceneObject* marker) {
      return glm::distance(marker->transform->Position(), position) < tolerance;
    });
  };
  return markers.size() == rivals.size() && std::ranges::all_of(rivals, isMarked);
}

bool MapShowsRoute(const Drive& drive) {
  constexpr float arrivalDistance = 30;  // metres
  const MapController* map = ShownMap();
  const std::optional<vec3> goal = drive.Goal();
  if (!map || !goal || glm::distance(*goal, drive.Place()) <= arrivalDistance) return true;
  return !MarkersOn(*map, "Route").empty();
}

// The map marks the current mission, or all that can be chosen. For a ride: the passenger, then the destination.
bool MapShowsMissions(const Drive& drive) {
  constexpr float minimapRadius = 130;  // map units
  const MapController* map = ShownMap();
  if (!map) return true;
  const std::vector<SceneObject*> markers = MarkersOn(*map, "Target");
  if (markers.size() != (drive.game.currentMission ? 1 : drive.game.missions.size())) return false;
  const auto ride = std::dynamic_pointer_cast<PassengerMission>(drive.game.CurrentRide());
  if (!ride) return true;
  const char* icon = ride->missionState == PassengerMission::MissionState::STARTED ? "Goal" : "Waits";
  const vec3 car = map->getProjectPointOnMap(drive.Place());
  const bool fullMap = map->closeIconButton->Active();
  return std::ranges::any_of(markers, [&](const SceneObject* marker) {
    const bool isVisible = fullMap || glm::distance(marker->transform->Position(), car) < minimapRadius;
    return isVisible && marker->Child(icon)->Active();
  });
}

// --- The HUD

bool SpeedIsRight(const Drive& drive) {
  constexpr float lag = 4;  // mph
  const float shown = float(std::atof(drive.hud.speedText->Words().c_str()));
  return drive.hud.speedText->object->Active() && drive.hud.speedUnit->Words() == "mph" &&
         std::abs(shown - std::abs(drive.car.GetMPHSpeed())) < lag;
}

bool RevsAreRight(const Drive& drive) {
  constexpr float lag = 0.15f;  // fraction of the whole scale
  return std::abs(drive.hud.speedBar->Value() - drive.car.engineRPM / drive.car.maxEngineRPM) < lag;
}

bool NitroIsRight(const Drive& drive) {
  constexpr float lag = 0.1f;  // fraction of a full tank
  const Ref<Slider>& tank = drive.hud.nosBar;
  return !tank || !drive.car.nosEnabled || std::abs(tank->Value() - drive.car.NoS / 100) < lag;
}

bool ClockIsRight(const Drive& drive) {
  // The clock may be hidden at first, and near the starting gate, as in DrivingHUD.cpp.
  constexpr float hiddenAtFirst = 25;  // seconds
  constexpr float gridZone = 60;       // metres
  const RacingTrack* track = drive.game.CurrentTrack();
  const StartingGate* gate = track ? track->startingGate.Get() : nullptr;
  const bool atStart = gate && glm::distance(gate->transform->WorldPosition(), drive.Place()) < gridZone;
  const bool mayBeHidden = drive.duration < hiddenAtFirst || atStart;
  return (drive.hud.timer->Active() || mayBeHidden) &&
         drive.hud.timeText->Words() == DrivingHUD::ClockText(drive.game.gameTime);
}

// The player's place is shown in races against rivals, the lap if there are several, gates in obstacle missions.
bool CountersAreRight(const Drive& drive) {
  const RacingTrack* track = drive.game.CurrentTrack();
  const int laps = track ? track->requiredLaps : 1;
  const int lap = track ? std::min(track->playerCurrentLap + 1, laps) : 1;
  const bool againstRivals = drive.mission.mType == MissionType::Race && !drive.mission.npcCarIds.empty();
  return IsShown(drive.hud.racePositionPanel) == againstRivals && IsShown(drive.hud.lapTracking) == (laps > 1) &&
         (laps == 1 || drive.hud.lapCounterText->Words().ends_with(fmt::format("{}/{}", lap, laps))) &&
         IsShown(drive.hud.waypointTracking) == (drive.mission.mType == MissionType::Obstacle);
}

bool WrongWaySignIsRight(const Drive& drive) {
  const WayPointTracker* tracker = drive.car.Get<WayPointTracker>();
  return !IsShown(drive.hud.wrongWaySign) || (tracker && tracker->wrongWay);
}

bool StartSignalIsGone(const Drive&) { return !CanvasManager::Instance()->countDownText->IsShowingText(); }

bool ObjectiveIsThere(const Drive& drive) {
  if (drive.mission.mType == MissionType::Race) return true;  // may be hidden
  const std::string objective = drive.game.GetMissionObjective();
  return drive.hud.objectivePanel->Active() == !objective.empty() && drive.hud.objectiveText->Words() == objective;
}

// fault, patience, rule, and whether it applies with other players, too
constexpr RoadRule displayRules[] = {
    {"the ticks for the passenger are wrong", 3, TicksAreRight},
    {"the map beside the clock is wrong", 2, MapIsThere, true},
    {"the map does not mark the rivals", 3, MapShowsRivals},
    {"the map does not show the way", 3, MapShowsRoute},
    {"the map does not mark the missions, or the passenger", 3, MapShowsMissions},
    {"the speed that is shown is wrong", 1, SpeedIsRight, true},
    {"the revs are shown wrong", 1, RevsAreRight},
    {"the tank of the nitro is shown wrong", 1, NitroIsRight},
    {"the clock is wrong", 1, ClockIsRight},
    {"place, laps or gates are missing or wrong", 2, CountersAreRight},
    {"the player is told that they are driving the wrong way", 1, WrongWaySignIsRight},
    {"the signal of the start stays", 5, StartSignalIsGone},
    {"the objective is missing or wrong", 3, ObjectiveIsThere},
};

}  // namespace

std::span<const RoadRule> DisplayRules() { return displayRules; }
