#include "game/driving/screens/hud/DrivingHUD.h"

#include "engine/interface/Theme.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Screen.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/LiveEventsScreen.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/missions/track/StartingGate.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/BossCard.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUDModernizer.h"
#include "game/driving/screens/hud/PauseMenu.h"
#include "game/driving/screens/hud/RaceMusic.h"
#include "game/driving/screens/hud/controls/VKX_UIController.h"
#include "game/shared/core/Experiments.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/ui/components/RevDial.h"

REGISTER(DrivingHUD)

namespace {

constexpr Colour urgentColour{1, 0, 0, 1}, soonColour{1, 235 / 255.f, 4 / 255.f, 1}, calmColour{0, 1, 0, 1};
constexpr int urgentBelow = 10, soonBelow = 20;  // seconds

}  // namespace

std::string DrivingHUD::ClockText(float seconds) {
  if (!std::isfinite(seconds)) seconds = 0;
  seconds = std::max(seconds, 0.f);
  if (int(seconds) < urgentBelow) {
    const int hundredths = int(std::nearbyint(std::fmod(seconds * 1000, 1000.f) / 10));
    return fmt::format("{:02}:{:02}", int(seconds), std::min(hundredths, 99));  // never "09:100"
  }
  return fmt::format("{:02}:{:02}", int(seconds) / 60 % 60, int(seconds) % 60);
}

std::string DrivingHUD::PlaceText(int place) {
  const bool teen = place % 100 >= 11 && place % 100 <= 13;
  const int kind =
      teen || place % 10 == 0 || place % 10 > 3 ? 4 : place % 10;  // of its ending: "txtPlaceEnding4" is "th"
  constexpr const char* english[] = {"st", "nd", "rd", "th"};
  return std::to_string(place) +
         LocalizationManager::Translate(fmt::format("txtPlaceEnding{}", kind), english[kind - 1]);
}

void DrivingHUD::ApplyTachometerExperiment() {
  const bool dial = ExperimentValue("UseNewTachometer") == 1;
  ShowPart(tachometer, dial);
  ShowPart(speedReadout, !dial);
  ShowPart(speedBarObject, !dial);
}

void DrivingHUD::OnEnable() {
  ApplyTachometerExperiment();
  _displayedRacePosition = -1;
  Hear(VKX_CarControllerV3::OnVKXPlayerCollision, &DrivingHUD::OnHit);
  if (_missionActive) ShowLaps();
}

void DrivingHUD::OnDisable() {
  Follow(nullptr);
  _opponentCheckpointCache.clear();
  ShowPart(bossCard, false);
}

void DrivingHUD::Follow(WayPointTracker* tracker) {
  if (_currentWayPointTracker == tracker) return;
  _currentWayPointTracker = tracker;
  _opponentCheckpointCache.clear();
}

void DrivingHUD::OnLateUpdate() {
  const bool running = GameplayManager::Available() && CarManager::Available() && CarManager::Instance()->currentCar;
  if (!running) {
    ShowPart(waypointTracking, false);
    if (multiplayerText) ShowPart(multiplayerText->object, false);
    return ShowPart(racePositionPanel, false);
  }
  const VKX_CarControllerV3& car = *CarManager::Instance()->currentCar;
  Follow(car.Get<WayPointTracker>());
  pastStart = pastStart || (GameplayManager::IsIn(GameState::IN_PLAYING) && !StandsBeforeStart());
  ShowPart(timer, clockRuns && (pastStart || GameplayManager::IsIn(GameState::GAME_PAUSE)));
  PlaceObjective();
  ShowClock(GameplayManager::Instance()->gameTime);
  ShowSpeed(car);
  ShowPart(healthSection, car.useHealth);
  if (healthBar && car.useHealth) healthBar->SetValue(car.health / car.maxHealth);
  if (nosBar && car.nosEnabled) nosBar->SetValue(car.NoS / 100);
  ShowPlace(car);
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  const bool online = mission && mission->IsMultiplayer;
  if (multiplayerText) ShowPart(multiplayerText->object, online);
  const bool searching = car.liveRaceStatus == LiveRaceStatus::Searching;
  ShowRoom(online, searching);
  MakeRoomForCar(car);
  ShowCheckpoints();
  ShowWrongWay();
  CallOutLeap();
  if (!overlay) {
    overlay = object->Need<DrivingHUDModernizer>();
    overlay->Initialize(this);
  }
  overlay->UpdatePerFrame(pastStart && !Attention::OnRoad() ? &car : nullptr, online,
                          online ? DrivingHUDModernizer::FormatCompactRoomText(_roomInfo, searching) : "");
}

// Who is shown his car, or who he races against, before he may drive needs no instruments yet.
void DrivingHUD::MakeRoomForCar(const VKX_CarControllerV3& car) {
  const VKX_Camera* view = CarManager::Instance()->carCam.Get();
  const bool shown = view && (view->cameraMode == CameraMode::CINEMATIC || !view->isRendering);
  if (Group* all = Get<Group>()) all->alpha = shown && !car.canControl ? 0 : 1;
}

// The text about the room is renewed only every quarter of a second.
void DrivingHUD::ShowRoom(bool online, bool searching) {
  constexpr double refresh = 0.25;
  if (!online) return void(_nextRoomInfoRefresh = 0);
  if (Time::RealNow() < _nextRoomInfoRefresh) return;
  _nextRoomInfoRefresh = Time::RealNow() + refresh;
  const VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get();
  _roomInfo = rooms ? rooms->GetRoomInfo() : "";
  Write(multiplayerText, searching ? _roomInfo + " " + Say("Searching for race ...") : _roomInfo);
}

// A hit that takes most of the speed may have cost the player the race, so he is offered a rewind.
void DrivingHUD::OnHit(VKX_CarControllerV3* car, const Collision& hit) {
  constexpr float hard = 11;   // metres per second
  constexpr double rest = 30;  // seconds between two offers
  if (GameplayManager::Instance()->gameState != GameState::IN_PLAYING || Time::now < nextRewindOffer) return;
  if (!car->canControl || leaptEnough) return;  // somebody gets in, or he has won already
  constexpr float steep = 0.7f;
  const bool landing = std::abs(hit.contacts[0].normal.y) > steep;
  if (landing || glm::length(hit.relativeVelocity) < hard) return;
  Run([this, car = Ref(car), before = car->speed]() -> Routine {
    constexpr float takesAMoment = 0.5f, kept = 0.5f;  // seconds; share of the speed
    co_await Seconds(takesAMoment);
    const bool drives = car && car->canControl && GameplayManager::Instance()->gameState == GameState::IN_PLAYING;
    if (!drives || car->speed > kept * before || Time::now < nextRewindOffer) co_return;
    nextRewindOffer = Time::now + rest;
    crashed = true;
    CanvasManager::Instance()->ShowRewindButton();
  });
}

// Tells the grade of a leap where it ends.
void DrivingHUD::CallOutLeap() {
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  const RacingTrack* track = GameplayManager::Instance()->CurrentTrack();
  if (!mission || !track || !GameplayManager::IsIn(GameState::IN_PLAYING)) return;
  if (!IsOneOf(mission->mType, {MissionType::FloorJump, MissionType::DistanceJump})) return;
  const bool far = mission->mType == MissionType::DistanceJump;
  const int gate = far ? track->ClosestUnactivatedGate() : track->FurthestActivatedGate();
  if (gate >= 0 && gate <= leaptTo) return;  // below 0: not yet, or a rewind has taken it back
  leaptTo = gate;
  leaptEnough = float(gate) >= mission->Condition(far ? ConditionType::Distance : ConditionType::Floor);
  if (gate < 0) return;
  constexpr float shown = 1.5f;  // seconds
  CanvasManager::Instance()->ShowCountDownText(MissionData::ConvertDistanceToTier(gate), shown,
                                               Theme::ColourNamed(leaptEnough ? "nextTop" : "red"));
}

// Before the start the gate's banner hangs behind the clock and the name of the district, and neither could be read.
bool DrivingHUD::StandsBeforeStart() {
  constexpr float grid = 60;  // metres: farther away he has gone another way
  const RacingTrack* track = GameplayManager::Instance()->CurrentTrack();
  const StartingGate* gate = track ? track->startingGate.Get() : nullptr;
  if (!gate || !gate->object->Active()) return false;
  const vec3 toGate = gate->transform->WorldPosition() - CarManager::Instance()->currentCar->transform->WorldPosition();
  return glm::length(toGate) < grid && glm::dot(toGate, gate->transform->Forward()) > 0;
}

// The objective lies below the clock. Where that would cover the gate's banner, it takes the place of the clock, which
// is hidden until the start: in the countdown, and on upright screens also behind the car.
void DrivingHUD::PlaceObjective() {
  if (!timer || !objectivePanel) return;
  constexpr float gap = 16;  // canvas units
  const Rect& clock = *Rect::Of(timer.Get());
  Rect& panel = *Rect::Of(objectivePanel.Get());
  const bool inItsPlace = !timer->ActiveSelf() && (Screen::Upright() || !GameplayManager::IsIn(GameState::IN_PLAYING));
  panel.SetAt({panel.At().x, clock.At().y - (inItsPlace ? 0 : clock.Size().y + gap)});
}

void DrivingHUD::ShowClock(float gameTime) {
  if (!timeText) return;
  Write(timeText, ClockText(gameTime));
  const int whole = int(std::max(gameTime, 0.f));
  const Colour quiet = whole < soonBelow ? soonColour : calmColour;
  timeText->colour = whole < urgentBelow ? urgentColour : quiet;
  if (!timer) return;
  // Small as long as there is plenty of time; it beats in the last seconds.
  constexpr float calm = 0.7f, beat = 0.17f;  // it must not reach objective and pause button
  const float swing = whole < urgentBelow ? std::max(gameTime, 0.f) - float(whole) : 0;
  const float size = (whole < soonBelow ? 1 : calm) + beat * swing * swing;
  timer->transform->SetScale({size, size, 1});

  const bool beats = std::exchange(secondsLeft, whole) != whole && whole < urgentBelow && timer->Active();
  if (SoundSource* tick = beats ? timer->Get<SoundSource>() : nullptr) tick->Play();
}

void DrivingHUD::ShowSpeed(const VKX_CarControllerV3& car) {
  if (car.maxEngineRPM <= 0) return;
  // Until the start the only speed is that of settling on its tyres.
  const bool waits = !car.canControl && GameplayManager::IsIn(GameState::GAME_BEGIN);
  const std::string number = fmt::format("{:.0f}", waits ? 0 : std::round(std::abs(car.GetMPHSpeed())));
  Write(speedText, number);
  Write(tachometerText, number);
  Write(speedUnit, "mph");
  const float revs = car.engineRPM / car.maxEngineRPM;
  if (speedBar) speedBar->SetValue(revs);
  // The dial is open below: both begin there on the left, and the needle ends as far to the right.
  constexpr float needleBegins = 113;  // degrees from upright
  if (tachometerFill) tachometerFill->amount = revs * (RevDial::last - RevDial::first) + RevDial::first;
  if (tachometerNeedle) {
    vec3 angles = tachometerNeedle->transform->Angles();
    angles.z = needleBegins - 2 * needleBegins * Clamp01(revs);
    tachometerNeedle->transform->SetRotation(FromEuler(angles));
  }
}

// Where cars have to go through gates. In a race nobody sees what would be counted.
void DrivingHUD::ShowCheckpoints() {
  const WayPointTracker* tracker = _currentWayPointTracker.Get();
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  const bool gates = mission && mission->mType == MissionType::Obstacle;
  const bool shown = gates && tracker && tracker->MaxWayPoints() > 0 && GameplayManager::IsTutorialShown();
  ShowPart(waypointTracking, shown);
  if (shown)
    Write(waypointCheckpointsText, fmt::format("{} / {}", tracker->currentWaypoint(), tracker->MaxWayPoints()));
}

// The guiding line on the road can't tell the player that he drives the wrong way. A slide round a hairpin does not
// count.
void DrivingHUD::ShowWrongWay() {
  constexpr float patience = 0.6f;  // seconds
  const GameplayManager& game = *GameplayManager::Instance();
  const WayPointTracker* tracker = _currentWayPointTracker.Get();
  const bool follows = tracker && tracker->wrongWay && game.gameState == GameState::IN_PLAYING &&
                       !GoalLine::raceFinishProcessing && game.currentMissionData &&
                       game.currentMissionData->mType != MissionType::Obstacle;
  wrongFor = follows ? wrongFor + Time::delta : 0;
  ShowPart(wrongWaySign, wrongFor > patience);
}

void DrivingHUD::ShowLaps() {
  RacingTrack* track = GameplayManager::Instance()->CurrentTrack();  // none in free roam and on fares
  if (_currentRacingTrack && _currentRacingTrack != track)
    _currentRacingTrack->onLapCompleted.Remove(this, &DrivingHUD::ShowLaps);
  _currentRacingTrack = track;
  const bool several = track && track->requiredLaps > 1;
  ShowPart(lapTracking, several);
  if (!several) return;
  track->onLapCompleted.Add(this, &DrivingHUD::ShowLaps);
  Write(lapCounterText, SayTagged("txtLap", "LAP {0}/{1}", std::min(track->playerCurrentLap + 1, track->requiredLaps),
                                  track->requiredLaps));
}

void DrivingHUD::ShowObjective() {
  const std::string objective = GameplayManager::Instance()->GetMissionObjective();
  ShowPart(objectivePanel, !objective.empty());
  Write(objectiveText, objective);
}

void DrivingHUD::OnMissionStart() {
  _missionActive = true;
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  if (!mission) return;
  clockRuns = !mission->IsMultiplayer || mission->mType == MissionType::PickUp;
  pastStart = leaptEnough = crashed = false;
  leaptTo = -1;
  ShowPart(pickUpMissionPanel, mission->mType == MissionType::PickUp);
  ShowPart(freeRoamMissionPanel, false);
  ShowParts(freeRoamSpecificUI, mission->IsMultiplayer);
  if (const auto& car = CarManager::Instance()->currentCar)
    if (WayPointTracker* tracker = car->Get<WayPointTracker>())
      tracker->useDistanceWaypoints = mission->mType != MissionType::Obstacle;
  ShowLaps();
  ShowObjective();
  ShowPart(rewindButton, false);
  ShowPart(bossCard, false);
  if (RaceMusic* music = Get<RaceMusic>()) music->Begin();
}

void DrivingHUD::OnMissionEnd() {
  _missionActive = false;
  Follow(nullptr);
  if (_currentRacingTrack) _currentRacingTrack->onLapCompleted.Remove(this, &DrivingHUD::ShowLaps);
  _currentRacingTrack = nullptr;
  ShowParts(freeRoamSpecificUI, false);
  ShowPart(pickUpToggle, false);
  ShowPart(dropToggle, false);
}

// While the camera looks at his car.
void DrivingHUD::IntroduceBoss(const MissionData& mission) {
  if (bossCard) bossCard->Show(mission, Say(mission.description));
  Run([this]() -> Routine {
    constexpr float flight = 3;  // seconds
    co_await Seconds(flight);
    ShowPart(bossCard, false);
  });
}

void DrivingHUD::OnPassengerPickup() {
  ShowPart(pickUpToggle, true);
  ShowPart(dropToggle, false);
  ShowPart(rewindButton, false);  // no places are recorded while somebody gets in
  ShowObjective();
}
void DrivingHUD::OnPassengerDelivered() {
  constexpr float ticked = 2;  // seconds
  ShowPart(dropToggle, true);
  Later(ticked, &DrivingHUD::ExpectNextPassenger);
}

// On a tour both steps are shown again for the next passenger.
void DrivingHUD::ExpectNextPassenger() {
  if (!_missionActive || GameplayManager::Instance()->gameState != GameState::IN_PLAYING) return;
  ShowPart(pickUpToggle, false);
  ShowPart(dropToggle, false);
  ShowObjective();
}

void DrivingHUD::OnObjectiveComplete(int objectiveId) {
  if (size_t(objectiveId) < freeRoamToggles.size()) ShowPart(freeRoamToggles[size_t(objectiveId)], true);
}

void DrivingHUD::ShowGasBrakeControls(bool show) { ShowPart(gasBrakePanel, show); }
void DrivingHUD::ShowGasControls(bool show) { ShowPart(gasImage, show); }
void DrivingHUD::ShowBrakeControls(bool show) { ShowPart(brakeImage, show); }
void DrivingHUD::ShowSteeringControls(bool show) {
  ShowPart(steeringLeft, show);
  ShowPart(steeringRight, show);
}
void DrivingHUD::PressBrakeUIButton(bool, float input) {
  if (mobileBrakeButton) mobileBrakeButton->input = input;
}
bool DrivingHUD::IsBrakeUIPress() const { return mobileBrakeButton && mobileBrakeButton->pressing; }
float DrivingHUD::GetMobileGasInput() const { return mobileGasButton ? mobileGasButton->input : 0; }
float DrivingHUD::GetMobileBrakeInput() const { return mobileBrakeButton ? mobileBrakeButton->input : 0; }

void DrivingHUD::ShowRewindButton() {
  if (object->Active()) Run(RewindOffer());
}

Routine DrivingHUD::RewindOffer() {
  constexpr float offered = 3, slidesOut = 1;  // seconds
  if (!rewindButton) co_return;
  Animator* clips = rewindButton->Get<Animator>();
  ShowPart(rewindButton, true);
  if (clips) clips->SetTrigger("Up");
  co_await Seconds(offered);
  if (clips) clips->SetTrigger("Down");
  co_await Seconds(slidesOut);
  ShowPart(rewindButton, false);
}

void DrivingHUD::PauseGame() {
  GameplayManager& game = *GameplayManager::Instance();
  game.PauseTimer();
  if (game.gameState != GameState::GAME_PAUSE) return;
  ShowPart(rewindButton, false);
  if (pauseMenu) pauseMenu->UpdateSetActive(true);
}

void DrivingHUD::ClickRewindButton() {
  ShowPart(rewindButton, false);
  CanvasManager::Instance()->ShowRewindPopup();
}

void DrivingHUD::ForceResetUserCars() {
  VKX_CarControllerV3* car = CarAtHand();
  if (car && car->canControl) car->ForceResetUserCar();
}

void DrivingHUD::LiveEventsMenu() {
  if (liveEventsScreen) liveEventsScreen->UpdateSetActive(true);
}

void DrivingHUD::ChangeCamera() {
  if (CarManager::Available()) CarManager::Instance()->ToggleCamera();
}
