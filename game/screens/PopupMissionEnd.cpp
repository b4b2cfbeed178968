/*
 * Holds what the result popups share: storing the outcome of a mission, turning it into goal and
 * result texts, and the ways out to free roam or another try. SetData has to run first, since the
 * texts and the retry read the mission and numbers it stores. The mission type selects both title
 * and content. A retry either restarts the mission or, when the player cannot pay, opens the place
 * to get the lacking resource and reports the lack.
 */
#include "game/screens/PopupMissionEnd.h"

#include "game/core/text/LocalizationManager.h"
#include "game/gameplay/GameplayManager.h"
#include "game/online/liverace/VKX_PhotonManager.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/CanvasManager.h"
#include "game/screens/DrivingHUD.h"
#include "game/screens/MissionSpot.h"
#include "game/shop/ads/GameAdManager.h"

REGISTER(PopupMissionEnd)

namespace {

// A translation tag with its English words, once for the goal and once for the player's result.
struct Titles {
  const char *goalTag, *goal, *resultTag, *result;
};

// Returns a reference into static storage, so it stays valid after the call. The grouping of types
// matches the switch in GetResultContentText; change both together, or a title will stand over a
// value of another unit.
const Titles& TitlesOf(MissionType type) {
  static constexpr Titles time{"txtGoalTime", "Goal Time", "txtYourTime", "Your Time"},
      speed{"txtTargetSpeed", "Target Speed", "txtYourSpeed", "Your Speed"},
      floor{"txtTargetFloor", "Target Floor", "txtYourFloor", "Your Floor"},
      distance{"txtTargetDistance", "Target Distance", "txtYourDistance", "Your Distance"}, none{"", "", "", ""};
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
    default:
      return none;
  }
}

std::string Title(const char* tag, const char* english) {
  // Looks at the first character only, so tag may be empty but not null.
  return *tag ? LocalizationManager::Translate(tag, english) : "";
}

void ReportMissing(const std::string& endState) {
  const PlayerInfo& player = *PlayerInfo::Instance();
  Assets::Scripts::PlayerStat stat;
  stat.counter = "pinch";
  stat.type = "mission_start";
  stat.end_state = endState;
  // Car id and level joined by an underscore: car 4 at level 2 gives "4_2".
  stat.game_mode = fmt::format("{}_{}", player.CurrentCarId(), player.GetCurrentCarLevel());
  player.AddGeneralInfoToEvent(stat);
  stat.SendEvent("Registration Complete");
}

}  // namespace

// An unset part is skipped, as in Write below, so popups with different layouts can share the same
// filling code.
void PopupMissionEnd::Show(const Ref<SceneObject>& part, bool shown) {
  if (part) part->SetActive(shown);
}
void PopupMissionEnd::Write(const Ref<Text>& text, const std::string& words) {
  if (text) text->SetWords(words);
}

std::string PopupMissionEnd::GetGoalTitleText(MissionType type) {
  return Title(TitlesOf(type).goalTag, TitlesOf(type).goal);
}
std::string PopupMissionEnd::GetResultTitleText(MissionType type) {
  return Title(TitlesOf(type).resultTag, TitlesOf(type).result);
}
std::string PopupMissionEnd::GetGoalContentText() const { return missionData ? missionData->GetGoalContentText() : ""; }
// Uses the wording of the driving display, so a place reads the same during and after the race.
std::string PopupMissionEnd::GetPositionString(int position) { return DrivingHUD::PlaceText(position); }

std::string PopupMissionEnd::GetResultContentText() const {
  if (!missionData) return "";
  switch (missionData->mType) {
    case MissionType::PickUp:
    case MissionType::Taxi:
    case MissionType::Race:
    case MissionType::Obstacle:
      // Two decimals, rounded: 83.456 gives "83.46 sec".
      return fmt::format("{:.2f} sec", timeSpent);
    case MissionType::Speed:
      return fmt::format("{:.2f} mph", finalSpeed);
    case MissionType::FloorJump:
      return MissionData::ConvertDistanceToTier(finalFloor);
    case MissionType::DistanceJump:
      return MissionData::ConvertDistanceToTier(finalDistance);
    default:
      return "";
  }
}

void PopupMissionEnd::SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers,
                              float speed, int floor, int distance, bool showRateDialog) {
  // Overrides call this before anything else, because their own texts are made from these fields.
  missionData = mission;
  gameEndReason = reason;
  timeSpent = time;
  numPassengers = passengers;
  finalSpeed = speed;
  finalFloor = floor;
  finalDistance = distance;
  isShowRateDialog = showRateDialog;
  // The popup can be filled again for a later mission; a true left from the last result would let
  // the next button work too early.
  isAnimationOver = false;
  if (fingerGuide) Run(OfferRetryFinger());
}

Routine PopupMissionEnd::OfferRetryFinger() {
  // Hides a guide left from an earlier result, then gives the player three seconds to act
  // unprompted.
  Show(fingerGuide, false);
  co_await Seconds(3);
  Show(fingerGuide, true);
}

void PopupMissionEnd::WriteGoalAndResult() {
  Write(goalTitle1, GetGoalTitleText(missionData->mType));
  Write(goalContent1, GetGoalContentText());
  Write(resultTitle1, GetResultTitleText(missionData->mType));
  Write(resultContent1, GetResultContentText());
  Write(carUpgradeLevel, PlayerInfo::Instance()->GetCurrentCarLevelProgress());
  if (currentMissionMarker) currentMissionMarker->SetMissionInfo(missionData, false);
}

void PopupMissionEnd::OnReturnToFreeRoamClick() {
  // Comes before the respawn: the end process may still be waiting to call StopCar(true), which
  // would then hit the new car.
  CanvasManager::Instance()->StopShowGameEndProcessCoroutine();
  GameplayManager& game = *GameplayManager::Instance();
  game.RespawnOnlineCar();
  game.ResetWaypoints();
  game.SetActiveGuideArrow(false);
  object->SetActive(false);
}

void PopupMissionEnd::OnRaceAgainButtonClick() {
  OnReturnToFreeRoamClick();
  // By now the result is hidden and the player is back in free roam, so a lack of gas opens its
  // popup over the running game.
  if (!PlayerInfo::Instance()->HasResource({ResourceType::Gas, PlayerInfo::ONLINE_RACE_GAS_COST}))
    return CanvasManager::Instance()->ShowAdRewardPopup(false);
  NotBuilt("VKX_PhotonManager::TryJoinRaceBackupCreate");
}

void PopupMissionEnd::OnRetyButtonClick() {
  GameplayManager& game = *GameplayManager::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  const GameStateData toMap(false, false, true);
  // Until the tutorial has been shown, this button does not restart the mission but ends the game
  // with the toMap data, and no cost is checked.
  if (!GameplayManager::IsTutorialShown()) {
    canvas.StopShowGameEndProcessCoroutine();
    object->SetActive(false);
    return game.ChangeState(GameState::GAME_END, toMap);
  }
  if (!missionData) return;
  PlayerInfo& player = *PlayerInfo::Instance();
  if (player.HasResource(missionData->cost)) {
    canvas.StopShowGameEndProcessCoroutine();
    // An own reference keeps the mission alive and unchanged, should the change of state below
    // replace missionData.
    const SharedMission mission = missionData;
    // The restart state comes first, then the mission is set going, and GAME_BEGIN follows once
    // this popup is hidden.
    game.ChangeState(GameState::MISSION_RESTART, toMap);
    player.PlayMission(mission, player.GetMissionPlayableInfo(*mission), true, false);
    object->SetActive(false);
    return game.ChangeState(GameState::GAME_BEGIN);
  }
  using ShopPanel = CurrencyShopPopup::ShopPanel;
  // Not enough to pay: the kind of cost decides which shop or offer opens. The result stays open
  // beneath, so the player can press retry again afterwards. Other kinds do nothing.
  switch (missionData->cost.rType) {
    case ResourceType::Coin:
      canvas.SwitchToMoneyPurchase(ShopPanel::Coin, false);
      return ReportMissing("out_of_coins");
    case ResourceType::Diamond:
      canvas.SwitchToMoneyPurchase(ShopPanel::Diamond, false);
      return ReportMissing("out_of_diamonds");
    case ResourceType::Gas:
      canvas.ShowAdRewardPopup(true);
      return ReportMissing("gas_empty");
    case ResourceType::EventAttempt:
      canvas.SwitchToPurchaseEventAttemptsPopup();
      return ReportMissing("out_of_event_attempts");
    default:
      return;
  }
}
