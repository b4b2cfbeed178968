#include "game/driving/screens/map/MissionInfoPanel.h"

#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/FreeRoamMode.h"
#include "game/driving/missions/TemporaryZoneUnlocks.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/hud/PromptReports.h"
#include "game/driving/screens/map/EntryPanel.h"
#include "game/driving/screens/map/FreeRoamPopup.h"
#include "game/driving/screens/results/RewardsPanel.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"

REGISTER(MissionInfoPanel)

namespace {

using Reason = MissionPlayableReason;

const char* ColourNameOf(MissionMarkerType type) {
  switch (type) {
    case MissionMarkerType::Boss:
    case MissionMarkerType::TutorialBoss:
      return "boss";
    case MissionMarkerType::Story:
    case MissionMarkerType::Tutorial:
      return "story";
    case MissionMarkerType::Grind:
      return "side";
    case MissionMarkerType::FreeRoam:
      return "freeRoaming";
    case MissionMarkerType::Event:
    case MissionMarkerType::LiveRace:
      break;
  }
  return "special";
}

std::string DefaultTitle(MissionType type) {
  if (type == MissionType::FloorJump) return "Jump";
  if (type == MissionType::DistanceJump) return "Distance";
  return std::string(NameOf(type));
}

bool CanPayLiveRace() {
  return PlayerInfo::Instance()->HasResource({ResourceType::Gas, PlayerInfo::ONLINE_RACE_GAS_COST});
}

// Starts the search once the player's room has been loaded.
void SearchRace() {
  if (!FreeRoamMode::Available()) return;
  FreeRoamMode::Instance()->DoWhenLoaded([] {
    VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get();
    if (!rooms) return;
    const bool hasRace = rooms->TryJoinRaceBackupCreate(/*joiningFromLobby*/ true);
    if (hasRace) return;
    CanvasManager::Instance()->ShowGenericText(Say("All Races Are Occupied"), Say("Try again in a few minutes."),
                                               /*toast*/ true);
  });
}

// Events can be won again the next day.
bool IsWonToday(const MissionData& mission) {
  return mission.markerType == MissionMarkerType::Event && PlayerInfo::Instance()->IsMissionRewardsOnCooldown();
}

bool IsWonForGood(const MissionData& mission) {
  return !MissionDataManager::IsRepeatable(mission.markerType) && PlayerInfo::Instance()->IsMissionComplete(mission);
}

// Free roaming also offers a live race, with a button of its own.
bool OffersLiveRace(const MissionData& mission) { return mission.isLiveRace && Remote().OnlineDisabled <= 0; }

// Returns what the player lacks for this mission: a car of the required tier, or "2/3" stars, gas or attempts. Empty if
// none of these is missing.
std::string WhatIsMissing(const MissionData& mission) {
  PlayerInfo& player = *PlayerInfo::Instance();
  const Reason reason = player.GetMissionPlayableInfo(mission);
  if (reason == Reason::CarTierNotMatched)
    return Format("<sprite=garage> {0}", LookupOr(mission.requires_, UpgradeType::Tier, 0) + 1);
  if (IsOneOf(reason, {Reason::UpgradeRequired, Reason::TutorialPickOtherMission}))
    return Format("<sprite=star> {0}/{1}", player.GetCurrentCarLevel(),
                  LookupOr(mission.requires_, UpgradeType::Upgrade, 0));
  if (reason == Reason::NotEnoughGas) return Format("<sprite=gas> {0}/{1}", player.Energy(), mission.cost.value);
  if (reason != Reason::NotEnoughEventAttempts) return "";
  return Format("<sprite=attempt> {0}/{1}", player.EventAttempts(), mission.cost.value);
}

void GoToUpgrade() { GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE, GameStateData::ToUpgrades()); }

}  // namespace

std::string MissionInfoPanel::GetFormattedDescription(const MissionData& mission) {
  std::string text = Say(mission.description);
  const auto fill = [&](const char* placeholder, ConditionType key, const char* unit) {
    const size_t position = text.find(placeholder);
    if (position != std::string::npos && mission.conditions.count(key))
      text.replace(position, std::strlen(placeholder), NumberText(mission.Condition(key)) + unit);
  };
  fill("#Time", ConditionType::Time, "");
  fill("#Distance", ConditionType::Distance, "");
  fill("#Speed", ConditionType::Speed, " mph");
  return text;
}

void MissionInfoPanel::SetMissionData(const SharedMission& shown, int stage) {
  if (!shown) return ResetPanelInfo(/*isLockedZone*/ false);
  mission = shown;
  PlayerInfo& player = *PlayerInfo::Instance();
  ShowDetails(true);
  SetText(markerType, UpperCase(MissionDataUtil::ToDisplayString(mission->markerType)));
  if (missionBanner) missionBanner->colour = Theme::ColourNamed(ColourNameOf(mission->markerType));
  SetText(titleText, Say(mission->titleText.empty() ? DefaultTitle(mission->mType) : mission->titleText));
  const int count = MissionDataManager::Instance()->GetMaxMissionCount(mission->zoneId, mission->markerType);
  const bool single = IsOneOf(mission->markerType, {MissionMarkerType::Event, MissionMarkerType::FreeRoam});
  SetText(progress, single ? "" : fmt::format("{}/{}", stage + 1, count));
  SetText(description, GetFormattedDescription(*mission));
  ShowPlace(mission->GetPlaceText());

  Rewards paid = player.GetMissionRewards(*mission).first;  // for the next win
  if (OffersLiveRace(*mission)) {
    SetText(description, Say(mission->description) + " " + Say("Race live: the winner takes the coins."));
    paid.clear();
    paid[ResourceType::Coin] = Remote().OnlineRaceCoinsReward;
  }
  if (rewards) {
    rewards->object->SetActive(true);
    rewards->SetRewards(paid);
  }
  if (entry) entry->SetEntry(mission);
  ShowRequirements();

  if (player.IsMissionLocked(mission.get(), mission->zoneId)) {
    SetText(progress, SayTagged("txtLocked", "Locked"));
    const int bosses = MissionDataManager::Instance()->GetMaxMissionCount(mission->zoneId, MissionMarkerType::Boss);
    ShowPlace("");
    SetText(description,
            Say("Beat Boss {0}/{1} to Unlock", player.GetMissionUnlocksAtBoss(mission.get(), mission->zoneId), bosses));
  } else if (IsWonToday(*mission)) {
    SetText(progress, SayTagged("txtCompleted", "Completed"));
    SetText(description, Say("You've already completed this challenge today! Come back tomorrow for a new one."));
    ShowPlace("");
    ShowPart(rewards, false);
    ShowDetails(false);
  }
  UpdateAcceptButtons();
}

// Shows which place wins the mission. The description above it is shortened to make room.
void MissionInfoPanel::ShowPlace(const std::string& place) {
  constexpr float fullHeight = 102;  // canvas units; total height of Description and Place in ui/mission_panel
  constexpr float placeHeight = 34;  // height of Place
  SetText(placeText, place);
  Rect* rect = placeText && description ? Rect::Of(description->object) : nullptr;
  if (rect) rect->SetSize({rect->Size().x, place.empty() ? fullHeight : fullHeight - placeHeight});
}

void MissionInfoPanel::ShowRequirements() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const auto showCheck = [](const Ref<Image>& check, bool met) {
    if (!check) return;
    check->icon = met ? "met" : "notMet";
    check->colour = Theme::ColourNamed(met ? "done" : "alert");
  };
  const int tier = LookupOr(mission->requires_, UpgradeType::Tier, -1);  // −1 = any
  ShowPart(carTier, tier >= 0);
  if (tier >= 0 && carTier) SetText(Ref<Text>(carTier->GetInChildren<Text>()), std::to_string(tier + 1));
  SetText(carTierText, tier >= 0 ? "" : SayTagged("txtAnyCar", "Any car"));
  showCheck(tierRecommendationCheck, tier < 0 || player.GetCurrentCarTier() == tier);

  const int required = LookupOr(mission->requires_, UpgradeType::Upgrade, 0);
  const int recommended = LookupOr(mission->recommends, UpgradeType::Upgrade, 0);
  if (required > 0 || recommended > 0) headingSaysRequired = required > 0;  // otherwise the heading stays as it is
  SetText(recommendationText,
          headingSaysRequired ? SayTagged("txtRequired", "REQUIRED") : SayTagged("txtRecommended", "RECOMMENDED"));
  const int level = required > 0 ? required : recommended;
  showCheck(upgradeRecommendationCheck, player.GetCurrentCarLevel() >= level);
  SetText(upgradeRequiredText, std::to_string(level));
}

// While the city is loading, the button shows the progress.
void MissionInfoPanel::UpdateAcceptButtons() {
  if (!acceptButton) return;
  const bool offered =
      mission && !PlayerInfo::Instance()->IsMissionLocked(mission.get(), mission->zoneId) && !IsWonToday(*mission);
  const LevelManager* levels = LevelManager::IfAvailable();
  const bool isCityLoaded = levels && levels->isLevelLoaded;
  // During the tutorial, StartTutorialMission() decides whether a mission can be played again.
  const bool alreadyWon = mission && !InFirstSteps(mission->markerType) && IsWonForGood(*mission);
  const std::string missing = isCityLoaded && offered && !alreadyWon ? WhatIsMissing(*mission) : "";
  const bool refused = alreadyWon || !missing.empty();  // then the button only explains why
  acceptButton->interactable = offered && isCityLoaded;
  acceptButton->look = refused ? "normal" : "next";
  acceptButton->aside = missing;
  acceptButton->costs = mission && mission->cost.value > 0;
  if (isCityLoaded || !offered)
    acceptButton->label = SayTagged("txtAccept", "ACCEPT");
  else
    acceptButton->label =
        fmt::format("{} {:.0f} %", SayTagged("txtLoading", "Loading"), levels ? levels->LoadingProgress() * 100 : 0);
  if (!altAcceptButton) return;
  altAcceptButton->object->SetActive(mission && OffersLiveRace(*mission));
  altAcceptButton->interactable = acceptButton->interactable;
  altAcceptButton->aside = Format("<sprite=gas> {0}", PlayerInfo::ONLINE_RACE_GAS_COST);
}

void MissionInfoPanel::OnUpdate() {
  UpdateAcceptButtons();
  if (mission) ShowRequirements();  // the player may have bought another car here, which also selects it
}

void MissionInfoPanel::ResetPanelInfo(bool isLockedZone) {
  mission = nullptr;
  for (const auto& text : {markerType, titleText, progress}) SetText(text, "");
  ShowPlace("");
  SetText(description, isLockedZone ? Say("Beat the boss in the previous zone to unlock this area.")
                                    : Say("Touch a mission you want to play"));
  if (rewards) rewards->SetRewards({});
  ShowDetails(false);
}

void MissionInfoPanel::ShowDetails(bool shown) {
  ShowPart(missionBanner, shown);
  ShowPart(entry, shown);
  ShowPart(SectionCarTier, shown);
  ShowPart(SectionRequired, shown);
}

void MissionInfoPanel::AltStartMission() {
  StartMission(mission && mission->markerType == MissionMarkerType::FreeRoam);
}

void MissionInfoPanel::StartMission(bool startRaceSearch) {
  if (GameplayManager::Instance()->gameState != GameState::IN_MISSION_SCREEN || !mission) return;
  if (!LevelManager::Instance()->isLevelLoaded) return Log("Terrain is not loaded.");
  if (!GameplayManager::IsTutorialShown()) return StartTutorialMission();
  const Reason reason = PlayerInfo::Instance()->GetMissionPlayableInfo(*mission);
  // If the mission can't be played again, says so instead of asking for a better car.
  if (reason != Reason::Playable && reason != Reason::FreePlayable)
    return Refuse(IsWonForGood(*mission) ? Reason::AlreadyCleared : reason);
  if (mission->markerType != MissionMarkerType::FreeRoam) return DoStartMission(reason, /*roomId*/ "");
  if (!mission->isLiveRace || !startRaceSearch) return AskHowToRoam(reason, startRaceSearch);
  if (!CanPayLiveRace()) return CanvasManager::Instance()->ShowAdRewardPopup(/*watchAdButtonEnabled*/ true);
  DoStartMission(Reason::MultiplayerPlayable, /*roomId*/ "");
  SearchRace();
}

void MissionInfoPanel::AskHowToRoam(Reason reason, bool startRaceSearch) {
  const Action<> startRoaming(this, [=, this] {
    DoStartMission(Remote().OnlineDisabled > 0 ? reason : Reason::MultiplayerPlayable, /*roomId*/ "");
    if (!startRaceSearch) return;
    if (CanPayLiveRace())
      SearchRace();
    else
      CanvasManager::Instance()->ShowAdRewardPopup(/*watchAdButtonEnabled*/ false);
  });
  const Action<> openCustomMatch([] {
    CanvasManager& canvas = *CanvasManager::Instance();
    if (ThisRun().isPremium || TemporaryZoneUnlocks::IsVip())
      canvas.ShowCustomMatch();
    else
      canvas.ShowVIPPopup();
  });
  if (!freeRoamPopup) return startRoaming();
  freeRoamPopup->Open(startRoaming, openCustomMatch);
}

void MissionInfoPanel::StartTutorialMission() {
  PlayerInfo& player = *PlayerInfo::Instance();
  CanvasManager& canvas = *CanvasManager::Instance();
  if (mission->markerType == MissionMarkerType::TutorialBoss && player.PlayerTutorialLevel() < FirstSteps::Boss)
    return canvas.ShowSelectOtherMission(*mission,
                                         Say("Complete all 4 tutorial missions before challenging the boss!"));
  const Reason reason = player.GetMissionPlayableInfo(*mission);
  if (reason == Reason::UpgradeRequired || reason == Reason::UpgradeRecommended) return Refuse(reason);
  if (reason == Reason::AlreadyCleared) {
    const int done = player.GetMissionProgress(mission->zoneId, mission->markerType);
    if (done == player.PlayerTutorialLevel())
      return canvas.ShowSimpleMessagePopup(Say("You already beat this Mission."), Say("OKAY"));
    player.userData->playerTutorialLevel = done;  // corrects a level that doesn't match the completed missions
    return DoStartMission(reason, /*roomId*/ "");
  }
  player.PlayMission(mission, Reason::Playable, PlayerInfo::StartType::Tutorial);
  GameplayManager::Instance()->ChangeState(GameState::GAME_LOADING);
}

void MissionInfoPanel::DoStartMission(Reason playableInfo, const std::string& roomId) {
  PlayerInfo::Instance()->PlayMission(mission, playableInfo, PlayerInfo::StartType::Normal, roomId);
  GameplayManager::Instance()->ChangeState(GameState::GAME_LOADING);
}

void MissionInfoPanel::StartCustomMultiplayerGame(const std::string& matchId) {
  DoStartMission(Reason::MultiplayerPlayable, matchId);
}
void MissionInfoPanel::onCustomMatchFound(const std::string& matchId) { StartCustomMultiplayerGame(matchId); }

// Tells the player why the mission can't be started, and leads to what would help.
void MissionInfoPanel::Refuse(Reason reason) {
  CanvasManager& canvas = *CanvasManager::Instance();
  switch (reason) {
    case Reason::NotEnoughGas:
    case Reason::NotEnoughDiamond:
    case Reason::NotEnoughCoin:
    case Reason::NotEnoughEventAttempts: {
      const std::string shortage = PromptReports::OpenShopFor(mission->cost.rType);
      return ReportPinch(*mission, shortage);
    }
    case Reason::AlreadyCleared:
      return canvas.ShowSimpleMessagePopup(Say("You already beat this Mission."), Say("OKAY"));
    case Reason::CarTierNotMatched:
      canvas.AskGaragePopup(Say("You will need a <sprite=\"TierIcons\" index={0}> Car for this Mission.",
                                LookupOr(mission->requires_, UpgradeType::Tier, 0) + 1),
                            /*filterZone*/ true);
      return ReportPinch(*mission, "wrong_car_class");
    case Reason::UpgradeRequired:
      canvas.AskYesNoPopup(Say("This Mission requires a <sprite=\"Currency_UI\" index=1> {0} Car.",
                               LookupOr(mission->requires_, UpgradeType::Upgrade, 0)),
                           Say("UPGRADE"), &GoToUpgrade, Say("CANCEL"), {});
      return ReportPinch(*mission, "wrong_car_upgrade");
    case Reason::UpgradeRecommended:
      return canvas.WarnPopup(Say("This mission will be very hard unless \n you Upgrade your Car in the Garage."),
                              Say("GARAGE"), &GoToUpgrade, Say("TRY ANYWAY"),
                              {this, [this] { DoStartMission(Reason::UpgradeRecommended, /*roomId*/ ""); }});
    case Reason::TutorialPickOtherMission:
      return canvas.ShowSelectOtherMission(*mission);
    case Reason::Playable:
    case Reason::FreePlayable:
    case Reason::MultiplayerPlayable:
    case Reason::RequirementNotSatisfied:
      break;
  }
  canvas.ShowSimpleMessagePopup(Say("You can't play this Mission. \n Please try later."), Say("OKAY"));
}

void MissionInfoPanel::ReportPinch(const MissionData& mission, const std::string& endState) {
  const PlayerInfo& player = *PlayerInfo::Instance();
  Assets::Scripts::PlayerStat stat;
  stat.currentLevel = mission.MissionNumber;
  stat.moves = mission.zoneId;
  stat.counter = "pinch";
  stat.type = "mission_start";
  stat.end_state = endState;
  stat.game_mode = player.GetGenericGameModeInfo();
  player.AddGeneralInfoToEvent(stat);
  stat.SendEvent("Registration Complete");
}

void MissionInfoPanel::EnableDebugButtons() {
  for (const auto& button : {prevMissionStage, nextMissionStage, unlockCurrentZoneBtn}) ShowPart(button, true);
}
