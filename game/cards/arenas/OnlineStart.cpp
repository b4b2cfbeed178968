// Starts matches for which an opponent may be found online.
#include "game/cards/arenas/ArenaPrefab.h"
#include "game/cards/arenas/CanvasFindingOpponent.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "services/rooms/RoomClient.h"

namespace {

// A search filter for players with a similar number of trophies. The range is never widened: after a few seconds the
// computer plays instead.
std::string SimilarTrophiesFilter(const ArenaInfo& arena) {
  const float trophies = float(UserData::Instance->TotalTrophies());
  const float range = Remote().GeneralTrophyRangeSearchModifier * float(Arena::instance->GetMatchMakingRange(arena.id));
  return fmt::format("{0} >= {1} AND {0} <= {2}", QvPhotonManager::TrophyKey, int(trophies - range),
                     int(trophies + range));
}

void JoinOnlineMatch(const ArenaInfo& arena, MatchType matchType) {
  QvPhotonManager* manager = QvPhotonManager::Instance.Get();
  const int ping = manager ? manager->Rooms().Ping() : 0;
  if (!manager || !manager->Rooms().Ready() || ping > Remote().MaxMatchmakingPing) {
    LogWarning("Greater than maximum ping and not a custom match!");  // or the rooms are not ready
    return;
  }
  manager->SetPlayerCustomProperties();

  const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  if (guides && guides->PlayCustomRecording()) return;
  Action<> join;
  if (matchType == MatchType::MultiplayerCoop) {
    join = {manager, &QvPhotonManager::JoinRandomCoopRoom};
  } else if (matchType == MatchType::Multiplayer) {
    const std::string filter = SimilarTrophiesFilter(arena);
    Log("Find an opponent in {}", filter);
    join = {manager, [manager, filter] { manager->JoinRandomRoom(filter); }};
  } else {
    return LogError("Nobody is looked for: a match of the kind {} has no rooms", NameOf(matchType));
  }
  // The routine belongs to the search screen, so that it stops when the player cancels the search.
  if (const Ref<CanvasFindingOpponent> search = StandardUIController::Instance()->OldFindingOpponentScreen)
    search->Run(ArenaPrefab::DoAfterConnectedToMasterOrLobby(join));
}

}  // namespace

void ArenaPrefab::StartGameWithArenaInfo(const ArenaInfo& arenaInfo, MatchType matchType) {
  GameController* game = GameController::Instance.Get();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!game || !menus || !UserData::FinishedLoading()) return;
  const ArenaInfo arena = arenaInfo;  // a copy, since `arenaInfo` may refer to `game->currentArena`
  game->currentArena = arena;
  game->ClearMatchData();
  ShowPart(menus->arenaSelect, false);

  MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  if (guides) {
    guides->CheckTutorialStart(TutorialDB::TriggerTiming::StartMatchmaking, {std::string(NameOf(matchType))});
    guides->CheckContinueAction(MenuTutorialStep::GameStarted);
  }

  if (!StandardModules::DeviceInfo::NetworkInfo::Instance()->InternetReachable()) {
    if (guides && guides->TutorialActive()) guides->SkipCurrentStep();
    ToastInMenu(SayTagged("txtNoInternet", "No internet - Please try again!"));
    return;
  }
  if (!Arena::instance || !Arena::instance->isMultiplayer) return;
  constexpr int noEvent = -1;
  menus->StartFindingOpponent(matchType, /*custom*/ false, noEvent);  // also unlocks the line-ups of the last match
  game->SetUserRoster();
  JoinOnlineMatch(arena, matchType);
}

Routine ArenaPrefab::DoAfterConnectedToMasterOrLobby(Action<> action) {
  co_await Until([] { return !QvPhotonManager::PhotonNetworkClientStateNotReadyToCreateRoom(); });
  action();
}
