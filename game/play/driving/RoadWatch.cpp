// Looks on while any script plays: on the road a player sees and hears what the game does, and in each place its music.
// A fault has to last, so that nothing that moves or fades counts.
#include "engine/draw/Camera.h"
#include "engine/draw/LineRenderer.h"
#include "engine/draw/Sprites.h"
#include "engine/draw/View.h"
#include "engine/platform/Screen.h"
#include "engine/play/PlayWatch.h"
#include "engine/sound/EngineSound.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/people/PedestrianObject.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/FaceCamera.h"
#include "game/driving/gameplay/FadeCamera.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/gameplay/passengers/Passenger.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/Pickup.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/hud/FadeOutText.h"
#include "game/driving/screens/hud/controls/VKX_UIController.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/shared/core/audio/AudioManager.h"

namespace {

struct Drive {
  GameplayManager& game;
  VKX_CarControllerV3& car;
  const MissionData& mission;
  const DrivingHUD& display;
  float lasts;  // seconds since the player may drive

  vec3 Place() const { return car.transform->WorldPosition(); }
};

// --- Sounds

bool HearsOnly(std::string_view wanted) {
  const AudioManager* audio = AudioManager::instance.Get();
  if (!audio || audio->MuteMusic()) return true;
  return std::ranges::all_of(audio->joinedAudioArray, [&](const AudioFile& file) {
    const bool plays = file.source && file.source->Playing();
    return !file.audioName.ends_with("_Music") || plays == (file.audioName == wanted);
  });
}

bool EngineIsHeard(const Drive& drive) {
  const EngineSound* engine = drive.car.object->GetInChildren<EngineSound>();
  const float revs = drive.car.engineRPM;
  const auto loud = [](const SoundSource* loop) { return loop->Playing() && loop->volume > 0.1f; };
  return engine && engine->running && engine->rpm > 0.8f * revs && engine->rpm < 1.25f * revs &&
         std::ranges::any_of(engine->object->AllInChildren<SoundSource>(), loud);
}

// However often he has been in the garage, where the city sleeps.
bool StreetIsHeard(const Drive&) {
  const AudioManager* audio = AudioManager::instance.Get();
  return !audio || audio->MuteSFX() ||
         Sound::Heard(View::environment.lamps ? "places/street_night" : "places/street_day");
}

// --- The picture

bool SeesTheRoad(const Drive&) { return View::ShowsWorld() && !LevelManager::Instance()->Covered(); }

bool NothingIsBlack(const Drive& drive) {
  const FadeCamera* fade = drive.game.introFade.Get();
  return View::fade.a < 0.5f && !(fade && fade->cover && fade->cover->alpha > 0.5f);
}

// He begins by day, unless the mission or its course has a light of its own. Later a script may choose another one.
// Shadows follow him, too.
bool LightIsOfTheStreet(const Drive& drive) {
  constexpr float begins = 4;  // seconds
  const RacingTrack* track = drive.game.CurrentTrack();
  std::string light = drive.mission.light;
  if (light.empty()) light = track && !track->light.empty() ? track->light : "day";
  const std::string& now = View::environment.name;
  return View::shadows && (drive.lasts > begins ? now != "garage" : now == light);
}

// The one that he left in the garage, unless the mission lends him another.
bool CarIsHis(const Drive& drive) {
  const float own = float(PlayerInfo::Instance()->CurrentCarId());
  if (drive.car.carId != int(drive.mission.Condition(ConditionType::PlayerCarId, own))) return false;
  const auto* body = drive.car.object->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include);
  const Skins::SkinInfo* chosen = Skins::SkinDb::Instance()->GetSelectedSkinByCarID(drive.car.carId);
  return !body || !body->paint || !chosen || !chosen->material || body->paint->path == chosen->material->path;
}

// Behind the car, unless he has chosen another view.
bool CameraFollows(const Drive& drive) {
  const VKX_Camera* rig = CarManager::Instance()->carCam.Get();
  if (!rig || !rig->isRendering || rig->playerCar != &drive.car) return false;
  if (rig->cameraMode != CameraMode::TPS) return rig->cameraMode == CameraMode(rig->cameraSwitchCount);
  const Camera* eye = Camera::Main();
  const vec3 car = eye ? eye->transform->FromWorld(drive.Place()) : vec3(0);
  return car.z > 1 && car.z < 15 && std::abs(car.x) < car.z && std::abs(car.y) < car.z;
}

bool WheelsTurn(const Drive& drive) {
  static quat before(1, 0, 0, 0);
  const quat now = drive.car.FrontLeftWheelTransform->transform->Rotation();
  return std::exchange(before, now) != now || drive.car.speed < 20;
}

// Headlights by night, and red ones that are brighter while he brakes.
bool LampsShine(const Drive& drive) {
  const SceneObject* body = drive.car.object->Child("chassis")->Child("Body");
  const MeshRenderer& lamps = *body->Get<MeshRenderer>();
  const bool on = View::environment.lamps || drive.car.lowBeamHeadLightsOn || drive.car.highBeamHeadLightsOn;
  const float brake = drive.car._brakeInput();
  const bool bright = lamps.values1.x > 3, softly = brake > 0.05f && brake < 0.5f;
  return (lamps.values0.w > 1) == on && (softly || bright == (brake >= 0.5f));
}

// Below the car lies its shadow, and by night the light of its lamps before it.
bool DarkensAndLightsTheRoad(const Drive& drive) {
  const Camera* eye = Camera::Main();
  if (!eye || drive.car.object->Child("chassis")->Child("Body")->Get<MeshRenderer>()->hidden) return true;
  std::vector<DrawInstance> shadows, beams;
  GroundShadow::Collect(eye->transform->WorldPosition(), shadows, beams);
  const auto belongsToCar = [&](const DrawInstance& one) {
    return glm::distance(vec3(one.row0.w, one.row1.w, one.row2.w), drive.Place()) < 1;
  };
  return std::ranges::any_of(shadows, belongsToCar) &&
         (!View::environment.lamps || std::ranges::any_of(beams, belongsToCar));
}

// Keys press the buttons for fingers, too. One that was only tapped does not count.
bool ObeysHisHands(const Drive& drive) {
  const auto held = [](const SceneObject* button) {
    const VKX_UIController* control = button ? button->Get<VKX_UIController>() : nullptr;
    return control ? control->input : 0;
  };
  const float turn = held(drive.display.steeringRight.Get()) - held(drive.display.steeringLeft.Get());
  const bool turns = std::abs(turn) < 0.9f || drive.car.steerInput * turn > 0;
  return turns && (held(drive.display.gasImage.Get()) < 0.9f || drive.car.gasInput > 0.5f) &&
         (held(drive.display.brakeImage.Get()) < 0.9f || drive.car.brakeInput > 0.5f);
}

// --- The way

std::optional<vec3> Goal(const Drive& drive) {
  if (const auto ride = drive.game.RideAhead()) return ride->GetTargetPoint();
  const MapController* map = MapController::IfAvailable();
  if (drive.mission.mType == MissionType::FreeRoam) {
    const std::optional<vec3> pin = map ? map->CustomGpsPin() : std::nullopt;
    return pin ? ground::OnMesh(*pin, Navigation::anyDistance) : std::nullopt;
  }
  const RacingTrack* track = drive.game.CurrentTrack();
  const bool led = IsOneOf(drive.mission.mType, {MissionType::Race, MissionType::Speed});
  return led && track && track->goalPoint ? std::optional(track->goalPoint->WorldPosition()) : std::nullopt;
}

bool LineLeadsToTheGoal(const Drive& drive) {
  constexpr float near = 15;  // metres: a pin or a passenger may be beside the street
  const std::optional<vec3> goal = Goal(drive);
  const LineRenderer* line = drive.car.object->GetInChildren<LineRenderer>();
  if (!goal) return true;
  if (!line || !line->Enabled() || line->Points().empty()) return glm::distance(*goal, drive.Place()) < near;
  const vec3 apart = line->Points().back() - *goal;
  return glm::length(vec2(apart.x, apart.z)) < near;
}

bool SomebodyWaits(const Drive& drive) {
  const auto ride = std::dynamic_pointer_cast<PassengerMission>(drive.game.RideAhead());
  if (!ride) return true;
  if (ride->missionState == PassengerMission::MissionState::STARTED) return ride->goal && ride->goal->object->Active();
  return ride->start && ride->start->object->Active() && ride->start->person && ride->start->person->object->Active();
}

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

// Each rival has a mark that moves with him. The way to the goal is drawn, and of a ride who waits, or where he goes.
bool MapMarksTheOthers(const Drive& drive) {
  constexpr float moved = 12, rim = 130;  // map units: within a frame, from the car
  constexpr float arrived = 30;           // metres
  const MapController* map = MapController::IfAvailable();
  if (!map || !map->mapDisplay->Active()) return true;
  const auto marks = [map](std::string_view name) {
    std::vector<SceneObject*> all = map->mapObjectContainer->object->Children();
    std::erase_if(all, [&](const SceneObject* mark) { return mark->name != name || !mark->Active(); });
    return all;
  };
  const std::vector<SceneObject*> opponents = marks("Opponent"), targets = marks("Target");
  const auto& rivals = CarManager::Instance()->npcCars;
  const auto isMarked = [&](const Ref<VKX_CarControllerV3>& rival) {
    const vec3 place = map->getProjectPointOnMap(rival->transform->WorldPosition());
    return std::ranges::any_of(
        opponents, [&](const SceneObject* mark) { return glm::distance(mark->transform->Position(), place) < moved; });
  };
  if (opponents.size() != rivals.size() || !std::ranges::all_of(rivals, isMarked)) return false;
  if (targets.size() != (drive.game.currentMission ? 1 : drive.game.missions.size())) return false;

  const std::optional<vec3> goal = Goal(drive);
  if (goal && glm::distance(*goal, drive.Place()) > arrived && marks("Route").empty()) return false;
  const auto ride = std::dynamic_pointer_cast<PassengerMission>(drive.game.RideAhead());
  const char* icon = ride && ride->missionState == PassengerMission::MissionState::STARTED ? "Goal" : "Waits";
  const vec3 car = map->getProjectPointOnMap(drive.Place());
  return !ride || std::ranges::any_of(targets, [&](const SceneObject* mark) {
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
  return std::abs(drive.display.speedBar->Value() - drive.car.engineRPM / drive.car.maxEngineRPM) < 0.15f;
}

bool TankIsRight(const Drive& drive) {
  const Ref<Slider>& tank = drive.display.nosBar;
  return !tank || !drive.car.nosEnabled || std::abs(tank->Value() - drive.car.NoS / 100) < 0.1f;
}

bool ClockIsRight(const Drive& drive) {
  constexpr float grid = 25;  // seconds in which he has left it; before, its gate is behind the clock
  const bool shown = drive.display.timer->Active() || drive.lasts < grid;
  return shown && drive.display.timeText->Words() == DrivingHUD::ClockText(drive.game.gameTime);
}

// A place is for those who race, laps for those who drive several rounds, and gates are counted among obstacles.
bool CountsWhatMatters(const Drive& drive) {
  const RacingTrack* track = drive.game.CurrentTrack();
  const bool races = drive.mission.mType == MissionType::Race && !drive.mission.npcCarIds.empty();
  return IsShown(drive.display.racePositionPanel) == races &&
         IsShown(drive.display.lapTracking) == (track && track->requiredLaps > 1) &&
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

// Who has nobody to beat reads no place, and who has one lap to drive no number of it.
bool PlaceAndLapsAreRight(const Drive& drive) {
  const RacingTrack* track = drive.game.CurrentTrack();
  const int laps = track ? track->requiredLaps : 1, lap = track ? std::min(track->playerCurrentLap + 1, laps) : 1;
  return drive.display.racePositionPanel->Active() == !CarManager::Instance()->npcCars.empty() &&
         drive.display.lapTracking->Active() == (laps > 1) &&
         (laps == 1 || drive.display.lapCounterText->Words().ends_with(fmt::format("{}/{}", lap, laps)));
}

// --- What the drive before may have left

bool OnlyHisCourseIsThere(const Drive& drive) {
  const RacingTrack* his = drive.game.CurrentTrack();
  return std::ranges::all_of(FindAll<RacingTrack>(), [his](const RacingTrack* track) { return track == his; });
}

// Cars, people who wait for a ride, what can be found in free roam, and the buttons for live races.
bool NobodyElsesThingsAreThere(const Drive& drive) {
  const MissionType type = drive.mission.mType;
  const auto& finds = drive.game.freeRoamMode;
  return FindAll<VKX_CarControllerV3>().size() == 1 + CarManager::Instance()->npcCars.size() &&
         (IsOneOf(type, {MissionType::PickUp, MissionType::Taxi}) || FindAll<Pickup>().empty()) &&
         (!finds || finds->object->Active() == (type == MissionType::FreeRoam)) &&
         std::ranges::none_of(drive.display.freeRoamSpecificUI, &IsShown<SceneObject>);
}

// --- Others

// All of them set off. Later one may stand at a wall.
bool RivalsDrive(const Drive& drive) {
  constexpr float slow = 10, begins = 15;  // km/h, seconds
  const auto& rivals = CarManager::Instance()->npcCars;
  const auto drives = [](const auto& rival) { return rival && rival->speed > slow; };
  if (rivals.empty() || drive.mission.mType != MissionType::Race) return true;
  return drive.lasts < begins ? std::ranges::all_of(rivals, drives) : std::ranges::any_of(rivals, drives);
}

template <class T>
bool AreNear(vec3 place, float metres) {
  return std::ranges::any_of(
      FindAll<T>(), [&](const T* one) { return glm::distance(one->transform->WorldPosition(), place) < metres; });
}

// A name above a car is turned to whoever looks at it.
bool NamesAreReadable(const Drive& drive) {
  constexpr float near = 60;  // metres
  const Camera* eye = Camera::Main();
  return !eye || std::ranges::all_of(FindAll<FaceCamera>(), [&](const FaceCamera* name) {
    const vec3 place = name->transform->WorldPosition();
    return glm::distance(place, drive.Place()) > near || !PlayersView::Sees(place) ||
           glm::dot(name->transform->Forward(), eye->transform->Forward()) > 0.8f;
  });
}

// Where the mission asks for it, unless the settings save work.
bool TrafficIsThere(const Drive& drive) {
  constexpr float around = 400;  // metres
  const bool wanted = drive.mission.Condition(ConditionType::Traffic) > 0;
  return AreNear<TrafficSystemVehicle>(drive.Place(), around) ==
         (wanted && PlayerInfo::Instance()->userData->GraphicSetting() >= 1);
}

// Somewhere in the city one has always just changed.
bool LightsChange(const Drive&) {
  constexpr float longest = 25;  // seconds
  return std::ranges::any_of(FindAll<TrafficSystemTrafficLight>(),
                             [](const auto* light) { return light->SecondsInStatus() < longest; });
}

bool PeopleAreThere(const Drive& drive) {
  constexpr float around = 200;  // metres
  return AreNear<PedestrianObject>(drive.Place(), around);
}

struct Rule {
  const char* fault;
  float patience;  // seconds
  bool (*holds)(const Drive& drive);
};

constexpr Rule rules[] = {
    {"the engine's note does not follow the engine", 1, EngineIsHeard},
    {"the street is silent", 3, StreetIsHeard},
    {"the road can't be seen", 3, SeesTheRoad},
    {"the picture stays black", 3, NothingIsBlack},
    {"the street has the light of another place", 2, LightIsOfTheStreet},
    {"it is not the car that he chose, or not its paint", 2, CarIsHis},
    {"the camera is not behind the car", 2, CameraFollows},
    {"the wheels don't turn", 1, WheelsTurn},
    {"the car does not obey", 0.7f, ObeysHisHands},
    {"the lamps of the car are wrong", 1, LampsShine},
    {"the car has no shadow, or its lamps light nothing", 1, DarkensAndLightsTheRoad},
    {"the line on the road leads elsewhere", 2, LineLeadsToTheGoal},
    {"nobody waits at the goal of the line", 2, SomebodyWaits},
    {"the ticks for the passenger are wrong", 3, TicksAreRight},
    {"the map beside the clock is wrong", 2, MapIsThere},
    {"the map does not mark rivals, way or passenger", 3, MapMarksTheOthers},
    {"the speed that is shown is wrong", 1, SpeedIsRight},
    {"the revs are shown wrong", 1, RevsAreRight},
    {"the tank of the nitro is shown wrong", 1, TankIsRight},
    {"the clock is wrong", 1, ClockIsRight},
    {"place, laps or gates are missing, or are those of another mission", 3, CountsWhatMatters},
    {"he is told that he drives the wrong way", 1, NobodyIsSentBackWithoutReason},
    {"the signal of the start stays", 5, SignalIsGone},
    {"the objective is missing or wrong", 3, ObjectiveIsThere},
    {"place or laps are shown wrong", 2, PlaceAndLapsAreRight},
    {"the gates of another course are there", 3, OnlyHisCourseIsThere},
    {"something of the drive before is there", 3, NobodyElsesThingsAreThere},
    {"the rivals stand", 8, RivalsDrive},
    {"the names above cars are turned away", 1, NamesAreReadable},
    {"the traffic is missing, or should be", 10, TrafficIsThere},
    {"the pavements are empty", 10, PeopleAreThere},
    {"the traffic lights stay as they are", 3, LightsChange},
};

// Of these, what also holds in a city of friends. The road itself may take long there where few frames are drawn: after
// a lost line he drives on before its first picture is done.
bool HoldsAmongFriends(const Rule& rule) {
  return IsOneOf(rule.holds, {EngineIsHeard, NothingIsBlack, CameraFollows, WheelsTurn, ObeysHisHands, LampsShine,
                              DarkensAndLightsTheRoad, MapIsThere, SpeedIsRight, CarIsHis, OnlyHisCourseIsThere});
}

bool MusicIsOfThePlace(GameState state) {
  if (state == GameState::IN_GARAGE) return HearsOnly("Menu_Music");
  if (state == GameState::IN_MISSION_SCREEN) return HearsOnly("Map_Music");
  return state != GameState::IN_PLAYING || HearsOnly("Drive_Music");
}

// Beside a result the car is shown, from wherever there is room.
bool PosesBesideResult(const GameplayManager& game) {
  const Camera* eye = Camera::Main();
  const VKX_CarControllerV3* car = game.currentCar.Get();
  if (!IsOneOf(game.gameState, {GameState::MISSION_SUCCESS, GameState::MISSION_FAIL}) || !car || !eye) return true;
  const vec3 place = eye->transform->FromWorld(car->transform->WorldPosition());
  return place.z > 2 && place.z < 14 && place.x < -0.5f;
}

// The first steps show and hide things of their own.
bool Usual(const GameplayManager& game) { return GameplayManager::IsTutorialShown() && game.currentMissionData; }

const PlayWatch roadWatch({.every = 0.25f}, [](float passed) {
  static float lasts = 0;
  GameplayManager* game = GameplayManager::IfAvailable();
  if (!game) return;
  // The result of a live race lies over a road that he still drives on.
  const bool result = game->gameState == GameState::IN_PLAYING && Find<PopupMissionEnd>();
  if (!result && !MusicIsOfThePlace(game->gameState)) Complain("the music is that of another place", 1.5f);

  const bool alone = !game->currentMissionData || !game->currentMissionData->IsMultiplayer;
  if (alone && Usual(*game) && !Screen::Upright() && !PosesBesideResult(*game))
    Complain("the car is not shown beside the result", 2.5f);
  VKX_CarControllerV3* car = game->currentCar.Get();
  const bool onRoad = game->gameState == GameState::IN_PLAYING && car && Time::scale == 1 && !result &&
                      !GoalLine::raceFinishProcessing && CanvasManager::Instance()->DrivingHUD()->object->Active() &&
                      Usual(*game);
  // Somebody who gets in, or a race that is about to begin, holds it only for a moment.
  const bool waits = car && car->liveRaceStatus == LiveRaceStatus::Matched;
  if (onRoad && !car->canControl && !waits && (alone || VKX_PhotonManager::InRoom())) Complain("the car is held", 7);
  lasts = onRoad && car->canControl ? lasts + passed : 0;
  if (lasts == 0) return;
  const Drive drive{*game, *car, *game->currentMissionData, *CanvasManager::Instance()->DrivingHUD(), lasts};
  for (const Rule& rule : rules)
    if ((alone || HoldsAmongFriends(rule)) && !rule.holds(drive)) Complain(rule.fault, rule.patience);
});

}  // namespace
