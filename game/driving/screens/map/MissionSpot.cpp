#include "game/driving/screens/map/MissionSpot.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarPicture.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"

REGISTER(MissionSpot)
REGISTER(MissionMarkerAll)

namespace {

constexpr int updateInterval = 10;  // frames

// Returns the number of players online if it is high enough to attract others, otherwise nothing.
std::string LivePlayers() {
  constexpr int tooFew = 9;
  const VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get();
  const int players = rooms ? rooms->GetOnlinePlayersCount() : 0;
  return players > tooFew ? fmt::format("{} ", players) : "";
}

}  // namespace

void MissionSpot::OnTouch() {
  if (!missionScreen) return;
  OnSelect(true);
  missionScreen->OnTouched(true, this);
  ShowPart(fingerGuide, false);
}

void MissionSpot::OnSelect(bool selected) {
  isSelected = selected;
  ShowPart(PlayableMissionUnselectedEffect, PlayableMissionBool && !selected);
  ShowParts(PlayableMissionEffect, PlayableMissionBool && selected);
  ShowPart(selectedEffect, selected);
  const bool small = MissionDataManager::IsRepeatable(markerType);
  float scale = small ? 0.7f : 1;
  if (selected) scale = small ? 0.8f : 1.2f;
  transform->SetScale(vec3(scale));
}

void MissionSpot::SetMissions(std::vector<SharedMission> list, int stage) {
  missions = std::move(list);
  currentStage = stage;
}

SharedMission MissionSpot::GetMissionInfo() const {
  return currentStage >= 0 && size_t(currentStage) < missions.size() ? missions[currentStage] : nullptr;
}

void MissionSpot::PrevStage() {
  if (currentStage > 0) --currentStage;
  UpdateMissionInfo();
}
void MissionSpot::NextStage() {
  if (currentStage + 1 < int(missions.size())) ++currentStage;
  UpdateMissionInfo();
}

// Side missions start again after the last one. All others stay at their last mission.
void MissionSpot::UpdateMissionInfo() {
  if (missions.empty()) return;
  const bool pastLast = !GetMissionInfo();
  if (pastLast && markerType == MissionMarkerType::Grind) {
    PlayerInfo::Instance()->ResetMissionProgress(missions.front()->zoneId, markerType);
    currentStage = 0;
  } else if (pastLast) {
    currentStage = int(missions.size()) - 1;
  }
  if (!places.empty()) Rect::Of(object)->SetAt(places[size_t(currentStage) % places.size()]);
  // After the tutorial, repeatable missions never count as complete.
  const bool canRepeat = MissionDataManager::IsRepeatable(markerType) && GameplayManager::IsTutorialShown();
  SetMissionInfo(GetMissionInfo(), pastLast && !canRepeat);
}

// MissionType has two values that aren't missions, but only have an icon: Completed and Locked.
std::string MissionSpot::ModeIcon(bool isComplete) const {
  const int customIcon = int(missionInfo->Condition(ConditionType::CustomMarkerIcon, -1));
  MissionType mode = customIcon >= 0 ? MissionType(customIcon) : missionInfo->mType;
  if (isComplete) mode = MissionType::Completed;
  if (isLocked) mode = MissionType::Locked;
  return LookupOr(gameModeSprites, mode, "");
}

void MissionSpot::SetMissionInfo(const SharedMission& mission, bool isComplete) {
  missionInfo = mission;
  if (!mission) return object->SetActive(false);
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool hidden = mission->conditions.count(ConditionType::HidesUntil) &&
                      float(player.carUpgradeTotal) < mission->Condition(ConditionType::HidesUntil);
  object->SetActive(!hidden);
  if (eventBanner) ShowEventTimer();

  const int total = MissionDataManager::Instance()->GetMaxMissionCount(mission->zoneId, mission->markerType);
  const bool freeRoam = markerType == MissionMarkerType::FreeRoam;
  if (progressText) {
    const bool counted = !freeRoam && markerType != MissionMarkerType::Grind && markerType != MissionMarkerType::Event;
    ShowPart(progressTag, counted || (freeRoam && Remote().OnlineDisabled <= 0));
    if (counted) progressText->SetWords(fmt::format("{}/{}", isComplete ? total : currentStage + 1, total));
    if (freeRoam) progressText->SetWords("<color=#00E701>" + LivePlayers() + SayTagged("txtLive", "LIVE") + "</color>");
  }
  // Only has an effect during the tutorial. After that, MissionScreen::FillSpot() decides.
  if (missionButton) missionButton->interactable = !isComplete;
  isLocked = player.IsMissionLocked(mission.get(), mission->zoneId);
  ShowRewards();
  // An event that doesn't offer a car shows its name instead.
  if (markerType == MissionMarkerType::Event && !(winOneTimeRewardsObject && winOneTimeRewardsObject->ActiveSelf())) {
    ShowPart(progressTag, true);
    SetText(progressText, UpperCase(Say(mission->titleText)));
  }
  const int* tier = Lookup(mission->requires_, UpgradeType::Tier);
  ShowPart(carTier, tier);
  if (carTierText && tier) carTierText->SetWords(std::to_string(*tier + 1));
  if (gameModeIcon) gameModeIcon->icon = ModeIcon(isComplete);
  const int* stars = Lookup(mission->requires_, UpgradeType::Upgrade);
  PlayableMissionBool = markerType == MissionMarkerType::Boss && stars && player.GetCurrentCarLevel() >= *stars &&
                        mission->zoneId == player.GetCurrentCarTier();
}

void MissionSpot::ShowRewards() {
  PlayerInfo& player = *PlayerInfo::Instance();
  const auto [nextRewards, otherRewards] = player.GetMissionRewards(*missionInfo);
  const bool won = player.IsMissionComplete(*missionInfo);
  const int coins = LookupOr(nextRewards, ResourceType::Coin, 0);
  const int diamonds = LookupOr(nextRewards, ResourceType::Diamond, 0);
  ShowPart(rewardBG, coins > 0 || diamonds > 0 || missionInfo->requires_.count(UpgradeType::Tier));
  ShowPart(coinRewardObj, coins > 0 && !won);
  ShowPart(diamondRewardObj, diamonds > 0 && !won);
  SetText(coinAmount, Format("{0:N0}", coins));
  SetText(diamondAmount, Format("{0:N0}", diamonds));
  ShowCarToWin(nextRewards, otherRewards, won);
}

void MissionSpot::ShowCarToWin(const Rewards& nextRewards, const Rewards& otherRewards, bool won) {
  const int* const nextCarId = Lookup(nextRewards, ResourceType::Car);
  const int* const carId = nextCarId ? nextCarId : Lookup(otherRewards, ResourceType::Car);
  const CarDataInfo* const car = carId ? CarDataManager::Instance()->GetCarData(*carId) : nullptr;
  if (oneTimeRewardImage) {
    if (car) ShowCarPicture(*car, oneTimeRewardImage);
    ShowPart(oneTimeRewardImage->object, car);
    if (gameModeIcon) ShowPart(gameModeIcon->object, !car);
  }
  ShowPart(winOneTimeRewardsObject, car && nextCarId && !won);
  if (car && oneTimeRewardText) oneTimeRewardText->SetWords(Say("WIN {0}", car->DisplayName));
}

void MissionSpot::ShowEventTimer() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const bool freeAttemptUsed = player.IsMissionFreeAttemptOnCooldown();
  ShowPart(timerObject, freeAttemptUsed);
  ShowParts(freeTryObject, !freeAttemptUsed);
  if (!freeAttemptUsed || !timerText) return;
  const int left = int((player.GetNextMissionFreeTime() - GameClock::UtcNow()).TotalSeconds());
  timerText->SetWords(fmt::format("{:02}:{:02}:{:02}", left / 3600, left / 60 % 60, left % 60));
}

void MissionSpot::OnUpdate() {
  // The focus starts at the marker with the finger.
  if (missionButton) missionButton->next = fingerGuide && fingerGuide->Active();
  if (!eventBanner || !missionInfo || missionEndScreen || Time::frame % updateInterval) return;
  if (missionScreen) missionScreen->UpdateDailyEvent(*this);
  ShowEventTimer();
}

void MissionMarkerAll::SetMissionInfo(const SharedMission& mission, bool isComplete) {
  for (const auto& marker : missionMarkers) {
    if (!marker) continue;
    const bool shown = marker->markerType == mission->markerType;
    marker->object->SetActive(shown);
    if (!shown) continue;
    marker->SetMissionInfo(mission, isComplete);
    if (marker->missionButton) marker->missionButton->interactable = false;
  }
}
