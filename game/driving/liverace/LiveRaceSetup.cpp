// Sets up a race between two players: from the accepted offer to the start, and again after a lost connection.
#include "game/driving/gameplay/FadeCamera.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/CheckpointSystem.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/screens/CanvasManager.h"  // up: opens windows
#include "game/shared/core/text/Say.h"

using namespace services::rooms;

namespace {

// Seconds from the versus screen to the start of the race, less the time that the message took. If you change this,
// raise VKX_PhotonManager::LIVE_RACE_PROTOCOL_VERSION.
constexpr float startDelay = 0.5f;

VKX_PhotonManager* Manager() {
  const GameplayManager* game = GameplayManager::IfAvailable();
  return game ? game->photonManager.Get() : nullptr;
}

float LagOf(const RemoteCall& from) { return float(std::abs(VKX_PhotonManager::Rooms().Time() - from.time)); }

// Returns the car with this view id, if it belongs to the sender.
VKX_PhotonNetwork* CarOf(const RemoteCall& from, int viewId) {
  const NetView* view = VKX_PhotonManager::Rooms().View(viewId);
  return view && view->owner == from.sender.number ? view->object->Get<VKX_PhotonNetwork>() : nullptr;
}

}  // namespace

// Updates the details of the player's car that are sent to other players.
void VKX_CarControllerV3::SetupCarOnlineRaceNetworkDetails() {
  auto* network = Get<VKX_PhotonNetwork>();
  if (!network) return;
  network->networkCarId = carId;
  network->networkStarLevel = PlayerInfo::Instance()->GetCarLevel(carId);
  const Skins::SkinDb* skins = Skins::SkinDb::Instance();
  const Skins::SkinInfo* skin = skins ? skins->GetSelectedSkinByCarID(carId) : nullptr;
  network->selectedSkinGUID = skin ? skin->guid : "";
}

// Tells the opponent that the player has claimed the opponent's race.
void VKX_CarControllerV3::SetupForOnlineRace(VKX_PhotonNetwork* opponent) {
  const auto* network = Get<VKX_PhotonNetwork>();
  if (!opponent || !network || !VKX_PhotonManager::IsRaceClaimedBy(opponent->ViewID(), VKX_PhotonManager::MyID)) return;
  liveRaceStatus = LiveRaceStatus::Searching;
  liveRaceTrackId = opponent->liveRaceTrackId;
  SetupCarOnlineRaceNetworkDetails();
  opponent->object->Get<NetView>()->Call("ChallengeAccepted", To::Owner, liveRaceTrackId, network->ViewID(),
                                         network->networkCarId, network->networkStarLevel, network->selectedSkinGUID);
}

// Announces an offer to the player. Called on the copy of the host's car.
void VKX_PhotonNetwork::RaceCreated(const RemoteCall&) {
  if (!VKX_PhotonManager::SupportsLiveRaceProtocol() || !VKX_PhotonManager::MissionIsShared() ||
      !GameplayManager::IsIn(GameState::IN_PLAYING) || !Manager() || !carController)
    return;
  Log("RaceCreated - Current Race Status: {} + car: {}", NameOf(raceStatus), object->name);
  Manager()->NotifyNewRaceAvailable(carController.Get());
}

// Called on the host's own car.
void VKX_PhotonNetwork::ChallengeAccepted(int trackId, int senderPlayerViewID, int carId, int starLevel,
                                          std::string skinGuid, const RemoteCall& from) {
  if (!view->IsMine() || !carController || carController->liveRaceStatus != LiveRaceStatus::Searching ||
      trackId != carController->liveRaceTrackId || !VKX_PhotonManager::IsRaceClaimedBy(view->id, from.sender.user))
    return;
  // This game was minimised for so long that the joiner has given up. The offer stays open.
  if (LagOf(from) >= VKX_PhotonManager::RACE_JOIN_TIMEOUT_SECONDS) return;
  VKX_PhotonNetwork* joiner = CarOf(from, senderPlayerViewID);
  if (!joiner) return;
  joiner->SetDetails(carId, starLevel, skinGuid);
  carController->SetupCarOnlineRaceNetworkDetails();
  joiner->view->CallPlayer("ChallengeConfirmed", from.sender.number, trackId, view->id, networkCarId, networkStarLevel,
                           selectedSkinGUID);
  Run(SpawnVehicle(joiner, trackId, LagOf(from)));
}

// Called on the joiner's own car.
void VKX_PhotonNetwork::ChallengeConfirmed(int trackId, int hostViewId, int carId, int starLevel, std::string skinGuid,
                                           const RemoteCall& from) {
  if (!VKX_PhotonManager::SupportsLiveRaceProtocol() || !view->IsMine()) return;
  VKX_PhotonNetwork* host = CarOf(from, hostViewId);
  if (!host || !Manager() || !Manager()->ConfirmPendingRace(host, trackId)) return;
  host->SetDetails(carId, starLevel, skinGuid);
  LocalSpawnVehicle(host, LagOf(from), nullptr);
}

void VKX_PhotonNetwork::LocalSpawnVehicle(VKX_PhotonNetwork* opponent, float lag, VKX_CarControllerV3* controller) {
  if (!carController) carController = controller;
  if (VKX_PhotonManager::SupportsLiveRaceProtocol() && opponent && carController)
    Run(SpawnVehicle(opponent, carController->liveRaceTrackId, lag));
}

// Waits in real time: the game's clock may be paused, and the other player would start alone.
Routine VKX_PhotonNetwork::SpawnVehicle(Ref<VKX_PhotonNetwork> opponent, int trackId, float lag) {
  CanvasManager& canvas = *CanvasManager::Instance();
  if (!opponent || !opponent->view) {
    canvas.ShowGenericText("", Say("Error Connecting to Race . . ."), /*toast*/ true);
    co_return;
  }
  opponentVOZ = opponent;
  if (const RoomPlayer* owner = opponent->view->Owner()) opponentUser = owner->user;
  _matchedTrackId = carController->liveRaceTrackId = trackId;
  carController->liveRaceStatus = LiveRaceStatus::Matched;
  Log("SpawnVehicle - Current Race Status: {} + car: {} + opponent: {}", NameOf(carController->liveRaceStatus),
      object->name, opponent->object->name);
  canvas.SearchingForRace(false);
  canvas.CloseDialogs();  // some pause the game, and the opponent would start alone
  const int carId = PlayerInfo::Instance()->CurrentCarId();
  OnLiveRaceMatched(
      {carId, PlayerInfo::Instance()->GetCarLevel(carId), selectedSkinGUID, OwnerNickname()},
      {opponent->networkCarId, opponent->networkStarLevel, opponent->selectedSkinGUID, opponent->OwnerNickname()});
  co_await RealSeconds(VKX_PhotonManager::LiveRaceVersusScreenDuration);
  if (!IsRaceSetupValid(opponentVOZ.Get())) {
    AbortRaceSetup();
    co_return;
  }
  if (auto* checkpoints = Get<CheckpointSystem>())
    checkpoints->InitCheckpointSystemCoordinates();
  else
    object->Add<CheckpointSystem>();
  carController->canControl = false;

  // Hides the street, which would otherwise be visible for a moment between the versus screen and the grid.
  const Ref<FadeCamera> cover = GameplayManager::Instance()->introFade;
  bool onGrid = false;
  const Finally uncover([&] {
    if (cover && !onGrid) cover->blackScreen = false;
  });
  if (cover) cover->blackScreen = true;
  co_await RealSeconds(std::max(0.f, startDelay - lag));
  if (!IsRaceSetupValid(opponentVOZ.Get())) {
    AbortRaceSetup();
    co_return;
  }
  GameplayManager::Instance()->PrepareOnlineRace(trackId, opponentVOZ->carController.Get());
  onGrid = GameplayManager::Instance()->InOnlineRace();  // the start of the race makes the picture visible again
  if (!onGrid) AbortRaceSetup();                         // a modified game may offer a track that doesn't exist
  canvas.ClearGenericText();
}

bool VKX_PhotonNetwork::IsMatchedOpponent(const VKX_PhotonNetwork* candidate) const {
  return candidate && opponentVOZ && candidate->view && opponentVOZ->view &&
         candidate->view->id == opponentVOZ->view->id && carController && _matchedTrackId >= 0 &&
         _matchedTrackId == carController->liveRaceTrackId;
}

bool VKX_PhotonNetwork::IsRacingAgainst(const std::string& user) const {
  using enum LiveRaceStatus;
  return user == opponentUser && carController && IsOneOf(carController->liveRaceStatus, {Matched, InRace});
}

bool VKX_PhotonNetwork::IsRaceSetupValid(const VKX_PhotonNetwork* opponent) const {
  if (!IsMatchedOpponent(opponent) || carController->liveRaceStatus != LiveRaceStatus::Matched) return false;
  const RoomPlayer *me = view->Owner(), *other = opponent->view->Owner();
  return me && other &&
         (VKX_PhotonManager::IsRaceClaimedBy(view->id, other->user) ||
          VKX_PhotonManager::IsRaceClaimedBy(opponent->view->id, me->user));
}

void VKX_PhotonNetwork::AbortRaceSetup() {
  if (Manager()) {
    if (opponentVOZ) Manager()->CleanupRace(opponentVOZ->ViewID());
    Manager()->CleanupRace(ViewID());
  }
  opponentVOZ = nullptr;
  _matchedTrackId = -1;
  if (!carController) return;
  carController->canControl = isMine;
  carController->liveRaceStatus = LiveRaceStatus::None;
  carController->liveRaceTrackId = -1;
  CanvasManager::Instance()->SearchingForRace(false);
}

// --- After a lost connection

// Call this when the player is back in the room. Withdraws an offer that was made with the old car.
void VKX_PhotonNetwork::KeepRaceForNextCar() {
  keptRace.reset();
  VKX_CarControllerV3* car = CurrentCar();
  const auto* network = car ? car->Get<VKX_PhotonNetwork>() : nullptr;
  if (!network) return;
  const auto* tracker = car->Get<WayPointTracker>();
  if (GameplayManager::Instance()->InOnlineRace())
    keptRace = {car->liveRaceTrackId, tracker ? tracker->currentWaypoint() : 0, network->opponentUser};
  VKX_PhotonManager::CleanupRaceProperties(car, /*resetStatus*/ false);
  CanvasManager::Instance()->SearchingForRace(false);
}

Routine VKX_PhotonNetwork::ContinueRace(KeptRace race) {
  constexpr float timeForUpdates = 3;  // seconds; by then, both cars should have sent an update
  opponentUser = race.opponentUser;
  _matchedTrackId = carController->liveRaceTrackId = race.trackId;
  carController->liveRaceStatus = LiveRaceStatus::InRace;
  GameplayManager::Instance()->ResumeOnlineRace(race.trackId, race.waypoint);

  // Find out whether the opponent has finished in the meantime. If they send nothing, they have minimised the game.
  co_await RealSeconds(timeForUpdates);
  const auto isRacing = [this] { return carController->liveRaceStatus == LiveRaceStatus::InRace; };
  co_await Until([&] {
    const VKX_PhotonNetwork* opponent = FindOpponent();
    return !isRacing() || !opponent || opponent->_initialized;
  });
  VKX_PhotonNetwork* opponent = FindOpponent();
  if (!isRacing() || !opponent || opponent->raceStatus == LiveRaceStatus::InRace) co_return;
  opponentVOZ = opponent;
  opponent->EndLostRace();
}

// Null while the opponent is disconnected.
VKX_PhotonNetwork* VKX_PhotonNetwork::FindOpponent() const {
  for (const NetView* other : VKX_PhotonManager::Rooms().Views()) {
    const RoomPlayer* owner = other->Owner();
    const bool isOpponent = !other->IsMine() && owner && !owner->inactive && owner->user == opponentUser;
    if (auto* car = other->object->Get<VKX_PhotonNetwork>(); car && isOpponent) return car;
  }
  return nullptr;
}

// Sets `opponentVOZ` again after a lost connection, when one of the two players has a new car.
void VKX_PhotonNetwork::RestoreOpponent() {
  VKX_PhotonNetwork* opponent = FindOpponent();
  if (opponent && opponent->raceStatus == LiveRaceStatus::InRace) opponentVOZ = opponent;
}
