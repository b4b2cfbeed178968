#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Slider.h"
#include "engine/motion/Animator.h"
#include "game/Game.h"

class BossCard;
class DrivingHUDModernizer;
class GoalLine;
class LiveEventsScreen;
struct MissionData;
class PauseMenu;
class RacingTrack;
class RevDial;
class VKX_CarControllerV3;
class VKX_UIController;
class WayPointTracker;

// Shows speed, clock, place, laps and objective while the player drives, and the touch controls. Content may leave out
// any part. After a hard crash, the HUD offers a rewind, which takes the car back to where it was some seconds earlier.
//   DrivingHUD.cpp numbers and clock   RacePosition.cpp the player's place
class DrivingHUD : public Component {
 public:
  // Speed. An experiment replaces the plain number with a dial.
  Ref<SceneObject> speedReadout, speedBarObject, tachometer, tachometerNeedle;
  Ref<Text> speedText, speedUnit, tachometerText;
  Ref<Slider> speedBar;
  Ref<RevDial> tachometerFill;

  // Clock, objective, car
  Ref<SceneObject> timer, objectivePanel, healthSection;
  Ref<Text> timeText, objectiveText;
  Ref<Slider> healthBar, nosBar;

  // For some kinds of missions
  Ref<SceneObject> pickUpMissionPanel, freeRoamMissionPanel;
  Ref<SceneObject> pickUpToggle, dropToggle;  // ticks: the passenger has got in, and has arrived
  std::vector<Ref<SceneObject>> freeRoamToggles, freeRoamSpecificUI;
  Ref<Text> multiplayerText;
  Ref<BossCard> bossCard;
  Ref<SceneObject> districtPlace, roomPlace;  // parents of the banner and the pill that DrivingHUDModernizer adds

  // Course
  Ref<SceneObject> waypointTracking, lapTracking, racePositionPanel, wrongWaySign;
  Ref<Text> waypointCheckpointsText, lapCounterText, racePositionText;
  Tint goldPositionMaterial, defaultPositionMaterial;  // colours of the place: first, and any other

  // Controls and screens
  Ref<SceneObject> gasBrakePanel, steeringLeft, steeringRight, gasImage, brakeImage, rewindButton;
  Ref<VKX_UIController> mobileGasButton, mobileBrakeButton;
  Ref<PauseMenu> pauseMenu;
  Ref<LiveEventsScreen> liveEventsScreen;

  bool crashed = false;  // whether the car has had a hard crash in this mission

  void OnMissionStart();
  void OnMissionEnd();
  void IntroduceBoss(const MissionData& mission);
  void OnPassengerPickup();
  void OnPassengerDelivered();
  // Ticks off an entry of `freeRoamToggles`. No mode has such objectives so far.
  void OnObjectiveComplete(int objectiveId);
  void ShowGasBrakeControls(bool show);
  void ShowGasControls(bool show);
  void ShowBrakeControls(bool show);
  void ShowSteeringControls(bool show);
  void PressBrakeUIButton(bool active, float input);  // `active` has no effect
  bool IsBrakeUIPress() const;
  float GetMobileGasInput() const;
  float GetMobileBrakeInput() const;
  void ShowRewindButton();
  void PauseGame();
  void ClickRewindButton();
  void ForceResetUserCars();
  void LiveEventsMenu();
  void ChangeCamera();
  void ApplyTachometerExperiment();  // dial or plain number

  // Minutes and seconds, "01:12". Below ten seconds: seconds and hundredths, "09:53".
  static std::string ClockText(float seconds);
  static std::string PlaceText(int place);  // "1st"

  void OnEnable() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  MEMBERS(DrivingHUD, Component, speedReadout, speedBarObject, tachometer, tachometerNeedle, speedText, speedUnit,
          tachometerText, speedBar, tachometerFill, timer, objectivePanel, healthSection, timeText, objectiveText,
          healthBar, nosBar, pickUpMissionPanel, pickUpToggle, dropToggle, freeRoamMissionPanel, freeRoamToggles,
          freeRoamSpecificUI, multiplayerText, districtPlace, roomPlace, waypointTracking, lapTracking,
          racePositionPanel, wrongWaySign, waypointCheckpointsText, lapCounterText, racePositionText,
          goldPositionMaterial, defaultPositionMaterial, bossCard, gasBrakePanel, steeringLeft, steeringRight, gasImage,
          brakeImage, rewindButton, mobileGasButton, mobileBrakeButton, pauseMenu, liveEventsScreen, PauseGame,
          ClickRewindButton, ForceResetUserCars, LiveEventsMenu, ChangeCamera)

 private:
  void ShowClock(float gameTime);
  bool IsBeforeStart();
  void PositionObjectivePanel();
  void ShowSpeed(const VKX_CarControllerV3& car);
  void ShowCheckpoints();
  void ShowWrongWay();
  void ShowRoom(bool online, bool searching);
  void HideDuringIntro(const VKX_CarControllerV3& car);
  void ShowLaps();
  void ShowObjective();
  void ShowPlace(const VKX_CarControllerV3& car);
  int PlaceOf(const VKX_CarControllerV3& car, const RacingTrack& track);
  void Follow(WayPointTracker* tracker);  // reads the player's waypoints from it; null = none
  Routine OfferRewind();
  void ExpectNextPassenger();
  void OnHit(VKX_CarControllerV3* car, const Collision& hit);
  void AnnounceJump();

  bool _missionActive = false;
  bool hasClock = false;   // in this mission
  bool pastStart = false;  // the car has left the starting gate behind
  int secondsLeft = 0;     // on the clock
  Ref<WayPointTracker> _currentWayPointTracker;
  Ref<RacingTrack> _currentRacingTrack;
  std::map<uint64_t, int> _opponentCheckpointCache;  // waypoints that an opponent has passed, by the id of the car
  int _displayedRacePosition = -1, _lastLiveRaceTrackId = -1;
  bool _wasInRace = false;
  double nextRewindOffer = 0;       // not before this Time::now
  double _nextRoomInfoRefresh = 0;  // not before this Time::RealNow()
  std::string _roomInfo;
  float wrongWayTime = 0;  // seconds
  int announcedGate = -1;  // best gate of the jump so far; −1 = none
  bool jumpSucceeded = false;
  Ref<DrivingHUDModernizer> overlay;
};
