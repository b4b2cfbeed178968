#include "game/driving/liverace/LiveRaceNotification.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/LiveEventListItem.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(LiveRaceNotification)

void LiveRaceNotification::OnStart() {
  if (VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get())
    rooms->OnNewRaceAvailable.Add(this, &LiveRaceNotification::OnNewRaceAvailable);
}

void LiveRaceNotification::OnNewRaceAvailable(VKX_CarControllerV3* offering) {
  const bool isShown = shownHost && shownHost->carController == offering;
  if (CanJoinRace() && !isShown && !Contains(availableRacesQueue, offering)) availableRacesQueue.push_back(offering);
}

bool LiveRaceNotification::CanJoinRace() {
  const MissionData* mission = GameplayManager::Instance()->currentMissionData.get();
  const VKX_CarControllerV3* playersCar = CurrentCar();
  return mission && mission->IsMultiplayer && mission->mType == MissionType::FreeRoam &&
         GameplayManager::IsTutorialShown() && VKX_PhotonManager::InRoom() && playersCar &&
         playersCar->liveRaceStatus == LiveRaceStatus::None;
}

// Hides an offer once its race is taken or withdrawn, or the player can't join it, and then shows the next one. While
// the player is joining a race, VKX_PhotonManager hides its offer.
void LiveRaceNotification::OnUpdate() {
  const VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get();
  if (!liveEventListItem || !rooms || rooms->JoinState() != VKX_PhotonManager::RaceJoinState::None) return;
  if (shownHost && (!CanJoinRace() || !VKX_PhotonManager::IsOffered(shownHost->ViewID()))) shownHost = nullptr;
  if (liveEventListItem->object->ActiveSelf()) {
    if (!shownHost) Dismiss();
    return;
  }
  if (availableRacesQueue.empty()) return;
  const Ref<VKX_CarControllerV3> next = availableRacesQueue.front();
  availableRacesQueue.pop_front();
  shownHost = next ? next->Get<VKX_PhotonNetwork>() : nullptr;
  if (!shownHost || !CanJoinRace() || !VKX_PhotonManager::IsOffered(shownHost->ViewID())) return;
  liveEventListItem->SetLiveEventInfo(shownHost.Get(), /*rewards*/ {}, {this, &LiveRaceNotification::JoinRace});
  liveEventListItem->object->SetActive(true);
}

void LiveRaceNotification::JoinRace(VKX_PhotonNetwork* opponent) {
  GameplayManager::Instance()->photonManager->JoinRace(opponent, liveEventListItem->object, /*joiningFromLobby*/ false);
}

void LiveRaceNotification::Dismiss() { liveEventListItem->object->SetActive(false); }
