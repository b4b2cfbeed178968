#include "game/driving/screens/map/FreeRoamPopup.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/TemporaryZoneUnlocks.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"

namespace UI {

REGISTER(FreeRoamPopup)

void FreeRoamPopup::Open(Action<> freeRoam, Action<> customMatch) {
  startFreeRoamAction = std::move(freeRoam);
  customMatchAction = std::move(customMatch);
  _lastPlayers = -1;
  object->SetActive(true);

  const bool hasPass = TemporaryZoneUnlocks::IsVip(), online = Remote().OnlineDisabled <= 0;
  const bool offersPass = CanvasManager::Instance()->racePassActivatePopup && online && !hasPass;
  for (const auto& offer : {vipButton, infoBubble}) ShowPart(offer, offersPass);
  ShowPart(customMatchButton, hasPass && online);
  if (playButtonText) playButtonText->label = hasPass ? Say("PLAY NOW") : Say("PLAY");
  ShowPlayerCount();
}

void FreeRoamPopup::OnUpdate() { ShowPlayerCount(); }

// Shows how many players are online if there are enough to attract others. Hidden while online play is disabled.
void FreeRoamPopup::ShowPlayerCount() {
  constexpr int minShown = 9;
  const bool online = Remote().OnlineDisabled <= 0;
  ShowPart(playersOnline, online);
  const VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get();
  if (!online || !rooms) return;
  const int players = rooms->GetOnlinePlayersCount();
  if (players == _lastPlayers) return;
  _lastPlayers = players;
  SetText(playersOnline, players < minShown ? Say("LIVE MULTIPLAYER") : Say("{0} Players ONLINE", players));
}

void FreeRoamPopup::StartFreeRoam() {
  object->SetActive(false);
  startFreeRoamAction();
}

void FreeRoamPopup::StartCustomMatch() {
  object->SetActive(false);
  customMatchAction();
}

void FreeRoamPopup::OpenShop() {
  object->SetActive(false);
  CanvasManager::Instance()->ShowRacePassPurchasePopup("mission_page");
}

}  // namespace UI
