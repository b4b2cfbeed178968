#include "game/driving/liverace/LiveRaceNotification.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/LiveEventListItem.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(LiveRaceNotification)

namespace {

// The id of the player who offers a race with this car; empty if they have left.
std::string UserOf(const VKX_PhotonNetwork* host) {
  const auto* view = host ? host->Get<services::rooms::NetView>() : nullptr;
  const services::rooms::RoomPlayer* owner = view ? view->Owner() : nullptr;
  return owner ? owner->user : "";
}

}  // namespace

void LiveRaceNotification::OnStart() {
  if (VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get())
    rooms->OnNewRaceAvailable.Add(this, &LiveRaceNotification::OnNewRaceAvailable);
}

void LiveRaceNotification::OnNewRaceAvailable(VKX_CarControllerV3* offering) {
  if (CanJoinRace() && !Contains(availableRacesQueue, offering)) availableRacesQueue.push_back(offering);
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
  if (liveEventListItem->object->ActiveSelf()) {
    if (!CanJoinRace() || !shownHost || !VKX_PhotonManager::IsOffered(shownHost->ViewID()))
      liveEventListItem->object->SetActive(false);
    return;
  }
  if (availableRacesQueue.empty()) return;
  const Ref<VKX_CarControllerV3> next = availableRacesQueue.front();
  availableRacesQueue.pop_front();
  shownHost = next ? next->Get<VKX_PhotonNetwork>() : nullptr;
  if (!shownHost || !CanJoinRace() || !VKX_PhotonManager::IsOffered(shownHost->ViewID())) return;
  if (Time::RealNow() < quietUntil[UserOf(shownHost.Get())]) return;
  liveEventListItem->SetLiveEventInfo(shownHost.Get(), /*rewards*/ {}, {this, &LiveRaceNotification::JoinRace});
  liveEventListItem->object->SetActive(true);
}

void LiveRaceNotification::JoinRace(VKX_PhotonNetwork* opponent) {
  GameplayManager::Instance()->photonManager->JoinRace(opponent, liveEventListItem->object, /*joiningFromLobby*/ false);
}

// The player has closed the notice. For a while, its host's next offers only appear in the list of races. Otherwise a
// modified program could show the notice again and again.
void LiveRaceNotification::Dismiss() {
  constexpr double quiet = 60;  // seconds
  quietUntil[UserOf(shownHost.Get())] = Time::RealNow() + quiet;
  liveEventListItem->object->SetActive(false);
}
