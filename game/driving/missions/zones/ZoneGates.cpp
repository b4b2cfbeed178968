#include "game/driving/missions/zones/ZoneGates.h"

#include "engine/physics/Collider.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/TemporaryZoneUnlocks.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/screens/CanvasManager.h"  // up: opens windows
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(ZoneGates)
REGISTER(ZoneGateDisplay)
REGISTER(ZoneUnlockTrigger)

using Tandrel::EventType;

namespace {

constexpr float stoppedBelow = 5;  // km/h; a slower car counts as stopped

bool InFirstLesson() {
  return PlayerInfo::Available() && PlayerInfo::Instance()->PlayerTutorialLevel() == FirstSteps::FirstDrive;
}

bool IsOpen(int zone) { return PlayerInfo::Available() && PlayerInfo::Instance()->IsFreeRoamZoneAvailable(zone); }

}  // namespace

void ZoneGates::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  UpdateGates();
}

void ZoneGates::OnEventHappend(EventType eventType) {
  if (eventType == EventType::PlayerDataChanged) UpdateGates();
}

// The same wall may be in the list several times, so all are hidden before one is shown.
void ZoneGates::UpdateGates() {
  size_t firstLocked = 0;
  if (GameplayManager::IsTutorialShown() && TemporaryZoneUnlocks::Available())
    firstLocked = size_t(TemporaryZoneUnlocks::Instance()->HighestUnlockedZone() + 1);
  ShowParts(zoneWalls, false);
  constexpr size_t openInFirstLesson = 2;  // number of zones without a wall in that lesson
  if (InFirstLesson() && firstLocked < openInFirstLesson) return;
  if (firstLocked < zoneWalls.size()) ShowPart(zoneWalls[firstLocked], true);
  // An ad may unlock a later zone while the second one stays locked. In that case the second one needs its wall, too.
  constexpr size_t second = 1;
  if (firstLocked > second && second < zoneWalls.size() && !IsOpen(second)) ShowPart(zoneWalls[second], true);
}

void ZoneGateDisplay::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  UpdateGate();
}

void ZoneGateDisplay::OnEventHappend(EventType eventType) {
  if (eventType == EventType::PlayerDataChanged) UpdateGate();
}

void ZoneGateDisplay::UpdateGate() {
  const bool open = IsOpen(displayedZone);
  // If the player left free roaming before the ad was over, it has unlocked nothing.
  if (open || !TemporaryZoneUnlocks::IsFreeRoam()) rewardedUnlockPending = false;
  object->SetActive(!open && !InFirstLesson());
  for (size_t zone = 0; zone < zoneQuads.size(); ++zone)
    if (zoneQuads[zone]) zoneQuads[zone]->SetActive(int(zone) == displayedZone);
  ShowParts(freeRoamObjects, TemporaryZoneUnlocks::IsFreeRoam());
}

void ZoneGateDisplay::WatchAdForUnlock() {
  if (!TemporaryZoneUnlocks::IsFreeRoam()) return;  // tapped during a mission, where zones can't be unlocked
  if (rewardedUnlockPending || IsOpen(displayedZone)) return;
  if (!PlayerInfo::Available() || !TemporaryZoneUnlocks::Available() || !CanvasManager::Available()) return;
  if (RacePassDataManager::PlayerHasPass()) return TemporaryZoneUnlocks::Instance()->UnlockZone(displayedZone);
  VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get();
  if (rooms) rooms->WithdrawOffer();
  const std::string roomCode = rooms && VKX_PhotonManager::InRoom() ? rooms->GetRoomName() : "";
  const auto askForAd = [this, roomCode] { AskForAd(roomCode); };
  CanvasManager::Instance()->ShowWatchAdForZoneUnlockPopup({this, askForAd}, /*denied*/ false, displayedZone);
}

void ZoneGateDisplay::AskForAd(const std::string& roomCode) {
  if (rewardedUnlockPending || !GameAdManager::Available() || !PlayerInfo::Available() || IsOpen(displayedZone)) return;
  rewardedUnlockPending = true;
  const auto unlock = [this, roomCode] {
    if (auto* unlocks = TemporaryZoneUnlocks::IfAvailable())
      unlocks->UnlockZoneAfterRewardedAd(displayedZone, roomCode);
  };
  const auto reportFailure = [this] {
    rewardedUnlockPending = false;
    // If the player is driving again, they closed the ad themselves.
    const auto& car = GameplayManager::Instance()->currentCar;
    if (car && car->speed > stoppedBelow) return;
    CanvasManager::Instance()->ShowNoAdsAvailable({});
  };
  GameAdManager::Instance()->ShowRewardedVideo({this, unlock}, {this, reportFailure});
}

void ZoneUnlockTrigger::OnTriggerStay(Collider& other) {
  if (!TemporaryZoneUnlocks::IsFreeRoam() || !gateScript) return;
  const Ref<VKX_CarControllerV3>& car = GameplayManager::Instance()->currentCar;
  // IsPlayersCar() would also be true for other players in the room, whose cars must not trigger the offer.
  const bool isOwnCar = car && other.object->GetInParents<VKX_CarControllerV3>(Inactive::Include) == car.Get();
  if (!isOwnCar || car->speed > stoppedBelow) return;
  if (Contains(checkLock, other.transform)) return;
  checkLock.push_back(other.transform);
  car->speed = 0;
  gateScript->WatchAdForUnlock();
}

void ZoneUnlockTrigger::OnTriggerExit(Collider& other) {
  std::erase_if(checkLock, [&](const auto& inside) { return !inside || inside == other.transform; });
}
