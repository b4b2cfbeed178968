// Looks on while any script plays: what the display and the map beside the clock tell a driver must be true.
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

// A tick once somebody is aboard.
bool TicksAreRight(const Drive& drive) {
  if (drive.display.pickUpMissionPanel->Active() != (drive.mission.mType == MissionType::PickUp)) return false;
  const auto ride = std::dynamic_pointer_cast<PassengerMission>(drive.game.RideAhead());
  if (!ride || drive.mission.mType != MissionType::PickUp) return true;
  const bool aboard = ride->missionState == PassengerMission::MissionState::STARTED;
  return drive.display.pickUpToggle->Active() == aboard && !drive.display.dropToggle->Active();
}

// Among obstacles and on ramps nobody looks at it.
bool MapIsThere(const Drive& drive) {
  using enum MissionType;
  const MapController* map = MapController::IfAvailable();
  return map && map->mapDisplay->Active() == !IsOneOf(drive.mission.mType, {Obstacle, FloorJump, DistanceJump});
}

// The map beside the clock, unless it is hidden.
const MapController* ShownMap() {
  const MapController* map = MapController::IfAvailable();
  return map && map->mapDisplay->Active() ? map : nullptr;
}

std::vector<SceneObject*> MarksOn(const MapController& map, std::string_view name) {
  std::vector<SceneObject*> marks = map.mapObjectContainer->object->Children();
  std::erase_if(marks, [&](const SceneObject* mark) { return mark->name != name || !mark->Active(); });
  return marks;
}

// Each has a mark that moves with him.
bool MapMarksRivals(const Drive&) {
  constexpr float moved = 12;  // map units, within a frame
  const MapController* map = ShownMap();
  if (!map) return true;
  const std::vector<SceneObject*> marks = MarksOn(*map, "Opponent");
  const auto& rivals = CarManager::Instance()->npcCars;
  const auto isMarked = [&](const Ref<VKX_CarControllerV3>& rival) {
    const vec3 place = map->getProjectPointOnMap(rival->transform->WorldPosition());
    return std::ranges::any_of(
        marks, [&](const SceneObject* mark) { return glm::distance(mark->transform->Position(), place) < moved; });
  };
  return marks.size() == rivals.size() && std::ranges::all_of(rivals, isMarked);
}

bool MapShowsTheWay(const Drive& drive) {
  constexpr float arrived = 30;  // metres
  const MapController* map = ShownMap();
  const std::optional<vec3> goal = drive.Goal();
  return !map || !goal || glm::distance(*goal, drive.Place()) <= arrived || !MarksOn(*map, "Route").empty();
}

// The mission that he drives, or those that he can choose. Of a ride it shows who waits, and then where he goes.
bool MapMarksMissions(const Drive& drive) {
  constexpr float rim = 130;  // map units from the car
  const MapController* map = ShownMap();
  if (!map) return true;
  const std::vector<SceneObject*> marks = MarksOn(*map, "Target");
  if (marks.size() != (drive.game.currentMission ? 1 : drive.game.missions.size())) return false;
  const auto ride = std::dynamic_pointer_cast<PassengerMission>(drive.game.RideAhead());
  if (!ride) return true;
  const char* icon = ride->missionState == PassengerMission::MissionState::STARTED ? "Goal" : "Waits";
  const vec3 car = map->getProjectPointOnMap(drive.Place());
  return std::ranges::any_of(marks, [&](const SceneObject* mark) {
    const bool inRing = map->closeIconButton->Active() || glm::distance(mark->transform->Position(), car) < rim;
    return inRing && mark->Child(icon)->Active();
  });
}

// --- The display

bool SpeedIsRight(const Drive& drive) {
  constexpr float late = 4;  // mph
  const float shown = float(std::atof(drive.display.speedText->Words().c_str()));
  return drive.display.speedText->object->Active() && drive.display.speedUnit->Words() == "mph" &&
         std::abs(shown - std::abs(drive.car.GetMPHSpeed())) < late;
}

bool RevsAreRight(const Drive& drive) {
  constexpr float late = 0.15f;  // of the whole scale
  return std::abs(drive.display.speedBar->Value() - drive.car.engineRPM / drive.car.maxEngineRPM) < late;
}

bool TankIsRight(const Drive& drive) {
  constexpr float late = 0.1f;  // of a full tank
  const Ref<Slider>& tank = drive.display.nosBar;
  return !tank || !drive.car.nosEnabled || std::abs(tank->Value() - drive.car.NoS / 100) < late;
}

bool ClockIsRight(const Drive& drive) {
  // The clock may be hidden at first, and around the start's gate, as in DrivingHUD::StandsBeforeStart.
  constexpr float begins = 25;  // seconds
  constexpr float grid = 60;    // metres
  const RacingTrack* track = drive.game.CurrentTrack();
  const StartingGate* gate = track ? track->startingGate.Get() : nullptr;
  const bool waits = gate && glm::distance(gate->transform->WorldPosition(), drive.Place()) < grid;
  const bool shown = drive.display.timer->Active() || drive.lasts < begins || waits;
  return shown && drive.display.timeText->Words() == DrivingHUD::ClockText(drive.game.gameTime);
}

// A place is for those who race, laps for those who drive several rounds, and gates are counted among obstacles.
bool CountsWhatMatters(const Drive& drive) {
  const RacingTrack* track = drive.game.CurrentTrack();
  const int laps = track ? track->requiredLaps : 1, lap = track ? std::min(track->playerCurrentLap + 1, laps) : 1;
  const bool races = drive.mission.mType == MissionType::Race && !drive.mission.npcCarIds.empty();
  return IsShown(drive.display.racePositionPanel) == races && IsShown(drive.display.lapTracking) == (laps > 1) &&
         (laps == 1 || drive.display.lapCounterText->Words().ends_with(fmt::format("{}/{}", lap, laps))) &&
         IsShown(drive.display.waypointTracking) == (drive.mission.mType == MissionType::Obstacle);
}

bool NobodyIsSentBackWithoutReason(const Drive& drive) {
  const WayPointTracker* tracker = drive.car.Get<WayPointTracker>();
  return !IsShown(drive.display.wrongWaySign) || (tracker && tracker->wrongWay);
}

bool SignalIsGone(const Drive&) { return !CanvasManager::Instance()->countDownText->Speaks(); }

// In a race everybody knows it.
bool ObjectiveIsThere(const Drive& drive) {
  const std::string objective = drive.game.GetMissionObjective();
  return drive.mission.mType == MissionType::Race || (drive.display.objectivePanel->Active() == !objective.empty() &&
                                                      drive.display.objectiveText->Words() == objective);
}

constexpr RuleOfRoad rulesOfDisplay[] = {
    {"the ticks for the passenger are wrong", 3, TicksAreRight},
    {"the map beside the clock is wrong", 2, MapIsThere, true},
    {"the map does not mark the rivals", 3, MapMarksRivals},
    {"the map does not show the way", 3, MapShowsTheWay},
    {"the map does not mark the missions, or the passenger", 3, MapMarksMissions},
    {"the speed that is shown is wrong", 1, SpeedIsRight, true},
    {"the revs are shown wrong", 1, RevsAreRight},
    {"the tank of the nitro is shown wrong", 1, TankIsRight},
    {"the clock is wrong", 1, ClockIsRight},
    {"place, laps or gates are missing or wrong", 2, CountsWhatMatters},
    {"he is told that he drives the wrong way", 1, NobodyIsSentBackWithoutReason},
    {"the signal of the start stays", 5, SignalIsGone},
    {"the objective is missing or wrong", 3, ObjectiveIsThere},
};

}  // namespace

std::span<const RuleOfRoad> RulesOfDisplay() { return rulesOfDisplay; }
