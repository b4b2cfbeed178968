#include "game/online/liverace/LiveRaceNotification.h"

#include "game/gameplay/GameplayManager.h"
#include "game/online/liverace/LiveEventListItem.h"
#include "game/online/liverace/VKX_PhotonManager.h"
#include "game/online/liverace/VKX_PhotonNetwork.h"
#include "game/vehicles/CarManager.h"

REGISTER(LiveRaceNotification)

void LiveRaceNotification::OnStart() {
  if (VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get())
    rooms->OnNewRaceAvailable.Add(this, &LiveRaceNotification::OnNewRaceAvailable);
}

void LiveRaceNotification::OnNewRaceAvailable(VKX_CarControllerV3* offering) {
  const MissionData* mission = GameplayManager::Instance()->currentMissionData.get();
  const VKX_CarControllerV3* own = CarManager::Available() ? CarManager::Instance()->currentCar.Get() : nullptr;
  if (mission && mission->IsMultiplayer && mission->mType == MissionType::FreeRoam &&
      GameplayManager::IsTutorialShown() && VKX_PhotonManager::InRoom() && own &&
      own->liveRaceStatus == LiveRaceStatus::None)
    availableRacesQueue.push_back(offering);
}

void LiveRaceNotification::OnUpdate() {
  if (availableRacesQueue.empty() || !liveEventListItem || liveEventListItem->object->ActiveSelf()) return;
  const Ref<VKX_CarControllerV3> next = availableRacesQueue.front();
  availableRacesQueue.pop_front();
  auto* opponent = next ? next->Get<VKX_PhotonNetwork>() : nullptr;
  if (!opponent) return;
  liveEventListItem->SetLiveEventInfo(opponent, {}, {this, &LiveRaceNotification::JoinRace});
  liveEventListItem->object->SetActive(true);
}

void LiveRaceNotification::JoinRace(VKX_PhotonNetwork* opponent) {
  GameplayManager::Instance()->photonManager->JoinRace(opponent, liveEventListItem->object, false);
}

void LiveRaceNotification::Dismiss() { liveEventListItem->object->SetActive(false); }
