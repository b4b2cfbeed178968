#include "engine/interface/Theme.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/screens/BossCard.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/map/MissionSpot.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/screens/results/RewardsPanel.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(PopupMissionComplete)

namespace {

// "3/8"; empty if there is only one such mission, or one a day
std::string ProgressText(const MissionData& mission) {
  const int count = MissionDataManager::Instance()->GetMaxMissionCount(mission.zoneId, mission.markerType);
  if (count < 2 || mission.markerType == MissionMarkerType::Event) return "";
  return fmt::format("{}/{}", PlayerInfo::Instance()->GetMissionProgress(mission.zoneId, mission.markerType), count);
}

}  // namespace

void PopupMissionComplete::SetData(const MissionEnd& shown) {
  PopupMissionEnd::SetData(shown);
  shownRewarded = false;
  ShowPart(rewardedVideoButton, false);
  if (end.mission) ShowMission(*end.mission);
  // After the first drive, which is in a borrowed car, the player goes straight to the garage to buy one.
  const PlayerInfo& player = *PlayerInfo::Instance();
  if (player.PlayerTutorialLevel() == FirstSteps::FirstFare && player.CurrentCarId() == -1)
    GameplayManager::Instance()->ChangeState(GameState::GAME_END, GameStateData::ToGarage());
}

void PopupMissionComplete::ShowMission(const MissionData& mission) {
  SetText(missionTypeText, MissionDataUtil::ToDisplayString(mission.markerType));
  SetText(missionProgressText, ProgressText(mission));
  ShowPlace();
  SetText(gapText, GapWords());
  SetText(nextText, NextWords());
  ShowPart(bossCard, false);
  if (bossCard && IsBoss(mission.markerType)) bossCard->Show(mission, BossCard::LastWords(mission));
  WriteGoalAndResult();
  ShowRewards();
  OfferDoubleReward();
  const float ownCar = float(PlayerInfo::Instance()->CurrentCarId());  // events may lend the player another car
  ShowPart(carSection, mission.Condition(ConditionType::PlayerCarId, ownCar) == ownCar);
  ShowPart(raceAgainButton, WasLiveRace());
}

void PopupMissionComplete::ShowRewards() {
  const MissionData& mission = *end.mission;
  // PlayerInfo::MissionComplete() pays by the same fraction.
  const float fraction = PositionRewardConfig::FromMissionData(mission).GetMultiplierForPosition(end.RewardedPlace());
  const bool isOneTimeReward = end.reason == GameEndReason::SuccessOneTimeReward;
  const Rewards paid = isOneTimeReward ? mission.oneTimeRewards : PlayerInfo::ScaledRewards(mission.rewards, fraction);
  if (rewardsPanel) rewardsPanel->SetRewards(paid, /*countUp*/ true, enabledWhileCountingUp);
  const int coinsWon = end.Won() ? LookupOr(paid, ResourceType::Coin, 0) : 0;
  if (wonText) wonText->object->Parent()->SetActive(coinsWon > 0);
  SetText(wonText, Format("+{0:N0} <sprite=coin>", coinsWon));
  const int fullReward = LookupOr(mission.rewards, ResourceType::Coin, 0);
  const bool reduced = !isOneTimeReward && fullReward > 0 && fraction < 1;
  SetText(placeShare,
          reduced ? Say("{0} place: {1:N0}% of {2:N0}", GetPositionString(end.place), fraction * 100, fullReward) : "");
}

void PopupMissionComplete::ShowPlace() {
  ShowPart(positionPanel, IsOneOf(end.mission->mType, {MissionType::Race, MissionType::FreeRoam}));
  SetText(positionText, GetPositionString(std::max(end.place, 1)));
  const bool first = end.place <= 1 && end.Won();
  ShowPart(confetti, first);
  if (!positionText) return;
  const char* runnerUpColour = end.place == 2 ? "silver" : "bronze";
  positionText->colour = Theme::ColourNamed(first ? "nextTop" : runnerUpColour);
  positionText->lower = first ? std::optional<Tint>(Theme::ColourNamed("next")) : std::nullopt;
}

// An animation enlarges the place at first, but it must not reach beyond the screen. The coins that were won go below
// the title, or next to the place if that is below the title.
void PopupMissionComplete::OnLateUpdate() {
  PopupMissionEnd::OnLateUpdate();
  constexpr float gap = 40, belowTitle = 262;  // canvas units
  Rect* wonRect = wonText ? Rect::Of(wonText->object->Parent()) : nullptr;
  Rect* place = positionText ? Rect::Of(positionText->object) : nullptr;
  const Rect *title = titleText ? Rect::Of(titleText->object) : nullptr, *screen = Rect::Of(object);
  if (!wonRect || !place || !title || !screen) return;
  const float width = std::max(positionText->Preferred().x, 1.f);
  const float availableWidth = screen->Extent().x - place->At().x - gap;
  const float scale = std::min(place->Scale().x, std::max(availableWidth / width, 1.f));
  place->SetScale({scale, scale, 1});
  const bool besidePlace = placeIsBelowTitle && positionText->object->Active();
  wonRect->SetAt(besidePlace ? place->At() + vec2(width * scale + gap, wonRect->Extent().y / 2)
                             : title->At() - vec2(0, belowTitle));
}

std::string PopupMissionComplete::GapWords() const {
  if (end.mission->mType != MissionType::Race || end.gap <= 0) return "";
  if (end.place <= 1) return Say("{0} place was {1:N1} seconds behind.", GetPositionString(2), end.gap);
  return WasClose() ? Say("{0} place was {1:N1} seconds away.", GetPositionString(1), end.gap) : "";
}

// Names the next story mission and the next boss of the zone, or how many stars are still missing for the boss.
std::string PopupMissionComplete::NextWords() const {
  const int zone = end.mission->zoneId;
  if (!GameplayManager::IsTutorialShown() || WasLiveRace() || zone < 0) return "";
  PlayerInfo& player = *PlayerInfo::Instance();
  const auto nextMission = [&](MissionMarkerType type) -> const MissionData* {
    const auto* list = Lookup(MissionDataManager::Instance()->GetMissionData(zone), type);
    const size_t completed = size_t(player.GetMissionProgress(zone, type));
    return list && completed < list->missions.size() ? list->missions[completed].get() : nullptr;
  };
  const auto rewardText = [&](const MissionData& mission) {
    return Format("<sprite=coin> {0:N0}", LookupOr(player.GetMissionRewards(mission).first, ResourceType::Coin, 0));
  };
  std::string words;
  if (const MissionData* story = nextMission(MissionMarkerType::Story))
    words = Say("Next: {0}", Say(story->titleText)) + "  " + rewardText(*story);
  if (const MissionData* boss = nextMission(MissionMarkerType::Boss)) {
    const int stars = std::max(LookupOr(boss->requires_, UpgradeType::Upgrade, 0),
                               LookupOr(boss->recommends, UpgradeType::Upgrade, 0));
    const int missing = stars - player.GetCurrentCarLevel();
    if (!words.empty()) words += "\n";
    words += missing > 0 ? Say("{0} more <sprite=star> to face the boss", missing) : Say("The boss is waiting");
    words += "  " + rewardText(*boss);
  }
  return words;
}

void PopupMissionComplete::OfferDoubleReward() {
  const int* coins = Lookup(end.mission->rewards, ResourceType::Coin);
  if (end.mission->mType != MissionType::PickUp || !coins || !GameplayManager::IsTutorialShown()) return;
  if (!GameAdManager::Available() || !GameAdManager::Instance()->IsRewardedLoaded()) return;
  rewardAmount = 2 * *coins;  // on top of what the drive has already paid
  SetText(rewardedText, Say("<sprite=coin>  <b>x2 ({0})</b> WATCH AD", Format("{0:N0}", rewardAmount)));
  ShowPart(rewardedVideoButton, true);
}

// Called by content/clips/result.json. The player can't continue before that.
void PopupMissionComplete::OnMissionCompleteAnimationDone() {
  isAnimationOver = true;
  if (!end.asksToRate) return;
  Run([this]() -> Routine {
    co_await Until([this] { return !rewardsPanel || !rewardsPanel->IsCounting(); });
    co_await RealSeconds(1);  // time to read the rewards
    PlayerInfo::Instance()->Rating();
  });
}

// Lets a player who presses the back key too early press it again.
void PopupMissionComplete::OnAndroidBackButtonPressed() {
  OnNextButtonClick();
  if (!isAnimationOver && object->Active()) RegisterDialogForBackButton();
}

void PopupMissionComplete::OnNextButtonClick() {
  if (!isAnimationOver) return;  // the player may have meant to steer
  GameplayManager& game = *GameplayManager::Instance();
  // This live race was arranged in the city, so the player returns there.
  if (game.photonManager && !game.photonManager->IsJoiningFromLobby) return OnReturnToFreeRoamClick();
  GameStateData data = GameStateData::ToGarage();
  PlayerInfo& player = *PlayerInfo::Instance();
  if (GameplayManager::IsTutorialShown() && game.currentMissionData) {
    const MissionData& mission = *game.currentMissionData;
    if (mission.markerType == MissionMarkerType::Boss && player.IsZoneCleared(mission.zoneId)) {
      player.userData->isZone2UnlockOfferShown = false;
      data.showMissionScreen = true;
    }
    if (mission.markerType == MissionMarkerType::TutorialBoss) data.showMissionScreen = true;
  }
  game.ChangeState(GameState::GAME_END, data);
  if (!GameAdManager::Available() || !GameplayManager::IsTutorialShown() || shownRewarded) return;
  GameAdManager& ads = *GameAdManager::Instance();
  if (ads.AdsAllowed() && player.carUpgradeTotal >= ads.numUpgradesBeforeInterstitialsStart)
    ads.showLoadedInterstitials(int(game.gameState));
}

void PopupMissionComplete::OnRewardedButtonClick() {
  shownRewarded = true;
  // A player who closes the ad early continues some seconds later. Until then, another press on this button would
  // continue immediately, so it is hidden.
  ShowPart(rewardedVideoButton, false);
  const Action<> goOn(this, [this] {
    if (object->Active()) OnNextButtonClick();  // otherwise the ad came late, and the player has already continued
  });
  // Not bound to this popup: when the ad ends, the player may be in Feast Lane, the card game.
  const Action<> rewarded([amount = rewardAmount, goOn] {
    RewardSource source;
    source.rewardedVideo = true;
    PlayerInfo::Instance()->AddReward(ResourceType::Coin, amount, source);
    goOn();
  });
  const bool started = GameAdManager::Available() && GameAdManager::Instance()->ShowRewardedVideo(rewarded, goOn);
  if (!started) CanvasManager::Instance()->ShowOKMessagePopup(Say("Please try again momentarily."));
}
