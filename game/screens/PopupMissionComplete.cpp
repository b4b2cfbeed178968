/*
 * Fills the popup for a won mission or an online race and handles its buttons. SetData stores the
 * result through the base class, then writes progress, place, goal and rewards from the stored
 * mission. Both video callbacks end in OnNextButtonClick, which leaves for free roam or moves the
 * game to GAME_END. The flag shownRewarded links the two buttons: it keeps an interstitial from
 * following a rewarded video.
 */
#include "game/core/EventManager.h"
#include "game/gameplay/GameplayManager.h"
#include "game/missions/MissionDataManager.h"
#include "game/online/liverace/VKX_PhotonManager.h"
#include "game/save/player/PlayerData.h"
#include "game/save/player/PlayerInfo.h"
#include "game/screens/CanvasManager.h"
#include "game/screens/MissionSpot.h"
#include "game/screens/PopupMissionEnd.h"
#include "game/screens/RewardsPanel.h"
#include "game/shop/ads/GameAdManager.h"

REGISTER(PopupMissionComplete)

void PopupMissionComplete::SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers,
                                   float speed, int floor, int distance, bool showRateDialog, int position) {
  // Set first, because the other SetData reads it for the place text and for the share of the
  // reward.
  playerPosition = position;
  SetData(mission, reason, time, passengers, speed, floor, distance, showRateDialog);
}

void PopupMissionComplete::SetData(const SharedMission& mission, GameEndReason reason, float time, int passengers,
                                   float speed, int floor, int distance, bool showRateDialog) {
  PopupMissionEnd::SetData(mission, reason, time, passengers, speed, floor, distance, showRateDialog);
  shownRewarded = false;
  Show(rewardedVideoButton, false);
  PlayerInfo& player = *PlayerInfo::Instance();
  if (missionData) {
    Write(missionTypeText, MissionDataUtil::ToDisplayString(missionData->markerType));
    const int most = MissionDataManager::Instance()->GetMaxMissionCount(missionData->zoneId, missionData->markerType);
    const int done = player.GetMissionProgress(missionData->zoneId, missionData->markerType);
    // A counter makes sense from two missions on: 1 done of 3 gives "1/3", while a single mission
    // gets none.
    Write(missionProgressText, most >= 2 ? fmt::format("{}/{}", done, most) : "");
    const bool placed = missionData->mType == MissionType::Race || missionData->mType == MissionType::FreeRoam;
    Show(positionPanel, placed);
    Write(positionText, GetPositionString(playerPosition));
    WriteGoalAndResult();
    const bool once = reason == GameEndReason::SuccessOneTimeReward;
    // A one-time reward is shown in full; otherwise PaidRewards first applies the share for the
    // place.
    if (rewardsPanel)
      rewardsPanel->SetRewards(once ? missionData->oneTimeRewards : PaidRewards(), true, enabledWhileCountingUp);
    OfferDoubleReward();
    Show(raceAgainButton, reason == GameEndReason::OnlineRaceWon || reason == GameEndReason::OnlineRaceLost);
  }
  // At tutorial level 1 with car id -1 the game moves on at once, without waiting for a button and
  // even without mission data.
  if (player.PlayerTutorialLevel() == 1 && player.CurrentCarId() == -1)
    GameplayManager::Instance()->ChangeState(GameState::GAME_END, GameStateData(false, false, false));
}

// What was booked: a lower place pays a part.
Rewards PopupMissionComplete::PaidRewards() const {
  // A copy, so that scaling does not alter the mission's own rewards, which others share.
  Rewards paid = missionData->rewards;
  if (missionData->mType != MissionType::Race) return paid;
  const float share = PositionRewardConfig::FromMissionData(*missionData).GetMultiplierForPosition(playerPosition);
  // Other kinds are paid in full. The count test keeps operator[] from adding a zero entry. Halves
  // round away from zero: 25 coins at a share of 0.5 are 12.5 and become 13.
  for (const ResourceType kind : {ResourceType::Coin, ResourceType::Diamond})
    if (paid.count(kind)) paid[kind] = int(std::lround(float(paid[kind]) * share));
  return paid;
}

void PopupMissionComplete::OfferDoubleReward() {
  const auto coins = missionData->rewards.find(ResourceType::Coin);
  if (missionData->mType != MissionType::PickUp || coins == missionData->rewards.end() || !GameAdManager::Available() ||
      !GameplayManager::IsTutorialShown())
    return;
  // Kept for OnRewardedButtonClick: a mission that pays 150 coins sets 300 here.
  rewardAmount = 2 * coins->second;
  NotBuilt("GameAdManager::IsRewardedVideoLoaded");
}

void PopupMissionComplete::OnMissionCompleteAnimationDone() {
  isAnimationOver = true;
  if (isShowRateDialog) PlayerInfo::Instance()->Rating();
}

void PopupMissionComplete::OnAndroidBackButtonPressed() { OnNextButtonClick(); }

void PopupMissionComplete::OnNextButtonClick() {
  GameplayManager& game = *GameplayManager::Instance();
  // Tested before the animation, so a player in an online session can return to free roam while it
  // still runs.
  if (game.photonManager && !game.photonManager->IsJoiningFromLobby) return OnReturnToFreeRoamClick();
  // Ignores early presses, the back key included, until OnMissionCompleteAnimationDone has run.
  if (!isAnimationOver) return;
  GameStateData data(false, false, false);
  PlayerInfo& player = *PlayerInfo::Instance();
  if (GameplayManager::IsTutorialShown() && game.currentMissionData) {
    const MissionData& mission = *game.currentMissionData;
    // Beating the boss that clears a zone leads to the map, and the unlock offer counts as not
    // shown again.
    if (mission.markerType == MissionMarkerType::Boss && player.IsZoneCleared(mission.zoneId)) {
      player.userData->isZone2UnlockOfferShown = false;
      data.showMissionScreen = true;
    }
    if (mission.markerType == MissionMarkerType::TutorialBoss) data.showMissionScreen = true;
  }
  game.ChangeState(GameState::GAME_END, data);
  if (!GameAdManager::Available() || !GameplayManager::IsTutorialShown() || shownRewarded) return;
  GameAdManager& ads = *GameAdManager::Instance();
  // Asked after the change of state, so the state handed over is the one the game is in by then.
  if (ads.AdsAllowed() && player.carUpgradeTotal >= ads.numUpgradesBeforeInterstitialsStart)
    ads.showLoadedInterstitials(int(game.gameState));
}

void PopupMissionComplete::OnRewardedButtonClick() {
  // Set before the video starts, since either callback may lead to OnNextButtonClick, which reads
  // it.
  shownRewarded = true;
  const Action<> rewarded(this, [this] {
    RewardSource source;
    source.rewardedVideo = true;
    PlayerInfo::Instance()->AddReward(ResourceType::Coin, rewardAmount, source);
    OnNextButtonClick();
  });
  // The first callback books the coins and moves on; the second moves on without coins.
  const bool started = GameAdManager::Available() && GameAdManager::Instance()->ShowRewardedVideo(
                                                         rewarded, {this, &PopupMissionComplete::OnNextButtonClick});
  if (!started) CanvasManager::Instance()->ShowOKMessagePopup("Please try again momentarily.");
}
