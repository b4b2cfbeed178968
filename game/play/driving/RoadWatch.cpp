// Checks during play scripts what the player sees and hears on the road, and the music everywhere.
#include "game/play/driving/RoadWatch.h"

#include "engine/draw/Camera.h"
#include "engine/draw/LineRenderer.h"
#include "engine/draw/Sprites.h"
#include "engine/draw/View.h"
#include "engine/platform/Screen.h"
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

// Whether this is the only music that is playing. Also true while the player has muted the music.
bool HearsOnly(std::string_view wanted) {
  const AudioManager* audio = AudioManager::instance.Get();
  if (!audio || audio->MuteMusic()) return true;
  return std::ranges::all_of(audio->joinedAudioArray, [&](const AudioFile& file) {
    if (!file.audioName.ends_with("_Music")) return true;
    const bool isPlaying = file.source && file.source->Playing();
    return isPlaying == (file.audioName == wanted);
  });
}

bool EngineIsHeard(const Drive& drive) {
  const EngineSound* engine = drive.car.object->GetInChildren<EngineSound>();
  const float revs = drive.car.engineRPM;
  const auto loud = [](const SoundSource* loop) { return loop->Playing() && loop->volume > 0.1f; };
  return engine && engine->running && engine->rpm > 0.8f * revs && engine->rpm < 1.25f * revs &&
         std::ranges::any_of(engine->object->AllInChildren<SoundSource>(), loud);
}

// The street's sound has to come back after a visit to the garage, where the city is inactive.
bool StreetIsHeard(const Drive&) {
  const AudioManager* audio = AudioManager::instance.Get();
  return !audio || audio->MuteSFX() ||
         Sound::CountPlaying(View::environment.lamps ? "places/street_night" : "places/street_day");
}

// --- Graphics

// Also true while the player has the full map open.
bool RoadIsVisible(const Drive&) {
  const MapController* map = MapController::IfAvailable();
  if (map && IsShown(map->closeIconButton)) return true;
  return View::IsWorldReady() && !LevelManager::Instance()->IsLoadingScreenVisible();
}

bool NothingIsBlack(const Drive& drive) {
  const FadeCamera* fade = drive.game.introFade.Get();
  return View::fade.a < 0.5f && !(fade && fade->cover && fade->cover->alpha > 0.5f);
}

// A drive starts by day, unless the mission or its track sets other lighting. Later, a script may have changed it. The
// shadows have to follow the player.
bool LightIsRight(const Drive& drive) {
  constexpr float startPhase = 4;  // seconds
  const RacingTrack* track = drive.game.CurrentTrack();
  std::string light = drive.mission.light;
  if (light.empty()) light = track && !track->light.empty() ? track->light : "day";
  const std::string& now = View::environment.name;
  const bool justStarted = drive.duration <= startPhase;
  return View::shadows && (justStarted ? now == light : now != "garage");
}

// The player's current car and its paint, unless the mission lends another one.
bool CarIsRight(const Drive& drive) {
  const float own = float(PlayerInfo::Instance()->CurrentCarId());
  if (drive.car.carId != int(drive.mission.Condition(ConditionType::PlayerCarId, own))) return false;
  const auto* body = drive.car.object->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include);
  const Skins::SkinInfo* chosen = Skins::SkinDb::Instance()->GetSelectedSkinByCarID(drive.car.carId);
  if (!body || !body->paint || !chosen || !chosen->material) return true;
  return body->paint->path == chosen->material->path;
}

// Behind the car, unless the player has chosen another view.
bool CameraFollows(const Drive& drive) {
  const VKX_Camera* rig = CarManager::Instance()->carCam.Get();
  if (!rig || !rig->isRendering || rig->playerCar != &drive.car) return false;
  if (rig->cameraMode != CameraMode::TPS) return rig->cameraMode == CameraMode(rig->cameraSwitchCount);
  const Camera* camera = Camera::Main();
  const vec3 car = camera ? camera->transform->FromWorld(drive.Place()) : vec3(0);  // seen from the camera
  return car.z > 1 && car.z < 15 && std::abs(car.x) < car.z && std::abs(car.y) < car.z;
}

bool WheelsTurn(const Drive& drive) {
  static quat before(1, 0, 0, 0);
  const quat now = drive.car.FrontLeftWheelTransform->transform->Rotation();
  const bool turned = before != now;
  before = now;
  return turned || drive.car.speed < 20;  // km/h
}

// Headlights are on at night, and tail lights get brighter when braking. VKX_Light writes their brightness into
// values0.w and values1.x of the body.
bool LampsAreRight(const Drive& drive) {
  const SceneObject* body = drive.car.object->Child("chassis")->Child("Body");
  const MeshRenderer& lamps = *body->Get<MeshRenderer>();
  const bool headlightsLit = lamps.values0.w > 1, tailLightsBright = lamps.values1.x > 3;
  const bool mustBeLit = View::environment.lamps || drive.car.lowBeamHeadLightsOn || drive.car.highBeamHeadLightsOn;
  const float brake = drive.car._brakeInput();
  const bool brakesSoftly = brake > 0.05f && brake < 0.5f;  // the tail lights may be either
  return headlightsLit == mustBeLit && (brakesSoftly || tailLightsBright == (brake >= 0.5f));
}

// At night, its headlights have to light the road, too.
bool CarCastsShadowAndLight(const Drive& drive) {
  const Camera* camera = Camera::Main();
  if (!camera || drive.car.object->Child("chassis")->Child("Body")->Get<MeshRenderer>()->hidden) return true;
  std::vector<DrawInstance> shadows, beams;
  GroundShadow::Collect(camera->transform->WorldPosition(), shadows, beams);
  const auto belongsToCar = [&](const DrawInstance& one) {
    return glm::length(Flat(vec3(one.row0.w, one.row1.w, one.row2.w) - drive.Place())) < 1;
  };
  return std::ranges::any_of(shadows, belongsToCar) &&
         (!View::environment.lamps || std::ranges::any_of(beams, belongsToCar));
}

// Reads the touch controls, because keys press them, too.
bool CarObeysInput(const Drive& drive) {
  constexpr float held = 0.9f;  // controls that were only tapped stay below this
  const auto inputOf = [](const SceneObject* button) {
    const VKX_UIController* control = button ? button->Get<VKX_UIController>() : nullptr;
    return control ? control->input : 0;
  };
  const float turn = inputOf(drive.hud.steeringRight.Get()) - inputOf(drive.hud.steeringLeft.Get());
  const bool steers = std::abs(turn) < held || drive.car.steerInput * turn > 0;
  const bool accelerates = inputOf(drive.hud.gasImage.Get()) < held || drive.car.gasInput > 0.5f;
  const bool brakes = inputOf(drive.hud.brakeImage.Get()) < held || drive.car.brakeInput > 0.5f;
  return steers && accelerates && brakes;
}

// --- Navigation

bool GuideLineIsRight(const Drive& drive) {
  constexpr float near = 15;  // metres; a pin or a passenger may be beside the street
  const std::optional<vec3> goal = drive.Goal();
  if (!goal) return true;
  const LineRenderer* line = drive.car.object->GetInChildren<LineRenderer>();
  if (!line || !line->Enabled() || line->Points().empty()) return glm::distance(*goal, drive.Place()) < near;
  const vec3 apart = line->Points().back() - *goal;
  return glm::length(vec2(apart.x, apart.z)) < near;
}

bool PassengerIsThere(const Drive& drive) {
  const auto ride = std::dynamic_pointer_cast<PassengerMission>(drive.game.CurrentRide());
  if (!ride) return true;
  if (ride->missionState == PassengerMission::MissionState::STARTED) return ride->goal && ride->goal->object->Active();
  return ride->start && ride->start->object->Active() && ride->start->person && ride->start->person->object->Active();
}

// --- Nothing left from an earlier drive

bool OtherTracksAreGone(const Drive& drive) {
  const RacingTrack* current = drive.game.CurrentTrack();
  return std::ranges::all_of(FindAll<RacingTrack>(), [current](const RacingTrack* track) { return track == current; });
}

// Distant objects are hidden, and have to reappear when the player is near.
bool NearObjectsAreVisible(const Drive& drive) {
  constexpr float near = 15;  // metres
  for (const Qv::Utils::DistantCameraHider* hider : FindAll<Qv::Utils::DistantCameraHider>())
    for (const Ref<MeshRenderer>& mesh : hider->managedObjects)
      if (mesh && mesh->hidden && glm::distance(mesh->WorldBounds().Centre(), drive.Place()) < near) return false;
  return true;
}

// Checks that no cars, waiting passengers, items from free roaming or buttons for live races are left.
bool NothingIsLeftOver(const Drive& drive) {
  const MissionType type = drive.mission.mType;
  const auto& freeRoam = drive.game.freeRoamMode;
  return FindAll<VKX_CarControllerV3>().size() == 1 + CarManager::Instance()->npcCars.size() &&
         (IsOneOf(type, {MissionType::PickUp, MissionType::Taxi}) || FindAll<Pickup>().empty()) &&
         (!freeRoam || freeRoam->object->Active() == (type == MissionType::FreeRoam)) &&
         std::ranges::none_of(drive.hud.freeRoamSpecificUI, &IsShown<SceneObject>);
}

// --- Other road users

// All rivals have to start. Later, some may be stuck, but not all.
bool RivalsDrive(const Drive& drive) {
  constexpr float slow = 10;        // km/h
  constexpr float startPhase = 15;  // seconds
  const auto& rivals = CarManager::Instance()->npcCars;
  if (rivals.empty() || drive.mission.mType != MissionType::Race) return true;
  const auto drives = [](const auto& rival) { return rival && rival->speed > slow; };
  return drive.duration < startPhase ? std::ranges::all_of(rivals, drives) : std::ranges::any_of(rivals, drives);
}

template <class T>
bool AnyNear(vec3 position, float metres) {
  return std::ranges::any_of(
      FindAll<T>(), [&](const T* one) { return glm::distance(one->transform->WorldPosition(), position) < metres; });
}

// FaceCamera turns the names above cars towards the camera.
bool NamesAreReadable(const Drive& drive) {
  constexpr float near = 60;  // metres
  const Camera* camera = Camera::Main();
  return !camera || std::ranges::all_of(FindAll<FaceCamera>(), [&](const FaceCamera* name) {
    const vec3 position = name->transform->WorldPosition();
    return glm::distance(position, drive.Place()) > near || !PlayersView::CanSee(position) ||
           glm::dot(name->transform->Forward(), camera->transform->Forward()) > 0.8f;
  });
}

bool TrafficIsThere(const Drive& drive) {
  constexpr float radius = 400;  // metres
  const bool expected =
      drive.mission.Condition(ConditionType::Traffic) > 0 && PlayerInfo::Instance()->userData->GraphicSetting() >= 1;
  return AnyNear<TrafficSystemVehicle>(drive.Place(), radius) == expected;
}

bool TrafficLightsChange(const Drive&) {
  constexpr float longestPhase = 25;  // seconds
  return std::ranges::any_of(FindAll<TrafficSystemTrafficLight>(),
                             [](const auto* light) { return light->SecondsInStatus() < longestPhase; });
}

bool PeopleAreThere(const Drive& drive) {
  constexpr float radius = 200;  // metres
  return AnyNear<PedestrianObject>(drive.Place(), radius);
}

// fault, patience, rule, and whether it applies with other players, too
constexpr RoadRule roadRules[] = {
    {"the engine's note does not follow the engine", 1, EngineIsHeard, true},
    {"the street is silent", 3, StreetIsHeard},
    // With other players, driving may begin before the first frame is ready.
    {"the road can't be seen", 3, RoadIsVisible},
    {"the picture stays black", 3, NothingIsBlack, true},
    {"the street has the light of another place", 2, LightIsRight, true},
    {"it is not the car that the player chose, or not its paint", 2, CarIsRight, true},
    {"the camera is not behind the car", 2, CameraFollows, true},
    {"the wheels don't turn", 1, WheelsTurn, true},
    {"the car does not obey", 0.7f, CarObeysInput, true},
    {"the lamps of the car are wrong", 1, LampsAreRight, true},
    {"the car has no shadow, or its lamps light nothing", 1, CarCastsShadowAndLight, true},
    {"the line on the road leads elsewhere", 2, GuideLineIsRight},
    {"nobody waits at the goal of the line", 2, PassengerIsThere},
    {"the gates of another course are there", 3, OtherTracksAreGone, true},
    {"something of the drive before is there", 3, NothingIsLeftOver},
    {"the rivals stand", 8, RivalsDrive},
    {"the names above cars are turned away", 1, NamesAreReadable},
    {"the traffic is missing, or should be", 10, TrafficIsThere},
    {"the pavements are empty", 10, PeopleAreThere},
    {"what stands beside the road is missing", 2, NearObjectsAreVisible},
    {"the traffic lights stay as they are", 3, TrafficLightsChange},
};

bool MusicIsRight(GameState state) {
  if (state == GameState::IN_GARAGE) return HearsOnly("Menu_Music");
  if (state == GameState::IN_MISSION_SCREEN) return HearsOnly("Map_Music");
  if (state == GameState::IN_PLAYING) return HearsOnly("Drive_Music");
  return true;
}

// The car is shown beside a result, from wherever there is room.
bool CarIsBesideResult(const GameplayManager& game) {
  const Camera* camera = Camera::Main();
  const VKX_CarControllerV3* car = game.currentCar.Get();
  const bool hasResult = IsOneOf(game.gameState, {GameState::MISSION_SUCCESS, GameState::MISSION_FAIL});
  // After a defeat, the camera shows the winner until the popup opens.
  if (!hasResult || !Find<PopupMissionEnd>() || !car || !camera) return true;
  const vec3 position = camera->transform->FromWorld(car->transform->WorldPosition());
  return position.z > 2 && position.z < 14 && position.x < -0.5f;
}

// Whether the player has completed the tutorial, which shows and hides many things on purpose.
bool IsNormalDrive(const GameplayManager& game) {
  return GameplayManager::IsTutorialShown() && game.currentMissionData;
}

const PlayWatch roadWatch({.every = 0.25f}, [](float passed) {
  static float duration = 0;
  GameplayManager* game = GameplayManager::IfAvailable();
  if (!game) return;
  // While the result of a live race is shown, the game state is still IN_PLAYING.
  const bool liveRaceResult = game->gameState == GameState::IN_PLAYING && Find<PopupMissionEnd>();
  if (!liveRaceResult && !MusicIsRight(game->gameState)) ReportFault("the music is that of another place", 1.5f);

  const bool alone = !game->currentMissionData || !game->currentMissionData->IsMultiplayer;
  if (alone && IsNormalDrive(*game) && !Screen::IsPortrait() && !CarIsBesideResult(*game))
    ReportFault("the car is not shown beside the result", 2.5f);
  VKX_CarControllerV3* car = game->currentCar.Get();
  const bool onRoad = game->gameState == GameState::IN_PLAYING && car && Time::scale == 1 && !liveRaceResult &&
                      !GoalLine::raceFinishProcessing && CanvasManager::Instance()->DrivingHUD()->object->Active() &&
                      IsNormalDrive(*game);
  // A car is held for a few seconds while a passenger gets in, and for longer before a live race.
  const bool aboutToRace = car && car->liveRaceStatus == LiveRaceStatus::Matched;
  if (onRoad && !car->canControl && !aboutToRace && (alone || VKX_PhotonManager::InRoom()))
    ReportFault("the car is held", 7);
  duration = onRoad && car->canControl ? duration + passed : 0;
  if (duration == 0) return;
  const Drive drive{*game, *car, *game->currentMissionData, *CanvasManager::Instance()->DrivingHUD(), duration};
  for (const std::span<const RoadRule> rules : {std::span<const RoadRule>(roadRules), DisplayRules()})
    for (const RoadRule& rule : rules)
      if ((alone || rule.withOthers) && !rule.holds(drive)) ReportFault(rule.fault, rule.patience);
});

}  // namespace

std::optional<vec3> Drive::Goal() const {
  if (const auto ride = game.CurrentRide()) return ride->GetTargetPoint();
  if (mission.mType == MissionType::FreeRoam) {
    const MapController* map = MapController::IfAvailable();
    const std::optional<vec3> pin = map ? map->CustomGpsPin() : std::nullopt;
    return pin ? ground::OnMesh(*pin, Navigation::anyDistance) : std::nullopt;
  }
  const RacingTrack* track = game.CurrentTrack();
  const bool hasGuideLine = IsOneOf(mission.mType, {MissionType::Race, MissionType::Speed});
  if (!hasGuideLine || !track || !track->goalPoint) return {};
  return track->goalPoint->WorldPosition();
}
