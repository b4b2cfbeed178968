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

void PopupMissionComplete::SetData(const MissionEnd& shown) {
  PopupMissionEnd::SetData(shown);
  shownRewarded = false;
  ShowPart(rewardedVideoButton, false);
  PlayerInfo& player = *PlayerInfo::Instance();
  if (end.mission) {
    Write(missionTypeText, MissionDataUtil::ToDisplayString(end.mission->markerType));
    const int most = MissionDataManager::Instance()->GetMaxMissionCount(end.mission->zoneId, end.mission->markerType);
    const int done = player.GetMissionProgress(end.mission->zoneId, end.mission->markerType);
    const bool inOrder = most >= 2 && end.mission->markerType != MissionMarkerType::Event;  // there is one event a day
    Write(missionProgressText, inOrder ? fmt::format("{}/{}", done, most) : "");
    const bool hasPlace = end.mission->mType == MissionType::Race || end.mission->mType == MissionType::FreeRoam;
    ShowPart(positionPanel, hasPlace);
    Write(positionText, GetPositionString(std::max(end.place, 1)));
    Cheer();
    Write(gapText, GapWords());
    Write(nextText, NextWords());
    ShowPart(bossCard, false);
    if (bossCard && IsBoss(end.mission->markerType)) bossCard->Show(*end.mission, BossCard::LastWords(*end.mission));
    WriteGoalAndResult();
    const bool once = end.reason == GameEndReason::SuccessOneTimeReward;
    const Rewards paid = once ? end.mission->oneTimeRewards : PaidRewards();
    if (rewardsPanel) rewardsPanel->SetRewards(paid, true, enabledWhileCountingUp);
    const int sum = end.Won() ? LookupOr(paid, ResourceType::Coin, 0) : 0;
    if (wonText) wonText->object->Parent()->SetActive(sum > 0);
    Write(wonText, Format("+{0:N0} <sprite=coin>", sum));
    const int coins = LookupOr(end.mission->rewards, ResourceType::Coin, 0);
    const bool part = !once && coins > 0 && PlaceShare() < 1;
    Write(placeShare,
          part ? Say("{0} place: {1:N0}% of {2:N0}", GetPositionString(end.place), PlaceShare() * 100, coins) : "");
    OfferDoubleReward();
    const float own = float(player.CurrentCarId());
    // Events may lend the player another car.
    ShowPart(carSection, end.mission->Condition(ConditionType::PlayerCarId, own) == own);
    ShowPart(raceAgainButton, WasLiveRace());
  }
  if (player.PlayerTutorialLevel() == FirstSteps::FirstFare && player.CurrentCarId() == -1)
    GameplayManager::Instance()->ChangeState(GameState::GAME_END, GameStateData::ToGarage());
}

void PopupMissionComplete::Cheer() {
  const bool first = end.place <= 1 && end.Won();
  ShowPart(confetti, first);
  if (!positionText) return;
  positionText->colour = Theme::ColourNamed(first ? "nextTop" : end.place == 2 ? "silver" : "bronze");
  positionText->lower = first ? std::optional<Tint>(Theme::ColourNamed("next")) : std::nullopt;
}

// The place is enlarged at first, but must not reach beyond the screen. The sum goes below the title, or to the right
// of the place if the place is there.
void PopupMissionComplete::OnLateUpdate() {
  PopupMissionEnd::OnLateUpdate();
  constexpr float gap = 40, belowTitle = 262;  // canvas units
  Rect* sum = wonText ? Rect::Of(wonText->object->Parent()) : nullptr;
  Rect* place = positionText ? Rect::Of(positionText->object) : nullptr;
  const Rect *title = titleText ? Rect::Of(titleText->object) : nullptr, *screen = Rect::Of(object);
  if (!sum || !place || !title || !screen) return;
  const float width = std::max(positionText->Preferred().x, 1.f), room = screen->Extent().x - place->At().x - gap;
  const float scale = std::min(place->Scale().x, std::max(room / width, 1.f));
  place->SetScale({scale, scale, 1});
  const bool below = place->At().x == title->At().x && positionText->object->Active();
  sum->SetAt(below ? place->At() + vec2(width * scale + gap, sum->Extent().y / 2) : title->At() - vec2(0, belowTitle));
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
  const auto next = [&](MissionMarkerType kind) -> const MissionData* {
    const auto* list = Lookup(MissionDataManager::Instance()->GetMissionData(zone), kind);
    const size_t done = size_t(player.GetMissionProgress(zone, kind));
    return list && done < list->missions.size() ? list->missions[done].get() : nullptr;
  };
  const auto pay = [&](const MissionData& mission) {
    return Format("<sprite=coin> {0:N0}", LookupOr(player.GetMissionRewards(mission).first, ResourceType::Coin, 0));
  };
  std::string words;
  if (const MissionData* story = next(MissionMarkerType::Story))
    words = Say("Next: {0}", Say(story->titleText)) + "  " + pay(*story);
  if (const MissionData* boss = next(MissionMarkerType::Boss)) {
    const int stars = std::max(LookupOr(boss->requires_, UpgradeType::Upgrade, 0),
                               LookupOr(boss->recommends, UpgradeType::Upgrade, 0)) -
                      player.GetCurrentCarLevel();
    if (!words.empty()) words += "\n";
    words += stars > 0 ? Say("{0} more <sprite=star> to face the boss", stars) + "  " + pay(*boss)
                       : Say("The boss is waiting") + "  " + pay(*boss);
  }
  return words;
}

// The same fraction as in GameplayManager::Pay.
float PopupMissionComplete::PlaceShare() const {
  return PositionRewardConfig::FromMissionData(*end.mission).GetMultiplierForPosition(end.PaidPlace());
}

Rewards PopupMissionComplete::PaidRewards() const {
  return PlayerInfo::ScaledRewards(end.mission->rewards, PlaceShare());
}

void PopupMissionComplete::OfferDoubleReward() {
  const auto coins = end.mission->rewards.find(ResourceType::Coin);
  if (end.mission->mType != MissionType::PickUp || coins == end.mission->rewards.end() || !GameAdManager::Available() ||
      !GameplayManager::IsTutorialShown())
    return;
  if (!GameAdManager::Instance()->IsRewardedLoaded()) return;
  rewardAmount = 2 * coins->second;  // on top of what the drive has already paid
  Write(rewardedText, Say("<sprite=coin>  <b>x2 ({0})</b> WATCH AD", Format("{0:N0}", rewardAmount)));
  ShowPart(rewardedVideoButton, true);
}

// Called by content/clips/result.json. The player can't continue before that.
void PopupMissionComplete::OnMissionCompleteAnimationDone() {
  isAnimationOver = true;
  if (!end.asksToRate) return;
  Run([this]() -> Routine {
    co_await Until([this] { return !rewardsPanel || !rewardsPanel->Counts(); });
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
  if (!isAnimationOver) return;  // the press was still meant for the car
  GameplayManager& game = *GameplayManager::Instance();
  if (game.photonManager && !game.photonManager->IsJoiningFromLobby)
    return OnReturnToFreeRoamClick();  // the race was arranged in the city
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
  // Hidden, because a player who closes the ad early continues soon anyway. Another press would do so immediately.
  ShowPart(rewardedVideoButton, false);
  const Action<> goOn(this, [this] {
    if (object->Active()) OnNextButtonClick();  // otherwise the ad came late, and the player has already continued
  });
  const Action<> rewarded([amount = rewardAmount, goOn] {  // also if the player is in Feast Lane by then
    RewardSource source;
    source.rewardedVideo = true;
    PlayerInfo::Instance()->AddReward(ResourceType::Coin, amount, source);
    goOn();
  });
  const bool started = GameAdManager::Available() && GameAdManager::Instance()->ShowRewardedVideo(rewarded, goOn);
  if (!started) CanvasManager::Instance()->ShowOKMessagePopup(Say("Please try again momentarily."));
}
