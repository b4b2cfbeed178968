#include "game/driving/progression/quests/QuestListItem.h"

#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/shop/CarInfoPanel.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/progression/crates/CratesPopup.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/shared/core/text/Say.h"

REGISTER(QuestListItem)

namespace {

// The current zone, or the last unlocked one if the player has looked at a locked zone on the map.
int PlayableZone() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  return std::min(player.CurrentZoneId(), player.GetMaxPlayableZoneID());
}

void GoToMissions(MissionMarkerType kind) {
  CanvasManager& canvas = *CanvasManager::Instance();
  if (canvas.AskBeforeSaleEnds()) return;
  const int zone = PlayableZone();  // before the map opens, because it selects the highest zone the first time
  ShowPart(canvas.missionScreenUI, true);
  PlayerInfo& player = *PlayerInfo::Instance();
  player.userData->currentZoneId = zone;
  GameplayManager::Instance()->ChangeState(GameState::IN_MISSION_SCREEN);
  MissionScreen* map = canvas.missionScreenUI.Get();
  if (!map) return;
  map->HighlightMissionMarker(kind);
  if (kind != MissionMarkerType::Event) return;
  const SharedMission event = map->GetCurrentCycledEventMission();
  const int starsLeft = event ? int(event->Condition(ConditionType::HidesUntil)) - player.carUpgradeTotal : 0;
  if (starsLeft > 0)  // until then, the map hides the event
    canvas.ShowGenericText(
        Say("Special Event") + ": " + SayTagged("txtLocked", "Locked"),
        SayTagged("txtCollectStars", "Upgrade Cars to Collect {0} {1}!", "<sprite=\"Currency_UI\" index=1>", starsLeft),
        /*toast*/ true);
}

void GoToGarage(void (CarInfoPanel::*view)()) {
  GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE);
  CarShopController::OpenOnceInGarage(view);
}

// If the current car is fully upgraded, first selects the car with the highest level among those that aren't.
void GoToUpgrades() {
  PlayerInfo& player = *PlayerInfo::Instance();
  std::optional<int> best;
  if (player.IsFullyUpgraded(player.CurrentCarId()))
    for (const CarSaveData& car : player.userData->ownedCars.Get())
      if (!player.IsFullyUpgraded(car.carId) && (!best || player.GetCarLevel(car.carId) > player.GetCarLevel(*best)))
        best = car.carId;
  if (best) player.ChooseCar(*best);
  GoToGarage(&CarInfoPanel::UpgradeCar);
}

// Until crates are unlocked, this starts their guide, which needs all other windows to be closed.
Routine GoToCrates() {
  constexpr float timeout = 1;  // seconds
  co_await Until([] { return !Attention::IsWindowOpen(); }, timeout);
  CanvasManager::Instance()->ShowCratesScreen();
}

// Returns a function that opens the place where quests of this kind are completed, or an empty one if there is none.
std::function<void()> FindDestination(QuestType kind) {
  using enum QuestType;
  const auto toMissions = [](MissionMarkerType marker) { return [marker] { GoToMissions(marker); }; };
  switch (kind) {
    case LogIn:  // to sign in, although starting the game is enough
      return [] { CanvasManager::Instance()->ShowSettingsPopup(); };
    case RefillGasTank:
      return [] { CanvasManager::Instance()->ShowAdRewardPopup(/*watchAdButtonEnabled*/ true); };
    case CompleteLevels:
    case EarnCoins:
    case EarnDiamonds:
    case StartLevels:
    case CompleteGrindLevels:
      return toMissions(MissionMarkerType::Grind);
    case CompleteEventLevels:
    case AttemptEventLevels:
      return toMissions(MissionMarkerType::Event);
    case UseGas:
    case TravelDistance:
    case DriveForTime:
    case UseNos:
    case FindFreeRoamStars:
    case CompleteOnlineRaces:
      return toMissions(MissionMarkerType::FreeRoam);
    case UpgradeCar:
      return GoToUpgrades;
    case PurchaseSkins:
    case ChangeSkin:
      return [] { GoToGarage(&CarInfoPanel::CustomizeCar); };
    case OpenCrates:
      return [] { CanvasManager::Instance()->Run(GoToCrates()); };
    case SpendCoins:
    case SpendDiamonds:
    case RefillNos:
      return {};
  }
  return {};
}

}  // namespace

void QuestListItem::SetQuestInfo(const std::string& title, const std::string& icon, bool isClaimed,
                                 const Rewards& rewards, Action<> onQuestRewardsAccepted, QuestType questType,
                                 const std::vector<MissionMarkerType>& validMarkers, float progressNum,
                                 float requiredNum) {
  _onQuestRewardsAccepted = std::move(onQuestRewardsAccepted);
  _questType = questType;
  _validMarkers = validMarkers;
  if (requiredNum == 0) progressNum = requiredNum = 1;  // a quest that needs nothing is complete

  for (const Ref<Text>& text : {questTitleText, questTitleCompleteText}) SetText(text, title);
  if (questIconImage) questIconImage->icon = icon;
  const float progress = std::min(progressNum, requiredNum);
  const float secondsPerMinute = 60;
  if (questType == QuestType::DriveForTime)
    SetText(progressText,
            fmt::format("{}/{}", std::floor(progress / secondsPerMinute), requiredNum / secondsPerMinute));
  else
    SetText(progressText, Format("{0:0.##}/{1:0.##}", std::nearbyint(progress * 100.0) / 100, requiredNum));
  if (progressBar) {
    Rect& bar = static_cast<Rect&>(*progressBar);
    bar.SetAnchorMax({progress / requiredNum, bar.AnchorMax().y});
  }

  ShowState(progressNum >= requiredNum && !isClaimed, isClaimed);
  const int points = LookupOr(rewards, ResourceType::RacePassXP, 0);  // the only rewards that are shown
  for (const Ref<Text>& text : rewardTexts) SetText(text, fmt::format("<size=37> {}", points));
  OnUpdate();
}

void QuestListItem::ShowState(bool claimable, bool claimed) {
  for (const Ref<SceneObject>& part : {claimButton, alertBadge, rewardsReadyOutline}) ShowPart(part, claimable);
  ShowPart(questItemIncomplete, !claimed);
  ShowPart(questItemComplete, claimed);
}

bool QuestListItem::CanGo() const {
  if (_questType == QuestType::RefillGasTank)
    return PlayerInfo::Available() && PlayerInfo::Instance()->Energy() < PlayerInfo::maxEnergy;
  return bool(FindDestination(_questType));
}

void QuestListItem::OnUpdate() {
  const bool isClaimable = claimButton && claimButton->ActiveSelf();
  const bool showGoButton = !isClaimable && CanGo();
  ShowPart(claimButtonParent, !showGoButton);
  ShowPart(goButton, showGoButton);
}

void QuestListItem::OnQuestRewardsAccepted() {
  ShowState(/*claimable*/ false, /*claimed*/ true);
  if (racePassXP_Particle_Spawner) racePassXP_Particle_Spawner->SpawnLerpingObject();
  _onQuestRewardsAccepted();
}

// Prefers a mission that counts for the quest and can still be played. Otherwise, opens the place for such quests.
void QuestListItem::OnGoPress() {
  const auto closeWindow = [this] {
    if (QuestsRacePassScreen* window = object->GetInParents<QuestsRacePassScreen>()) window->CloseScreen();
  };
  MissionData wanted;
  wanted.zoneId = PlayableZone();
  for (const MissionMarkerType marker : _validMarkers) {
    wanted.markerType = marker;
    if (!PlayerInfo::Instance()->CanPlayMission(wanted)) continue;
    closeWindow();
    return GoToMissions(marker);
  }
  if (const auto goThere = FindDestination(_questType)) {
    closeWindow();
    goThere();
  }
}
