#include "game/gameplay/GameplayManager.h"

#include "engine/draw/Camera.h"
#include "game/gameplay/FadeCamera.h"
#include "game/online/liverace/VKX_PhotonManager.h"
#include "game/save/player/PlayerInfo.h"

REGISTER(GameplayManager)

bool GameplayManager::IsTutorialShown() {
  return PlayerInfo::Available() && PlayerInfo::Instance()->PlayerTutorialLevel() >= 5;
}

void GameplayManager::SetTracksParents(RacingMode*, SpeedCameraMode*, FreeRoamMode*, ObstacleMode*, FloorJumpMode*,
                                       DistanceJumpMode*) {
  NotBuilt("GameplayManager::SetTracksParents");
}
void GameplayManager::RefreshSceneReferences() { NotBuilt("GameplayManager::RefreshSceneReferences"); }
VKX_CarControllerV3* GameplayManager::GetCurrentCar() {
  NotBuilt("GameplayManager::GetCurrentCar");
  return {};
}
void GameplayManager::GameStateGameBegin() { NotBuilt("GameplayManager::GameStateGameBegin"); }
void GameplayManager::StartGame(VKX_CarControllerV3*) { NotBuilt("GameplayManager::StartGame"); }
void GameplayManager::PrepareGameMode() { NotBuilt("GameplayManager::PrepareGameMode"); }
void GameplayManager::PreparePassenger() { NotBuilt("GameplayManager::PreparePassenger"); }
void GameplayManager::PrepareRacing() { NotBuilt("GameplayManager::PrepareRacing"); }
void GameplayManager::ParepareObstacleMode() { NotBuilt("GameplayManager::ParepareObstacleMode"); }
void GameplayManager::PrepareSpeedCameraMode() { NotBuilt("GameplayManager::PrepareSpeedCameraMode"); }
void GameplayManager::PrepareFloorJumpMode() { NotBuilt("GameplayManager::PrepareFloorJumpMode"); }
void GameplayManager::PrepareDistanceJumpMode() { NotBuilt("GameplayManager::PrepareDistanceJumpMode"); }
void GameplayManager::PrepareFreeRoam() { NotBuilt("GameplayManager::PrepareFreeRoam"); }
void GameplayManager::SetCarPositions(MissionMode&) { NotBuilt("GameplayManager::SetCarPositions"); }
void GameplayManager::SetupWayPoints(RacingTrack&) { NotBuilt("GameplayManager::SetupWayPoints"); }
bool GameplayManager::ShouldEnableMissionTraffic() const {
  NotBuilt("GameplayManager::ShouldEnableMissionTraffic");
  return {};
}
void GameplayManager::SpawnTrafficAfterPlayerPositioned() {
  NotBuilt("GameplayManager::SpawnTrafficAfterPlayerPositioned");
}
int GameplayManager::GetMissionsNearBy() const {
  NotBuilt("GameplayManager::GetMissionsNearBy");
  return {};
}
void GameplayManager::SetActiveGuideArrow(bool) { NotBuilt("GameplayManager::SetActiveGuideArrow"); }
void GameplayManager::ResetWaypoints() { NotBuilt("GameplayManager::ResetWaypoints"); }
void GameplayManager::SwitchToGameplay() { NotBuilt("GameplayManager::SwitchToGameplay"); }
void GameplayManager::StartCountdown() { NotBuilt("GameplayManager::StartCountdown"); }
Routine GameplayManager::CountDown(int) {
  NotBuilt("GameplayManager::CountDown");
  co_return;
}
Routine GameplayManager::IntroCameraSequence() {
  NotBuilt("GameplayManager::IntroCameraSequence");
  co_return;
}
Routine GameplayManager::TrackIntroCam(Ref<SceneObject>) {
  NotBuilt("GameplayManager::TrackIntroCam");
  co_return;
}
Routine GameplayManager::NormalIntroCam() {
  NotBuilt("GameplayManager::NormalIntroCam");
  co_return;
}
Routine GameplayManager::ManualIntroCam() {
  NotBuilt("GameplayManager::ManualIntroCam");
  co_return;
}
SceneObject* GameplayManager::GetTrackIntroCam() const {
  NotBuilt("GameplayManager::GetTrackIntroCam");
  return {};
}
void GameplayManager::OnGetGasInput() { NotBuilt("GameplayManager::OnGetGasInput"); }
Routine GameplayManager::EnablePhysicsAfterDelay(Ref<RigidBody>) {
  NotBuilt("GameplayManager::EnablePhysicsAfterDelay");
  co_return;
}
void GameplayManager::OnFinishLineCrossed(VKX_CarControllerV3*, VKX_PhotonNetwork*) {
  NotBuilt("GameplayManager::OnFinishLineCrossed");
}
void GameplayManager::OnRaceFinished(GameEndReason) { NotBuilt("GameplayManager::OnRaceFinished"); }
void GameplayManager::OptimizedOnRaceFinished(GameEndReason, bool) {
  NotBuilt("GameplayManager::OptimizedOnRaceFinished");
}
void GameplayManager::MissionComplete(int, int) { NotBuilt("GameplayManager::MissionComplete"); }
void GameplayManager::TutorialMissionComplete() { NotBuilt("GameplayManager::TutorialMissionComplete"); }
void GameplayManager::FailMission(GameEndReason, float, int, int) { NotBuilt("GameplayManager::FailMission"); }
void GameplayManager::OnFallenOffTrack(VKX_CarControllerV3*) { NotBuilt("GameplayManager::OnFallenOffTrack"); }
void GameplayManager::OnMissionPicked(const std::shared_ptr<Mission>&) { NotBuilt("GameplayManager::OnMissionPicked"); }
void GameplayManager::MissionStart() { NotBuilt("GameplayManager::MissionStart"); }
void GameplayManager::OnDelivered() { NotBuilt("GameplayManager::OnDelivered"); }
void GameplayManager::ShowAllMissions(bool) { NotBuilt("GameplayManager::ShowAllMissions"); }
void GameplayManager::StopBossCar() { NotBuilt("GameplayManager::StopBossCar"); }
void GameplayManager::CleanUpGame() { NotBuilt("GameplayManager::CleanUpGame"); }
void GameplayManager::ShowCarOffers() { NotBuilt("GameplayManager::ShowCarOffers"); }
std::string GameplayManager::GetMissionObjective() const {
  NotBuilt("GameplayManager::GetMissionObjective");
  return {};
}
void GameplayManager::UpdateMissionObjective() { NotBuilt("GameplayManager::UpdateMissionObjective"); }
void GameplayManager::PauseTimer() { NotBuilt("GameplayManager::PauseTimer"); }
void GameplayManager::ResumeTimer() { NotBuilt("GameplayManager::ResumeTimer"); }
void GameplayManager::RewindGame() { NotBuilt("GameplayManager::RewindGame"); }
bool GameplayManager::IsMissionFailed() const {
  NotBuilt("GameplayManager::IsMissionFailed");
  return {};
}
void GameplayManager::SendLevelCompleteEvent(const LevelComplete&) {
  NotBuilt("GameplayManager::SendLevelCompleteEvent");
}
void GameplayManager::SendLevelCompleteEvent(MissionEndState) { NotBuilt("GameplayManager::SendLevelCompleteEvent"); }
std::string GameplayManager::GetLevelCompleteTypeWithRacePlacement(const std::string&, const MissionData&, bool, int,
                                                                   MissionEndState) {
  NotBuilt("GameplayManager::GetLevelCompleteTypeWithRacePlacement");
  return {};
}
void GameplayManager::GameStateGameRejoin() { NotBuilt("GameplayManager::GameStateGameRejoin"); }
void GameplayManager::GameStateReconnect() { NotBuilt("GameplayManager::GameStateReconnect"); }
Routine GameplayManager::InitializeCarAfterPhotonView(bool) {
  NotBuilt("GameplayManager::InitializeCarAfterPhotonView");
  co_return;
}
void GameplayManager::PrepareOnlineRace(int, VKX_CarControllerV3*) { NotBuilt("GameplayManager::PrepareOnlineRace"); }
void GameplayManager::SetOnlineCarPositions(MissionMode&, bool) { NotBuilt("GameplayManager::SetOnlineCarPositions"); }
void GameplayManager::RespawnOnlineCar() { NotBuilt("GameplayManager::RespawnOnlineCar"); }
void GameplayManager::InitTutorialPrefab() { NotBuilt("GameplayManager::InitTutorialPrefab"); }
void GameplayManager::SetupCameraForFirstTutorial() { NotBuilt("GameplayManager::SetupCameraForFirstTutorial"); }
void GameplayManager::PrepareTutorialMode() { NotBuilt("GameplayManager::PrepareTutorialMode"); }
void GameplayManager::PrepareRaceForTutorial() { NotBuilt("GameplayManager::PrepareRaceForTutorial"); }
void GameplayManager::PreparePassengerForTutorial() { NotBuilt("GameplayManager::PreparePassengerForTutorial"); }
void GameplayManager::OnTutorialMissionFail(GameEndReason, float, int, int) {
  NotBuilt("GameplayManager::OnTutorialMissionFail");
}
void GameplayManager::CarHitsPassengerPickupPoint() { NotBuilt("GameplayManager::CarHitsPassengerPickupPoint"); }
void GameplayManager::ReactivateInGameObjectsForTutorial() {
  NotBuilt("GameplayManager::ReactivateInGameObjectsForTutorial");
}
void GameplayManager::OnMissionStartTutorialFix(MissionMarkerType) {
  NotBuilt("GameplayManager::OnMissionStartTutorialFix");
}
bool GameplayManager::IsShowRateUsDialog() const {
  NotBuilt("GameplayManager::IsShowRateUsDialog");
  return {};
}
void GameplayManager::CheckForFCMGrant() { NotBuilt("GameplayManager::CheckForFCMGrant"); }
void GameplayManager::OnOkFCMGrantPopupButton() { NotBuilt("GameplayManager::OnOkFCMGrantPopupButton"); }
void GameplayManager::OnStart() { NotBuilt("GameplayManager::OnStart"); }
void GameplayManager::OnUpdate() { NotBuilt("GameplayManager::OnUpdate"); }
void GameplayManager::GameStateInGarage(const std::optional<GameStateData>&) {
  NotBuilt("GameplayManager::GameStateInGarage");
}
void GameplayManager::GameStateInMissionScreen() { NotBuilt("GameplayManager::GameStateInMissionScreen"); }
void GameplayManager::GameStateLoading() { NotBuilt("GameplayManager::GameStateLoading"); }
void GameplayManager::OnGameEnd(const std::optional<GameStateData>&) { NotBuilt("GameplayManager::OnGameEnd"); }
void GameplayManager::ChangeState(GameState, const std::optional<GameStateData>&) {
  NotBuilt("GameplayManager::ChangeState");
}
