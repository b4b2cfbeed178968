#include "game/driving/screens/LiveEventsScreen.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/LiveEventListItem.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/text/Say.h"

REGISTER(LiveEventsScreen)

namespace {

bool PlayerIsRacing() {
  const VKX_CarControllerV3* car = GameplayManager::Instance()->currentCar.Get();
  return car && car->liveRaceStatus == LiveRaceStatus::InRace;
}

// View ids of the cars that offer a race
std::vector<int> OpenRaces() {
  std::vector<int> open;
  for (const services::rooms::NetView* view : VKX_PhotonManager::Rooms().Views())
    if (const auto* host = view->object->Get<VKX_PhotonNetwork>(); host && VKX_PhotonManager::IsRaceOpen(*host))
      open.push_back(view->id);
  return open;
}

void Toast(const std::string& title, const std::string& info) {
  CanvasManager::Instance()->ShowGenericText(title, info, /*toast*/ true);
}

}  // namespace

void LiveEventsScreen::UpdateSetActive(bool isActive) {
  ListOffers();
  object->SetActive(isActive);
}

void LiveEventsScreen::ListOffers() {
  const VKX_CarControllerV3* playersCar = CurrentCar();
  if (!liveEventListGO || (playersCar && playersCar->liveRaceStatus == LiveRaceStatus::Searching)) return;
  for (SceneObject* child : std::vector(liveEventListGO->Children())) Destroy(child);
  listed = OpenRaces();
  for (const int viewId : listed) {
    auto* opponent = VKX_PhotonManager::Rooms().View(viewId)->object->Get<VKX_PhotonNetwork>();
    auto* item = Copy(liveEventListItemPrefab.Get(), liveEventListGO.Get())->Get<LiveEventListItem>();
    if (item && opponent->carController)
      item->SetLiveEventInfo(opponent, /*rewards*/ {}, {this, &LiveEventsScreen::JoinFromList});
  }
  if (nobody) nobody->SetActive(listed.empty());
}

// Keeps the list up to date while it is open, because it covers the notifications of new offers.
void LiveEventsScreen::OnUpdate() {
  if (OpenRaces() != listed) ListOffers();
}

void LiveEventsScreen::JoinFromList(VKX_PhotonNetwork* opponent) {
  if (PlayerIsRacing()) return Toast(Say("Cannot Join Live Race"), Say("You're already in a race!"));
  GameplayManager::Instance()->photonManager->JoinRace(opponent, nullptr, /*joiningFromLobby*/ false);
  UpdateSetActive(false);
}

void LiveEventsScreen::CreateLiveEvent() {
  if (PlayerIsRacing()) return Toast(Say("Cannot Create Live Race"), Say("You're already in a race!"));
  if (!PlayerInfo::Instance()->HasResource({ResourceType::Gas, PlayerInfo::ONLINE_RACE_GAS_COST}))
    return CanvasManager::Instance()->ShowAdRewardPopup(/*watchAdButtonEnabled*/ false);
  const bool offered = GameplayManager::Instance()->photonManager->TryCreateLiveEvent(/*joiningFromLobby*/ false);
  if (offered) return UpdateSetActive(false);
  Toast(Say("Failed to Create Live Event"), Say("Please try again in a few minutes."));
}

void LiveEventsScreen::JoinRace(VKX_PhotonNetwork* opponent) {
  if (!opponent || opponent->ViewID() <= 0 || opponent->raceStatus != LiveRaceStatus::Searching)
    return LogError("Cannot join, opponent is not available {}",
                    opponent ? NameOf(opponent->raceStatus) : std::string_view());
  JoinFromList(opponent);
}
