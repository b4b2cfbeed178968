#include "game/gameplay/FirstDrive.h"

#include "engine/draw/LineRenderer.h"
#include "engine/draw/View.h"
#include "engine/interface/Theme.h"
#include "game/core/EventManager.h"
#include "game/core/text/LocalizationManager.h"
#include "game/gameplay/DriveDisplay.h"
#include "game/gameplay/GameplayManager.h"
#include "game/garage/scene/ShowRoom.h"
#include "game/missions/track/RacingTrack.h"
#include "game/missions/track/StartingGate.h"
#include "game/screens/LoadingCover.h"
#include "game/screens/SettingsMenu.h"
#include "game/startup/ShaderVariantPreloader.h"
#include "game/vehicles/sound/AIAudioPriorityManager.h"

REGISTER(FirstDrive)

namespace {

void SetState(GameState state) {
  GameplayManager::Instance()->gameState = state;
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::GameStateChanged);
}

}  // namespace

void FirstDrive::OnStart() { Run(Begin()); }
void FirstDrive::OnDestroy() {
  if (GameplayManager::Available() && Tandrel::EventManager::Available()) SetState(GameState::PRE_LOADING);
}

Routine FirstDrive::Begin() {
  DriveDisplay* shown = nullptr;
  {
    const LoadingCover cover;
    GameplayManager::Instance()->SetEnabled(false);  // its flow would begin in the garage
    static int drives = 0;
    constexpr struct {
      int track;
      float topSpeed;  // a close race for who drives decently
    } courses[] = {{11, 108}, {21, 115}, {13, 120}, {6, 190}};
    constexpr int count = int(std::size(courses));
    const int drive = drives++;
    if (!track) {
      track = courses[drive % count].track;
      topSpeed = courses[drive % count].topSpeed;
    }
    course = TrackData::Numbered(track);
    if (!course) co_return LogError("[FirstDrive] there is no track {}", track);
    View::SetEnvironment(environment.empty() ? course->light : environment);
    co_await Scene::Load("game_newroadnetwork", true);
    co_await ShaderVariantPreloader::WarmUpForLevel("game_newroadnetwork");
    LayCourse();
    PlaceCars();
    const SceneObject* display = Template::Load("ui/race");
    shown = display ? CopyObject(display)->Get<DriveDisplay>() : nullptr;
    if (shown) shown->drive = this;
    co_await NextFrame();  // the first picture of the city takes longest
  }
  SetState(GameState::IN_PLAYING);
  co_await Seconds(1);
  constexpr struct {
    const char* word;
    bool red, amber;
  } counts[] = {{"3", true, false}, {"2", true, true}, {"1", false, true}};
  for (const auto& count : counts) {
    if (shown) shown->Say(count.word, "count");
    SwitchLamps(count.red, count.amber, false);
    co_await Seconds(1);
  }
  SwitchLamps(false, false, true);
  if (shown) shown->Say(LocalizationManager::Translate("txtGo", "GO!"), "go");
  Go();
}

void FirstDrive::LayCourse() {
  for (RacingTrack* one : FindAll<RacingTrack>(Inactive::Include))
    if (one->level == track) laid = one;
  laid->object->SetActive(true);
  DrawWay();
}

void FirstDrive::SwitchLamps(bool red, bool amber, bool green) {
  const auto& lamps = laid->startingGate->signals;
  lamps[0]->SetActive(green);
  lamps[1]->SetActive(amber);
  lamps[2]->SetActive(red);
}

void FirstDrive::DrawWay() {
  way = Spline(course->waypoints, course->Circuit());
  std::vector<vec3> points;
  for (float metres = 0; metres <= way.Length(); metres += 4) points.push_back(way.At(metres) + vec3(0, 0.06f, 0));
  LineRenderer* line = (new SceneObject("GuideLine"))->Add<LineRenderer>();
  line->colour = Theme::ColourNamed("level");
  line->SetPoints(std::move(points));
}

void FirstDrive::PlaceCars() {
  SettingsMenu::ApplyStored();
  CarManager* cars = CarManager::Instance();
  cars->PrepareSpawnPoints();
  std::vector<int> ids = rivals;
  ids.push_back(carId < 0 ? ShowRoom::ChosenCar() : carId);
  for (size_t i = 0; i < ids.size(); ++i) {
    const bool rival = i < rivals.size();
    const vec3 aboveRoad(0, 0.05f, 0);
    VKX_CarControllerV3* car = cars->ReplaceCar(ids[i], course->GridPlace(int(i)) + aboveRoad, course->GridRotation(),
                                                true, nullptr, rival, false);
    if (!car) continue;  // its model is missing, which the log tells
    car->SetCanControl(false);
    if (const Skins::SkinInfo* skin = rival ? nullptr : ShowRoom::ChosenSkin(ids[i]))
      car->object->GetInChildren<CarSkinMaterialSwapper>()->SwitchSkin(skin->material);
    Racer racer{car};
    if (rival) {
      VKX_AICarController* driver = car->object->Add<VKX_AICarController>();
      driver->isCircuitLoop = course->Circuit();
      driver->isDragRace = track == 6;  // everybody keeps the lane he starts in
      if (driver->isDragRace) driver->finishGoalTransform = laid->goalPoint->object;
      driver->cornerSpeedGripFactor = 1 - 0.04f * float(i);
      driver->lateralLaneOffset = i % 2 ? -1.1f : 1.1f;  // in one line they push each other off the road in bends
      car->maxspeed = topSpeed - 7 * float(i);           // the ones in front are the hardest
      racer.driver = driver;
    }
    racers.push_back(racer);
  }
}

void FirstDrive::Go() {
  started = Time::now;
  std::vector<VKX_AICarController*> drivers;
  for (const Racer& racer : racers) drivers.push_back(racer.driver.Get());
  SceneObject* player = racers.back().car ? racers.back().car->object : nullptr;
  (new SceneObject("AIAudioPriorityManager"))->Add<AIAudioPriorityManager>()->Initialize(player, drivers);
  for (Racer& racer : racers)
    if (racer.driver)
      racer.driver->StartFollowingWayPoints();
    else if (racer.car) {
      racer.car->SetCanControl(true);
      racer.car->nosEnabled = racer.car->unlimitedNos = racer.car->useNOS = true;
    }
}

void FirstDrive::OnFixedUpdate() {
  if (!started) return;
  for (Racer& racer : racers) {
    if (!racer.car || racer.finished > 0) continue;
    racer.laps.Follow(*course, racer.car->transform->WorldPosition());
    racer.astray =
        racer.laps.Astray(*course, racer.car->transform->WorldPosition()) ? racer.astray + Time::fixedStep : 0;
    if (racer.astray > 2 && !racer.driver) PutBack(racer);
    if (racer.laps.Lap(*course) < (laps ? laps : course->laps)) continue;
    racer.finished = Time::now - started;
    if (!racer.driver) DriveOn(*racer.car);
  }
}

// Who cuts across the city would drive on for nothing: he begins again at the last waypoint that counted.
void FirstDrive::PutBack(Racer& racer) const {
  const vec3 place = racer.laps.Last(*course), way = racer.laps.Next(*course) - place;
  racer.car->teleportedThisUpdate = true;
  racer.car->transform->SetWorldPose(place + vec3(0, 0.6f, 0), LookRotation(vec3(way.x, 0, way.z)));
  racer.car->rigid->SetVelocity(vec3(0));
  racer.car->rigid->SetAngularVelocity(vec3(0));
  racer.astray = 0;
  ++racer.returns;
}

// Nobody steers who reads his result: the computer takes the car around the course at an easy pace. After a sprint it
// brakes.
void FirstDrive::DriveOn(VKX_CarControllerV3& car) const {
  if (!course->Circuit()) {
    car.steerInput = 0;
    return car.SetCanControl(false);
  }
  const vec3 velocity = car.rigid->Velocity();
  VKX_AICarController* driver = car.object->Add<VKX_AICarController>();
  driver->waypointsContainer = Find<VKX_AIWaypointsContainer>();
  driver->isCircuitLoop = true;
  driver->StartFollowingWayPoints();
  driver->limitSpeed = true;
  driver->maximumSpeed = 80;
  car.rigid->SetVelocity(velocity);
}

double FirstDrive::Progress(const Racer& racer) const {
  if (racer.finished > 0) return 1e6 - racer.finished;
  return racer.car ? double(racer.laps.Progress(*course, racer.car->transform->WorldPosition())) : 0;
}

int FirstDrive::Position(const Racer& racer) const {
  return 1 + int(std::count_if(racers.begin(), racers.end(),
                               [&](const Racer& other) { return Progress(other) > Progress(racer); }));
}
