#include "game/driving/screens/results/PopupMissionEnd.h"

#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/DrivingHUD.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/driving/screens/map/MissionSpot.h"
#include "game/shared/core/text/Say.h"

REGISTER(PopupMissionEnd)

namespace {

struct Titles {
  const char *goalTag, *goal, *resultTag, *result;
};

const Titles& TitlesOf(MissionType type) {
  static constexpr Titles time{"txtGoalTime", "Goal Time", "txtYourTime", "Your Time"};
  static constexpr Titles speed{"txtTargetSpeed", "Target Speed", "txtYourSpeed", "Your Speed"};
  static constexpr Titles floor{"txtTargetFloor", "Target Floor", "txtYourFloor", "Your Floor"};
  static constexpr Titles distance{"txtTargetDistance", "Target Distance", "txtYourDistance", "Your Distance"};
  static constexpr Titles none{"", "", "", ""};
  switch (type) {
    case MissionType::PickUp:
    case MissionType::Taxi:
    case MissionType::Race:
    case MissionType::Obstacle:
      return time;
    case MissionType::Speed:
      return speed;
    case MissionType::FloorJump:
      return floor;
    case MissionType::DistanceJump:
      return distance;
    case MissionType::Boss:
    case MissionType::TutorialBoss:
    case MissionType::FreeRoam:
    case MissionType::Completed:
    case MissionType::Locked:
      break;
  }
  return none;
}

std::string Title(const char* tag, const char* english) { return *tag ? SayTagged(tag, english) : ""; }

void PoseCar(bool wanted) {
  if (CarManager::Available() && CarManager::Instance()->carCam) CarManager::Instance()->carCam->Pose(wanted);
}

}  // namespace

void PopupMissionEnd::OnEnable() {
  QvDialogMono::OnEnable();
  PoseCar(true);
}
void PopupMissionEnd::OnDisable() {
  QvDialogMono::OnDisable();
  PoseCar(false);
}

std::string PopupMissionEnd::GetGoalTitleText(MissionType type) {
  return Title(TitlesOf(type).goalTag, TitlesOf(type).goal);
}
std::string PopupMissionEnd::GetResultTitleText(MissionType type) {
  return Title(TitlesOf(type).resultTag, TitlesOf(type).result);
}
std::string PopupMissionEnd::GetGoalContentText() const { return end.mission ? end.mission->GetGoalContentText() : ""; }

bool PopupMissionEnd::WasLiveRace() const {
  return IsOneOf(end.reason, {GameEndReason::OnlineRaceWon, GameEndReason::OnlineRaceLost});
}

bool PopupMissionEnd::WasClose() const {
  constexpr float close = 10;  // seconds
  return end.gap > 0 && end.gap < close;
}

std::string PopupMissionEnd::GetPositionString(int place) { return DrivingHUD::PlaceText(place); }

std::string PopupMissionEnd::GetResultContentText() const {
  if (!end.mission) return "";
  switch (end.mission->mType) {
    case MissionType::PickUp:
    case MissionType::Taxi:
    case MissionType::Race:
    case MissionType::Obstacle:
      return Say("{0:N2} sec", end.timeSpent);
    case MissionType::Speed:
      return Say("{0:N2} mph", end.speed);
    case MissionType::FloorJump:
      return MissionData::ConvertDistanceToTier(end.floor);
    case MissionType::DistanceJump:
      return MissionData::ConvertDistanceToTier(end.distance);
    case MissionType::Boss:
    case MissionType::TutorialBoss:
    case MissionType::FreeRoam:
    case MissionType::Completed:
    case MissionType::Locked:
      break;
  }
  return "";
}

void PopupMissionEnd::SetData(const MissionEnd& shown) {
  end = shown;
  isAnimationOver = false;
  if (fingerGuide) Run(ShowFingerLater());
}

// Puts the place after the title, or below it if there isn't enough room for both beside the panel. Languages and
// screens differ too much for fixed positions.
void PopupMissionEnd::LayOutPlace() {
  constexpr float gap = 56;  // canvas units
  Rect* title = titleText ? Rect::Of(titleText->object) : nullptr;
  Rect* place = positionText ? Rect::Of(positionText->object) : nullptr;
  const Rect *panelRect = Rect::Of(panel.Get()), *screen = Rect::Of(object);
  if (!title || !place || !panelRect || !screen) return;

  const auto upperLeft = [](const Rect& rect) { return vec2(rect.Position()) + rect.Low() + vec2(0, rect.Extent().y); };
  const vec2 titleCorner = upperLeft(*title), panelCorner = upperLeft(*panelRect);
  const bool panelBeside = panelCorner.y > titleCorner.y - title->Extent().y;  // on portrait screens the panel is below
  const float availableWidth =
      (panelBeside ? panelCorner.x : screen->Low().x + screen->Extent().x) - gap - titleCorner.x;
  title->SetSize({availableWidth, title->Size().y});

  const vec2 titleSize = titleText->Preferred();
  const float height = place->Extent().y, pivotToTop = height * (1 - place->Pivot().y);
  placeIsBelowTitle = titleSize.x + gap + positionText->Preferred().x > availableWidth;
  const vec2 offset = placeIsBelowTitle ? vec2(0, -titleSize.y) : vec2(titleSize.x + gap, (height - titleSize.y) / 2);
  place->SetAt(title->At() + offset - vec2(0, pivotToTop));
}

Routine PopupMissionEnd::ShowFingerLater() {
  constexpr float fingerDelay = 3;  // seconds
  ShowPart(fingerGuide, false);
  co_await Seconds(fingerDelay);
  ShowPart(fingerGuide, true);
}

void PopupMissionEnd::WriteGoalAndResult() {
  // Free roaming has neither goal nor result. Hiding the titles for good is fine: live races have their own popups,
  // which never need them.
  if (end.mission->mType == MissionType::FreeRoam)
    for (const auto& title : {goalTitle1, resultTitle1})
      if (title) title->object->Parent()->SetActive(false);
  SetText(goalTitle1, GetGoalTitleText(end.mission->mType));
  SetText(goalContent1, GetGoalContentText());
  SetText(resultTitle1, GetResultTitleText(end.mission->mType));
  SetText(resultContent1, GetResultContentText());
  SetText(carUpgradeLevel, PlayerInfo::Instance()->GetCurrentCarLevelProgress());
  if (currentMissionMarker) currentMissionMarker->SetMissionInfo(end.mission, /*isComplete*/ false);
}

void PopupMissionEnd::OnReturnToFreeRoamClick() {
  CanvasManager::Instance()->StopShowGameEndProcessCoroutine();
  GameplayManager& game = *GameplayManager::Instance();
  game.RespawnOnlineCar();
  CarManager::Instance()->ResetCamera();  // the player drives on in the same car
  game.ResetWaypoints();
  game.SetActiveGuideArrow(false);
  object->SetActive(false);
}

namespace {

Routine QueueForRace() {
  constexpr float searchDelay = 3;  // seconds
  co_await Seconds(searchDelay);
  VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get();
  const VKX_CarControllerV3* car = GameplayManager::PlayersCar();
  if (car && car->liveRaceStatus != LiveRaceStatus::None) co_return;  // the player has accepted another race meanwhile
  if (!rooms) co_return;
  const bool hasRace = rooms->TryJoinRaceBackupCreate(rooms->IsJoiningFromLobby);
  if (hasRace) co_return;
  CanvasManager::Instance()->ShowGenericText(Say("All Race Lobbies are Occupied"),
                                             Say("Please try again in a few minutes."), /*toast*/ true);
}

}  // namespace

void PopupMissionEnd::OnRaceAgainButtonClick() {
  OnReturnToFreeRoamClick();
  if (!PlayerInfo::Instance()->HasResource({ResourceType::Gas, PlayerInfo::ONLINE_RACE_GAS_COST}))
    return CanvasManager::Instance()->ShowAdRewardPopup(/*watchAdButtonEnabled*/ false);
  // On the canvas, because this popup is hidden, which stops its own routines.
  CanvasManager::Instance()->Run(QueueForRace, "race queue");
}

void PopupMissionEnd::OnRetyButtonClick() {
  GameplayManager& game = *GameplayManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  const GameStateData toMap = GameStateData::ToMap();
  if (!GameplayManager::IsTutorialShown()) {  // during the tutorial, the player restarts it from the map
    canvas.StopShowGameEndProcessCoroutine();
    object->SetActive(false);
    game.ChangeState(GameState::GAME_END, toMap);
    if (end.mission && canvas.missionScreenUI) canvas.missionScreenUI->HighlightMissionMarker(end.mission->markerType);
    return;
  }
  if (!end.mission) return;
  PlayerInfo& player = *PlayerInfo::Instance();
  if (!player.HasResource(end.mission->cost)) return canvas.OfferMoreOf(end.mission->cost.rType);
  canvas.StopShowGameEndProcessCoroutine();
  const SharedMission mission = end.mission;
  game.ChangeState(GameState::MISSION_RESTART, toMap);
  player.PlayMission(mission, player.GetMissionPlayableInfo(*mission), PlayerInfo::StartType::Restart);
  object->SetActive(false);
  game.ChangeState(GameState::GAME_BEGIN);
}
