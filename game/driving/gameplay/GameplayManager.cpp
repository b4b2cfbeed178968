// The game states, and what happens on entering each.
#include "game/driving/gameplay/GameplayManager.h"

#include "engine/draw/Camera.h"
#include "engine/draw/View.h"
#include "engine/play/PlayScript.h"
#include "game/driving/city/traffic/TrafficSystem.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/FadeCamera.h"
#include "game/driving/gameplay/GarageLightingManager.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/missions/MissionMode.h"
#include "game/driving/missions/guidance/GuideArrowControl.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/props/Ball.h"
#include "game/driving/missions/track/GoalLine.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"     // up: opens windows
#include "game/driving/tutorial/TutorialManager.h"  // up: tells the guide of the first steps
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/device/display/IOSDeviceInfo.h"
#include "game/shared/device/performance/PerformanceOptimizationManager.h"

REGISTER(GameplayManager)

namespace {

// Scripts and benchmarks start after the tutorial, with the first car, unless they ask for the tutorial.
void SkipFirstSteps() {
  PlayerInfo& player = *PlayerInfo::Instance();
  if (!player.userData || GameplayManager::IsTutorialShown()) return;
  player.userData->playerTutorialLevel = FirstSteps::Done;
  player.userData->playerTutorialBossLevel = 1;
  if (!player.OwnsAnyCar()) player.GrantFreeCar({0});
}

// A new car becomes the selected one at once. While the player is driving, this selects their current car again, so
// that a restart uses it, and keeps the new one for the garage. A car lent by an event is never selected.
void KeepCurrentCar(GameplayManager& drive, int newCar) {
  using enum GameState;
  drive.pendingCar = -1;  // only the latest new car counts
  if (!drive.currentCar || !IsOneOf(drive.gameState, {GAME_BEGIN, IN_PLAYING, GAME_PAUSE, MISSION_FAIL})) return;
  if (drive.currentMissionData && drive.currentMissionData->conditions.count(ConditionType::PlayerCarId)) return;
  drive.pendingCar = newCar;
  PlayerInfo::Instance()->ChooseCar(drive.currentCar->carId);
}

}  // namespace

const DriveFacts& ThisDrive() {
  static const DriveFacts none;
  return GameplayManager::Available() ? *GameplayManager::Instance() : none;
}

bool GameplayManager::IsTutorialShown() { return PlayerInfo::IsTutorialShown(); }

void GameplayManager::OnCreate() {
  Singleton::OnCreate();
  PlayerInfo::OnMissionChosen.Add(this, [this](const SharedMission& mission) {
    currentMissionData = mission;
    if (MapController::Available()) MapController::Instance()->ClearAllMultiplayerMarkers();
  });
}

void GameplayManager::OnStart() {
  currentCar = GetCurrentCar();
  Scene::loaded.Add(this, &GameplayManager::RefreshSceneReferences);
  OnMissionStart.Add(this, &GameplayManager::OnMissionStartTutorialFix);
  if (PlayerInfo* player = PlayerInfo::IfAvailable())
    player->OnCarAcquired.Add(this, [this](int carId) { KeepCurrentCar(*this, carId); });
  if ((App::deterministic || PlayScript::playing) && !playFirstSteps) SkipFirstSteps();
  if (tutorialGameObject && !IsTutorialShown()) return StartFirstSteps();
  ChangeState(GameState::PRE_LOADING);
}

void GameplayManager::OnUpdate() {
  if (gameState == GameState::PRE_LOADING) ChangeState(GameState::IN_GARAGE);
  // In a multiplayer city, VKX_PhotonManager starts the game once a room has been joined.
  const bool multiplayer = currentMissionData && currentMissionData->IsMultiplayer;
  if (gameState == GameState::GAME_LOADING && LevelManager::Instance()->isLevelLoaded && !multiplayer) {
    if (rivalCarsToLoad.empty()) return ChangeState(GameState::GAME_BEGIN);
    LoadRivalCar();
  }
  if (gameState == GameState::IN_PLAYING && currentMissionData && !GoalLine::raceFinishProcessing) RunClock();
}

// Loads one car per call. All at once would freeze the loading bar.
void GameplayManager::LoadRivalCar() {
  if (const CarDataInfo* car = CarDataManager::Instance()->GetCarData(rivalCarsToLoad.back())) CarManager::Model(*car);
  rivalCarsToLoad.pop_back();
}

// Ends the mission when the time is up. In free roaming, the clock starts again instead.
void GameplayManager::RunClock() {
  const bool freeRoam = currentMissionData->mType == MissionType::FreeRoam;
  if (gameTime >= 0) {
    const bool premium = ThisRun().isPremium || ThisRun().isVipPremium;
    const bool unlimited = freeRoam && currentMissionData->IsMultiplayer && premium;
    if (!unlimited) gameTime -= Time::delta;
    return;
  }
  if (!freeRoam) return End(Judge(GameEndReason::TimeOver));
  if (freeRoamMode && currentMissionData->conditions.count(ConditionType::Time))
    gameTime = currentMissionData->Condition(ConditionType::Time);
}

void GameplayManager::ChangeState(GameState newState, const std::optional<GameStateData>& data) {
  CanvasManager::Instance()->ClearGenericText();
  prevGameState = std::exchange(gameState, newState);
  pausedClock.Release();
  const MissionMarkerType marker = currentMissionData ? currentMissionData->markerType : MissionMarkerType::Story;
  switch (newState) {
    case GameState::IN_GARAGE:
      GameStateInGarage(data);
      break;
    case GameState::IN_MISSION_SCREEN:
      GameStateInMissionScreen();
      break;
    case GameState::GAME_LOADING:
      GameStateLoading();
      break;
    case GameState::GAME_BEGIN:
      GameStateGameBegin();
      break;
    case GameState::MISSION_SUCCESS:
    case GameState::MISSION_FAIL:
      if (WayPointTracker* tracker = Tracker()) tracker->DestroyPathLineOnGround();
      ResetWaypoints();
      SetActiveGuideArrow(false);
      break;
    case GameState::GAME_END:
      LeaveRoom();
      ResetWaypoints();
      OnMissionQuit.Raise(marker);
      OnGameEnd(data);
      break;
    case GameState::MISSION_RESTART: {
      GameStateData toMap = data.value_or(GameStateData::ToMap());
      toMap.showMissionScreen = true;
      OnMissionQuit.Raise(marker);
      OnGameEnd(toMap);
      break;
    }
    case GameState::PRE_LOADING:
    case GameState::IN_PLAYING:
    case GameState::GAME_PAUSE:
      break;
  }
  PerformanceOptimizationManager::RaiseLater(Tandrel::EventType::GameStateChanged);
}

void GameplayManager::LeaveRoom() {
  if (!currentMissionData || !currentMissionData->IsMultiplayer) return;
  if (MapController::Available()) {
    MapController::Instance()->ClearAllMultiplayerMarkers();
    MapController::Instance()->ClearAllCollectibleMarkers();
  }
  if (photonManager) photonManager->LeaveRoom();
  currentMissionData->IsMultiplayer = false;
}

void GameplayManager::GameStateInGarage(const std::optional<GameStateData>& data) {
  const int newCar = std::exchange(pendingCar, -1);
  const bool wantsUpgrade = data && data->showUpgrade;  // the player wants to upgrade the car that has just lost
  if (newCar >= 0 && !wantsUpgrade) PlayerInfo::Instance()->ChooseCar(newCar);
  const auto onceLoaded = [this, data] {
    if (gameState != GameState::IN_GARAGE) return;  // the player has moved on
    const bool inTutorial = !IsTutorialShown();
    TutorialMission* step = inTutorial && tutorialManager ? tutorialManager->currentMissionObject.Get() : nullptr;
    CanvasManager::Instance()->SwitchToGarage(step);
    OnGarageEntered.Raise(data);
    CheckForFCMGrant();
  };
  LevelManager::Instance()->LoadGarage({this, onceLoaded});
}

void GameplayManager::GameStateInMissionScreen() {
  if (photonManager) photonManager->IsJoiningFromLobby = true;
  if (!IOSDeviceInfo::IsIphone6AndBelow) LevelManager::Instance()->LoadLevel(0);  // while the player picks a mission
  const bool inTutorial = !IsTutorialShown();
  TutorialMission* step = inTutorial && tutorialManager ? tutorialManager->currentMissionObject.Get() : nullptr;
  CanvasManager::Instance()->SwitchToMissionScreen(step);
  if (!inTutorial) CheckForFCMGrant();
}

void GameplayManager::GameStateLoading() {
  LevelManager& levels = *LevelManager::Instance();
  rivalCarsToLoad = currentMissionData ? currentMissionData->npcCarIds : std::vector<int>();
  levels.UnloadGarage();
  if (!levels.LevelReady() && !levels.isLevelLoading) levels.LoadLevel(0);
}

void GameplayManager::GameStateGameBegin() {
  RefreshSceneReferences();
  if (auto* light = GarageLightingManager::Instance()) light->RestoreLevelLighting();
  if (currentMissionData && !currentMissionData->light.empty()) View::SetEnvironment(currentMissionData->light);
  const bool multiplayer = currentMissionData && currentMissionData->IsMultiplayer;
  if (VKX_PhotonManager::InRoom() && !multiplayer) return;  // in a room, only multiplayer missions can start
  CanvasManager& canvas = *CanvasManager::Instance();
  if (canvas.popupMessage) canvas.popupMessage->object->SetActive(false);

  const Action<> toMap(this, [this] {
    PlayerInfo::Instance()->RefundMissionStart();
    LeaveRoom();
    ChangeState(GameState::IN_MISSION_SCREEN);
  });
  if (multiplayer && !(VKX_PhotonManager::ConnectedAndReady() && VKX_PhotonManager::InRoom()))
    return canvas.ShowOKMessagePopup(Say("Cannot connect. Please try again"), toMap);
  if (const MissionMode* mode = CurrentMode()) {
    const int track = int(currentMissionData->Condition(ConditionType::TrackId));
    if (!mode->HasTrack(track)) {
      LogError("[GameplayManager] {} needs track {}, which does not exist", currentMissionData->titleText, track);
      return canvas.ShowOKMessagePopup(Say("You can't play the mission. please try later"), toMap);
    }
  }
  if (currentMissionData && currentMissionData->mType == MissionType::FreeRoam) Ball::Spawn(multiplayer);
  // Updates walls and gates: free roaming has other walls than a race, and its gates can be unlocked.
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::PlayerDataChanged);

  CarManager& cars = *CarManager::Instance();
  cars.ClearNPCs();
  cars.PrepareSpawnPoints();
  int carId = PlayerInfo::Instance()->CurrentCarId();
  if (currentMissionData) carId = int(currentMissionData->Condition(ConditionType::PlayerCarId, float(carId)));
  VKX_CarControllerV3* car = cars.SpawnCar(carId);
  if (!car) return canvas.ShowOKMessagePopup(Say("Failed to load car. Please try again."), toMap);
  if (currentMissionData)
    for (const int rival : currentMissionData->npcCarIds) cars.SpawnCar(rival, {.isRival = true});
  if (ShouldEnableMissionTraffic())
    if (TrafficSystem* traffic = TrafficSystem::Instance()) traffic->InstantiateTrafficVehicles();
  canvas.SwitchToGameplay();
  StartGame(car);
}

void GameplayManager::OnGameEnd(const std::optional<GameStateData>& data) {
  if (introCam) introCam->object->SetActive(false);
  if (introFade) introFade->blackScreen = false;
  const bool showsOffer = IsTutorialShown() && !ThisRun().isPremium && !ThisRun().isVipPremium && currentMissionData &&
                          currentMissionData->markerType == MissionMarkerType::Tutorial;
  if (CarManager::Available()) {
    CarManager::Instance()->ClearNPCs();
    CarManager::Instance()->ResetCar();
  }
  CanvasManager::Instance()->OnGameEnd(data);
  CleanUpGame();
  if (showsOffer) CanvasManager::Instance()->SwitchToMoneyPurchase(CurrencyShopPopup::ShopPanel::Offer, false);
}

void GameplayManager::RefreshSceneReferences() {
  if (auto* arrow = Find<GuideArrowControl>(Inactive::Include)) guideArrowControl = arrow;
  if (auto* rig = Find<VKX_Camera>(Inactive::Include)) gameCam = rig->object->GetInChildren<Camera>(Inactive::Include);
}

void GameplayManager::SetActiveGuideArrow(bool active) {
  if (!guideArrowControl) return;
  if (active && WayPointTracker::IsLineEnabled()) return;  // the line on the road replaces the arrow
  guideArrowControl->SetActive(active);
}

void GameplayManager::ResetWaypoints() {
  if (WayPointTracker* tracker = currentCar ? currentCar->Get<WayPointTracker>() : nullptr) tracker->Reset();
}

void GameplayManager::SwitchToGameplay() {
  ResetWaypoints();
  SetActiveGuideArrow(false);
  CanvasManager::Instance()->SwitchToGameplay();
}
