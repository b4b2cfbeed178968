// Looks on while any script plays: on the road a player sees and hears what the game does, and in each place its music.
// A fault has to last, so that nothing that moves or fades counts.
#include "game/play/driving/RoadWatch.h"

#include "engine/draw/Camera.h"
#include "engine/draw/LineRenderer.h"
#include "engine/draw/Sprites.h"
#include "engine/draw/View.h"
#include "engine/platform/Screen.h"
#include "engine/scene/App.h"
#include "engine/sound/EngineSound.h"
#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/people/PedestrianObject.h"
#include "game/driving/city/quality/DistantCameraHider.h"
#include "game/driving/city/traffic/PlayersView.h"
#include "game/driving/city/traffic/TrafficSystemTrafficLight.h"
#include "game/driving/city/traffic/TrafficSystemVehicle.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/FaceCamera.h"
#include "game/driving/gameplay/FadeCamera.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/gameplay/passengers/Passenger.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/missions/PassengerMission.h"
#include "game/driving/missions/Pickup.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/controls/VKX_UIController.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/shared/core/audio/AudioManager.h"

namespace {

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

// Unless he has opened the large map over it. The rule is that of View::ShowsWorld(), which a watch must not ask: that
// makes the game prepare a place that is still covered.
bool SeesTheRoad(const Drive&) {
  const MapController* map = MapController::IfAvailable();
  if (map && IsShown(map->closeIconButton)) return true;
  const bool drawn = App::headless || (View::last.renderers > 0 && !View::opening);
  return drawn && !LevelManager::Instance()->Covered();
}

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

// Headlights by night, and red ones that are brighter while he brakes. VKX_Light writes how bright they are: the first
// into values0.w of the body, the others into values1.x.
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

bool LineLeadsToTheGoal(const Drive& drive) {
  constexpr float near = 15;  // metres: a pin or a passenger may be beside the street
  const std::optional<vec3> goal = drive.Goal();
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

// --- What the drive before may have left

bool OnlyHisCourseIsThere(const Drive& drive) {
  const RacingTrack* his = drive.game.CurrentTrack();
  return std::ranges::all_of(FindAll<RacingTrack>(), [his](const RacingTrack* track) { return track == his; });
}

// Things far away are left out of the picture, and come back when he is near.
bool NearThingsAreThere(const Drive& drive) {
  constexpr float near = 15;  // metres
  for (const Qv::Utils::DistantCameraHider* far : FindAll<Qv::Utils::DistantCameraHider>())
    for (const Ref<MeshRenderer>& thing : far->managedObjects)
      if (thing && thing->hidden && glm::distance(thing->WorldBounds().Centre(), drive.Place()) < near) return false;
  return true;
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

constexpr RuleOfRoad rulesOfRoad[] = {
    {"the engine's note does not follow the engine", 1, EngineIsHeard, true},
    {"the street is silent", 3, StreetIsHeard},
    {"the road can't be seen", 3, SeesTheRoad},  // among friends he may drive on before its first picture is done
    {"the picture stays black", 3, NothingIsBlack, true},
    {"the street has the light of another place", 2, LightIsOfTheStreet},
    {"it is not the car that he chose, or not its paint", 2, CarIsHis, true},
    {"the camera is not behind the car", 2, CameraFollows, true},
    {"the wheels don't turn", 1, WheelsTurn, true},
    {"the car does not obey", 0.7f, ObeysHisHands, true},
    {"the lamps of the car are wrong", 1, LampsShine, true},
    {"the car has no shadow, or its lamps light nothing", 1, DarkensAndLightsTheRoad, true},
    {"the line on the road leads elsewhere", 2, LineLeadsToTheGoal},
    {"nobody waits at the goal of the line", 2, SomebodyWaits},
    {"the gates of another course are there", 3, OnlyHisCourseIsThere, true},
    {"something of the drive before is there", 3, NobodyElsesThingsAreThere},
    {"the rivals stand", 8, RivalsDrive},
    {"the names above cars are turned away", 1, NamesAreReadable},
    {"the traffic is missing, or should be", 10, TrafficIsThere},
    {"the pavements are empty", 10, PeopleAreThere},
    {"what stands beside the road is missing", 2, NearThingsAreThere},
    {"the traffic lights stay as they are", 3, LightsChange},
};

bool MusicIsOfThePlace(GameState state) {
  if (state == GameState::IN_GARAGE) return HearsOnly("Menu_Music");
  if (state == GameState::IN_MISSION_SCREEN) return HearsOnly("Map_Music");
  return state != GameState::IN_PLAYING || HearsOnly("Drive_Music");
}

// Beside a result the car is shown, from wherever there is room.
bool PosesBesideResult(const GameplayManager& game) {
  const Camera* eye = Camera::Main();
  const VKX_CarControllerV3* car = game.currentCar.Get();
  const bool judged = IsOneOf(game.gameState, {GameState::MISSION_SUCCESS, GameState::MISSION_FAIL});
  if (!judged || !Find<PopupMissionEnd>() || !car || !eye) return true;  // before a loss he sees the winner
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
  for (const std::span<const RuleOfRoad> rules : {std::span<const RuleOfRoad>(rulesOfRoad), RulesOfDisplay()})
    for (const RuleOfRoad& rule : rules)
      if ((alone || rule.amongFriends) && !rule.holds(drive)) Complain(rule.fault, rule.patience);
});

}  // namespace

std::optional<vec3> Drive::Goal() const {
  if (const auto ride = game.RideAhead()) return ride->GetTargetPoint();
  const MapController* map = MapController::IfAvailable();
  if (mission.mType == MissionType::FreeRoam) {
    const std::optional<vec3> pin = map ? map->CustomGpsPin() : std::nullopt;
    return pin ? ground::OnMesh(*pin, Navigation::anyDistance) : std::nullopt;
  }
  const RacingTrack* track = game.CurrentTrack();
  const bool led = IsOneOf(mission.mType, {MissionType::Race, MissionType::Speed});
  return led && track && track->goalPoint ? std::optional(track->goalPoint->WorldPosition()) : std::nullopt;
}
