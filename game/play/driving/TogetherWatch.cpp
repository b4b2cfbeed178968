// Checks during play scripts that other players in the city have a name above their car and a marker on the map, and
// that the screen before a live race names both players correctly.
#include "engine/play/PlayWatch.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/LiveRaceVersusScreen.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/vehicles/SetUsernameDisplay.h"

namespace {

bool OthersHaveNamesAndMarkers() {
  const MapController* map = MapController::IfAvailable();
  if (!map) return true;
  std::vector<vec3> markers;
  for (const SceneObject* marker : map->mapObjectContainer->object->Children())
    if (marker->name == "Opponent") markers.push_back(marker->transform->Position());
  return std::ranges::all_of(FindAll<SetUsernameDisplay>(), [&](const SetUsernameDisplay* label) {
    constexpr float near = 5;  // map units
    const auto* car = label->object->GetInParents<VKX_PhotonNetwork>();
    if (!car) return true;
    const vec3 position = map->getProjectPointOnMap(car->transform->WorldPosition());
    return label->usernameText->Words() == car->OwnerNickname() &&
           std::ranges::any_of(markers, [&](vec3 marker) { return glm::distance(marker, position) < near; });
  });
}

bool VersusNamesBoth() {
  const LiveRaceVersusScreen* versus = Find<LiveRaceVersusScreen>();
  const VKX_CarControllerV3* car = GameplayManager::Instance()->currentCar.Get();
  const auto* own = car ? car->Get<VKX_PhotonNetwork>() : nullptr;
  const VKX_PhotonNetwork* other = own ? own->GetOpponentVOZ() : nullptr;
  if (!versus || !other || !versus->liveRaceVersusScreenRoot->Active()) return true;
  return versus->myNicknameText->Words() == PlayerInfo::Instance()->Nickname() &&
         versus->opponentNicknameText->Words() == other->OwnerNickname() &&
         versus->opponentUpgradeLevelText->Words().starts_with(std::to_string(other->networkStarLevel) + "/");
}

const PlayWatch togetherWatch({.every = 0.1f}, [](float) {
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (!game || game->gameState != GameState::IN_PLAYING) return;
  if (!VKX_PhotonManager::MissionIsShared() || !VKX_PhotonManager::InRoom()) return;
  if (Find<PopupMissionEnd>()) return;  // behind a result, the map doesn't move
  if (!OthersHaveNamesAndMarkers()) ReportFault("another player has no name, or is not on the map", 3);
  if (!VersusNamesBoth()) ReportFault("before the race the players are mixed up", 1);
});

}  // namespace
