#include "game/driving/screens/hud/DrivingHUD.h"

#include "engine/interface/Theme.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Screen.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/missions/track/StartingGate.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/BossCard.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/LiveEventsScreen.h"
#include "game/driving/screens/hud/DrivingHUDModernizer.h"
#include "game/driving/screens/hud/PauseMenu.h"
#include "game/driving/screens/hud/RaceMusic.h"
#include "game/driving/screens/hud/controls/VKX_UIController.h"
#include "game/shared/core/Experiments.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/ui/controls/RevDial.h"

REGISTER(DrivingHUD)

namespace {

constexpr Colour urgentColour{1, 0, 0, 1}, warningColour{1, 235 / 255.f, 4 / 255.f, 1}, calmColour{0, 1, 0, 1};
constexpr int urgentBelow = 10, warningBelow = 20;  // seconds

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
  constexpr const char* english[] = {"st", "nd", "rd", "th"};  // txtPlaceEnding1 to txtPlaceEnding4
  const int digit = place % 10;
  const bool teen = place % 100 >= 11 && place % 100 <= 13;
  const int ending = digit >= 1 && digit <= 3 && !teen ? digit : 4;
  return std::to_string(place) + SayTagged(fmt::format("txtPlaceEnding{}", ending), english[ending - 1]);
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
  Subscribe(VKX_CarControllerV3::OnVKXPlayerCollision, &DrivingHUD::OnHit);
  if (_missionActive) ShowLaps();
}

void DrivingHUD::OnDisable() {
  Follow(nullptr);
  _opponentCheckpointCache.clear();
  ShowPart(bossCard, false);
  ShowPart(rewindButton, false);  // the routine that would hide it has ended
}

void DrivingHUD::Follow(WayPointTracker* tracker) {
  if (_currentWayPointTracker == tracker) return;
  _currentWayPointTracker = tracker;
  _opponentCheckpointCache.clear();
}

void DrivingHUD::OnLateUpdate() {
  const bool hasCar = GameplayManager::Available() && CarManager::Available() && CarManager::Instance()->currentCar;
  if (!hasCar) {
    ShowPart(waypointTracking, false);
    if (multiplayerText) ShowPart(multiplayerText->object, false);
    return ShowPart(racePositionPanel, false);
  }
  const VKX_CarControllerV3& car = *CarManager::Instance()->currentCar;
  Follow(car.Get<WayPointTracker>());
  pastStart = pastStart || (GameplayManager::IsIn(GameState::IN_PLAYING) && !IsBeforeStart());
  ShowPart(timer, hasClock && (pastStart || GameplayManager::IsIn(GameState::GAME_PAUSE)));
  PositionObjectivePanel();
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
  HideDuringIntro(car);
  ShowCheckpoints();
  ShowWrongWay();
  AnnounceJump();
  if (!overlay) {
    overlay = object->GetOrAdd<DrivingHUDModernizer>();
    overlay->Initialize(this);
  }
  const bool announcesDistricts = pastStart && !Attention::IsDriving();
  const std::string room = online ? DrivingHUDModernizer::FormatCompactRoomText(_roomInfo, searching) : "";
  overlay->UpdatePerFrame(announcesDistricts ? &car : nullptr, /*showRoomPill*/ !room.empty(), room);
}

// Hides the HUD before the start, while the camera shows the player's car or the rivals.
void DrivingHUD::HideDuringIntro(const VKX_CarControllerV3& car) {
  const VKX_Camera* view = CarManager::Instance()->carCam.Get();
  const bool intro = view && (view->cameraMode == CameraMode::CINEMATIC || !view->isRendering) && !car.canControl;
  if (Group* hudGroup = Get<Group>()) hudGroup->alpha = intro ? 0 : 1;
}

// Updates the text about the online room, but only four times a second.
void DrivingHUD::ShowRoom(bool online, bool searching) {
  constexpr double refreshInterval = 0.25;
  if (!online) _nextRoomInfoRefresh = 0;  // the next room is shown at once
  if (!online || Time::RealNow() < _nextRoomInfoRefresh) return;
  _nextRoomInfoRefresh = Time::RealNow() + refreshInterval;
  const VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get();
  _roomInfo = rooms ? rooms->GetRoomInfo() : "";
  SetText(multiplayerText, searching ? _roomInfo + " " + Say("Searching for race ...") : _roomInfo);
}

// A crash that costs at least half of the speed may also cost the player the race, so offer a rewind.
void DrivingHUD::OnHit(VKX_CarControllerV3* car, const Collision& hit) {
  constexpr float hardImpact = 11;      // metres per second
  constexpr double offerInterval = 30;  // seconds from one offer to the next
  if (GameplayManager::Instance()->gameState != GameState::IN_PLAYING || Time::now < nextRewindOffer) return;
  if (!car->canControl || jumpSucceeded) return;  // a passenger is getting in, or the player has won already
  constexpr float groundNormal = 0.7f;
  const bool landing = std::abs(hit.contacts[0].normal.y) > groundNormal;
  if (landing || glm::length(hit.relativeVelocity) < hardImpact) return;
  Run([this, car = Ref(car), speedBefore = car->speed]() -> Routine {
    constexpr float impactTime = 0.5f;  // seconds
    constexpr float keptSpeed = 0.5f;   // fraction of the speed; a car that has kept more needs no rewind
    co_await Seconds(impactTime);
    const bool driving = car && car->canControl && GameplayManager::Instance()->gameState == GameState::IN_PLAYING;
    if (!driving || car->speed > keptSpeed * speedBefore || Time::now < nextRewindOffer) co_return;
    nextRewindOffer = Time::now + offerInterval;
    crashed = true;
    CanvasManager::Instance()->ShowRewindButton();
  });
}

// Announces the grade that the player has reached with a jump, and any better grade after it.
void DrivingHUD::AnnounceJump() {
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  const RacingTrack* track = GameplayManager::Instance()->CurrentTrack();
  if (!mission || !track || !GameplayManager::IsIn(GameState::IN_PLAYING)) return;
  if (!IsOneOf(mission->mType, {MissionType::FloorJump, MissionType::DistanceJump})) return;
  const bool isDistanceJump = mission->mType == MissionType::DistanceJump;
  // Both return an activated gate, or −1.
  const int gate = isDistanceJump ? track->ClosestUnactivatedGate() : track->FurthestActivatedGate();
  const bool reachedGate = gate >= 0;  // otherwise the car hasn't jumped yet, or a rewind has undone the jump
  if (reachedGate && gate <= announcedGate) return;
  announcedGate = gate;
  jumpSucceeded = float(gate) >= mission->Condition(isDistanceJump ? ConditionType::Distance : ConditionType::Floor);
  if (!reachedGate) return;
  constexpr float shown = 1.5f;  // seconds
  CanvasManager::Instance()->ShowCountDownText(MissionData::ConvertDistanceToTier(gate), shown,
                                               Theme::ColourNamed(jumpSucceeded ? "nextTop" : "red"));
}

// Returns whether the car is still before the starting gate. The gate's banner would make the clock and the name of the
// district unreadable there.
bool DrivingHUD::IsBeforeStart() {
  constexpr float gateRange = 60;  // metres; farther away, the player isn't heading for the gate
  const RacingTrack* track = GameplayManager::Instance()->CurrentTrack();
  const StartingGate* gate = track ? track->startingGate.Get() : nullptr;
  if (!gate || !gate->object->Active()) return false;
  const vec3 toGate = gate->transform->WorldPosition() - CarManager::Instance()->currentCar->transform->WorldPosition();
  return glm::length(toGate) < gateRange && glm::dot(toGate, gate->transform->Forward()) > 0;
}

// The objective goes below the clock. While the clock is hidden before the start, the objective takes its position, so
// that it doesn't cover the gate's banner; on landscape screens, only during the countdown.
void DrivingHUD::PositionObjectivePanel() {
  if (!timer || !objectivePanel) return;
  constexpr float gap = 16;  // canvas units
  const Rect& clock = *Rect::Of(timer.Get());
  Rect& panel = *Rect::Of(objectivePanel.Get());
  const bool atClock = !timer->ActiveSelf() && (Screen::IsPortrait() || !GameplayManager::IsIn(GameState::IN_PLAYING));
  panel.SetAt({panel.At().x, clock.At().y - (atClock ? 0 : clock.Size().y + gap)});
}

void DrivingHUD::ShowClock(float gameTime) {
  if (!timeText) return;
  SetText(timeText, ClockText(gameTime));
  const int seconds = int(std::max(gameTime, 0.f));
  timeText->colour = calmColour;
  if (seconds < warningBelow) timeText->colour = warningColour;
  if (seconds < urgentBelow) timeText->colour = urgentColour;
  if (!timer) return;
  // Keeps the clock small while there is plenty of time, and makes it pulse in the last seconds.
  constexpr float calmScale = 0.7f;
  constexpr float pulseScale = 0.17f;  // with more, the clock would reach the objective and the pause button
  const float secondFraction = seconds < urgentBelow ? std::max(gameTime, 0.f) - float(seconds) : 0;
  const float size = (seconds < warningBelow ? 1 : calmScale) + pulseScale * secondFraction * secondFraction;
  timer->transform->SetScale({size, size, 1});

  const bool newSecond = std::exchange(secondsLeft, seconds) != seconds;
  if (!newSecond || seconds >= urgentBelow || !timer->Active()) return;
  if (SoundSource* tick = timer->Get<SoundSource>()) tick->Play();
}

void DrivingHUD::ShowSpeed(const VKX_CarControllerV3& car) {
  if (car.maxEngineRPM <= 0) return;
  // Before the start, the car only moves because it settles on its tyres.
  const bool atStart = !car.canControl && GameplayManager::IsIn(GameState::GAME_BEGIN);
  const std::string number = fmt::format("{:.0f}", atStart ? 0 : std::round(std::abs(car.GetMPHSpeed())));
  SetText(speedText, number);
  SetText(tachometerText, number);
  SetText(speedUnit, "mph");
  const float revs = car.engineRPM / car.maxEngineRPM;
  if (speedBar) speedBar->SetValue(revs);
  // The dial is open at the bottom. The bar and the needle start at its lower left, and the needle ends at its lower
  // right.
  constexpr float needleStart = 113;  // degrees from upright
  if (tachometerFill) tachometerFill->amount = revs * (RevDial::last - RevDial::first) + RevDial::first;
  if (tachometerNeedle) {
    vec3 angles = tachometerNeedle->transform->Angles();
    angles.z = needleStart - 2 * needleStart * Clamp01(revs);
    tachometerNeedle->transform->SetRotation(FromEuler(angles));
  }
}

// Shows how many gates of an obstacle course the car has passed. The waypoints of races are invisible.
void DrivingHUD::ShowCheckpoints() {
  const WayPointTracker* tracker = _currentWayPointTracker.Get();
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  const bool hasGates = mission && mission->mType == MissionType::Obstacle;
  const bool shown = hasGates && tracker && tracker->MaxWayPoints() > 0 && GameplayManager::IsTutorialShown();
  ShowPart(waypointTracking, shown);
  if (shown)
    SetText(waypointCheckpointsText, fmt::format("{} / {}", tracker->currentWaypoint(), tracker->MaxWayPoints()));
}

// Shows a sign if the player is driving the wrong way, which the guide line on the road can't show. Sliding round a
// hairpin doesn't count.
void DrivingHUD::ShowWrongWay() {
  constexpr float tolerance = 0.6f;  // seconds
  const GameplayManager& game = *GameplayManager::Instance();
  const WayPointTracker* tracker = _currentWayPointTracker.Get();
  const bool isWrongWay = tracker && tracker->wrongWay && game.gameState == GameState::IN_PLAYING &&
                          !GoalLine::raceFinishProcessing && game.currentMissionData &&
                          game.currentMissionData->mType != MissionType::Obstacle;
  wrongWayTime = isWrongWay ? wrongWayTime + Time::delta : 0;
  ShowPart(wrongWaySign, wrongWayTime > tolerance);
}

void DrivingHUD::ShowLaps() {
  RacingTrack* track = GameplayManager::Instance()->CurrentTrack();  // null in free roaming and with passengers
  if (_currentRacingTrack && _currentRacingTrack != track)
    _currentRacingTrack->onLapCompleted.Remove(this, &DrivingHUD::ShowLaps);
  _currentRacingTrack = track;
  const bool hasLaps = track && track->requiredLaps > 1;
  ShowPart(lapTracking, hasLaps);
  if (!hasLaps) return;
  track->onLapCompleted.Add(this, &DrivingHUD::ShowLaps);  // only once, however often this runs
  SetText(lapCounterText, SayTagged("txtLap", "LAP {0}/{1}", std::min(track->playerCurrentLap + 1, track->requiredLaps),
                                    track->requiredLaps));
}

void DrivingHUD::ShowObjective() {
  const std::string objective = GameplayManager::Instance()->GetMissionObjective();
  ShowPart(objectivePanel, !objective.empty());
  SetText(objectiveText, objective);
}

void DrivingHUD::OnMissionStart() {
  _missionActive = true;
  const SharedMission mission = GameplayManager::Instance()->currentMissionData;
  if (!mission) return;
  hasClock = !mission->IsMultiplayer || mission->mType == MissionType::PickUp;
  pastStart = jumpSucceeded = crashed = false;
  announcedGate = -1;
  nextRewindOffer = 0;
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

// Shows the boss's card while the camera shows the boss's car.
void DrivingHUD::IntroduceBoss(const MissionData& mission) {
  if (bossCard) bossCard->Show(mission, Say(mission.description));
  Run([this]() -> Routine {
    constexpr float cameraFlight = 3;  // seconds
    co_await Seconds(cameraFlight);
    ShowPart(bossCard, false);
  });
}

void DrivingHUD::OnPassengerPickup() {
  ShowPart(pickUpToggle, true);
  ShowPart(dropToggle, false);
  ShowPart(rewindButton, false);  // no positions are recorded while a passenger gets in
  ShowObjective();
}
void DrivingHUD::OnPassengerDelivered() {
  constexpr float tickTime = 2;  // seconds
  ShowPart(dropToggle, true);
  Later(tickTime, &DrivingHUD::ExpectNextPassenger);
}

// For missions with several passengers: clears both steps for the next one.
void DrivingHUD::ExpectNextPassenger() {
  ShowPart(pickUpToggle, false);
  ShowPart(dropToggle, false);
  ShowObjective();
}

void DrivingHUD::OnObjectiveComplete(int objectiveId) {
  if (size_t(objectiveId) < freeRoamToggles.size()) ShowPart(freeRoamToggles[objectiveId], true);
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
  if (object->Active()) Run(OfferRewind());
}

Routine DrivingHUD::OfferRewind() {
  constexpr float offerTime = 3, slideOutTime = 1;  // seconds
  if (!rewindButton) co_return;
  Animator* clips = rewindButton->Get<Animator>();
  ShowPart(rewindButton, true);
  if (clips) clips->SetTrigger("Up");
  co_await Seconds(offerTime);
  // The button is hidden if the player has pressed it or paused. "Down" would then stay set, and hide the next offer.
  if (!rewindButton->Active()) co_return;
  if (clips) clips->SetTrigger("Down");
  co_await Seconds(slideOutTime);
  ShowPart(rewindButton, false);
}

void DrivingHUD::PauseGame() {
  GameplayManager& game = *GameplayManager::Instance();
  game.PauseTimer();
  if (game.gameState != GameState::GAME_PAUSE) return;  // the race can't be paused now
  ShowPart(rewindButton, false);
  if (pauseMenu) pauseMenu->UpdateSetActive(true);
}

void DrivingHUD::ClickRewindButton() {
  ShowPart(rewindButton, false);
  CanvasManager::Instance()->ShowRewindPopup();
}

void DrivingHUD::ForceResetUserCars() {
  VKX_CarControllerV3* car = CurrentCar();
  if (car && car->canControl) car->ForceResetUserCar();
}

void DrivingHUD::LiveEventsMenu() {
  if (liveEventsScreen) liveEventsScreen->UpdateSetActive(true);
}

void DrivingHUD::ChangeCamera() {
  if (CarManager::Available()) CarManager::Instance()->ToggleCamera();
}
