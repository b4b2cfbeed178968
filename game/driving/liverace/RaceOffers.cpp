// Offering, claiming and cancelling races. A race is a property of the room: "race_" plus the view id of the car that
// offers it. It is empty while the race is open, and then contains the id of the player who has claimed it.
#include "engine/platform/Input.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/screens/CanvasManager.h"  // up: opens windows
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/online/LiveRaceService.h"
#include "services/rooms/NetView.h"

using namespace services::rooms;

namespace {

constexpr const char* racePrefix = LiveRaceService::racePrefix;

std::string KeyOf(int viewId) { return racePrefix + std::to_string(viewId); }

// Returns nothing if there is no such race.
std::optional<std::string> ClaimantOf(const Json& properties, const std::string& key) {
  const auto found = properties.find(key);
  if (found == properties.end() || !found->is_string()) return {};
  return found->get<std::string>();
}

// Whether the player can offer or claim a race
bool IsFree(const VKX_CarControllerV3& car) {
  return IsOneOf(car.liveRaceStatus, {LiveRaceStatus::None, LiveRaceStatus::Searching});
}

// The player's car while it searches for an opponent
const NetView* SearchingCar() {
  const VKX_CarControllerV3* car = CurrentCar();
  return car && car->liveRaceStatus == LiveRaceStatus::Searching ? car->Get<NetView>() : nullptr;
}

void ResetStatus(VKX_CarControllerV3& car) {
  car.liveRaceStatus = LiveRaceStatus::None;
  car.liveRaceTrackId = -1;
}

void Hide(const Ref<SceneObject>& notification) {
  if (notification) notification->SetActive(false);
}

void ShowUnavailable() {
  if (CanvasManager::Available())
    CanvasManager::Instance()->ShowGenericText("", Say("Cannot Join: Race Unavailable . . ."), /*toast*/ true);
}

}  // namespace

// --- Offering

std::optional<int> VKX_PhotonManager::FindRaceTrack(bool allowOccupiedTracks) const {
  if (!InRoom()) return {};
  std::vector<int> freeTracks(std::begin(VKX_PhotonNetwork::LiveRaceTrackId),
                              std::end(VKX_PhotonNetwork::LiveRaceTrackId));
  if (!allowOccupiedTracks)
    for (const NetView* view : Rooms().Views())
      if (const auto* car = view->object->Get<VKX_PhotonNetwork>(); car && car->raceStatus == LiveRaceStatus::InRace)
        std::erase(freeTracks, car->liveRaceTrackId);
  if (freeTracks.empty()) return {};
  return freeTracks[Random::Range(0, int(freeTracks.size()))];
}

bool VKX_PhotonManager::TryCreateLiveEvent(bool joiningFromLobby) {
  VKX_CarControllerV3* car = CurrentCar();
  NetView* view = car ? car->object->Get<NetView>() : nullptr;
  if (!SupportsLiveRaceProtocol() || !view || _raceJoinState != RaceJoinState::None) return false;
  if (!IsFree(*car)) {
    Log("[TryCreateLiveEvent] Prevented creating new race while in state: {}", NameOf(car->liveRaceStatus));
    return false;
  }
  IsJoiningFromLobby = joiningFromLobby;
  // Keeps the track that the car already has: others still see that one for a moment, and may join at once.
  const bool hasTrack = Contains(VKX_PhotonNetwork::LiveRaceTrackId, car->liveRaceTrackId);
  const std::optional<int> track = hasTrack ? car->liveRaceTrackId : FindRaceTrack(/*allowOccupiedTracks*/ true);
  if (!track) {
    Log("[Race Debug] Failed to find unoccupied race track");
    return false;
  }
  CleanupRaceProperties(car, /*resetStatus*/ false);
  if (!Rooms().SetProperties({{KeyOf(view->id), UNCLAIMED_RACE}})) return false;
  car->liveRaceStatus = LiveRaceStatus::Searching;
  car->liveRaceTrackId = *track;
  car->SetupCarOnlineRaceNetworkDetails();
  CanvasManager::Instance()->SearchingForRace(true);
  view->Call("RaceCreated", To::Others);
  Log("[Race Debug] Created new race with track ID: {}", *track);
  return true;
}

void VKX_PhotonManager::CanceCreateLiveEvent() {
  CancelPendingRaceJoin(/*showError*/ false);
  CleanupRaceProperties(CurrentCar(), /*resetStatus*/ true);
  if (CanvasManager::Available()) CanvasManager::Instance()->ClearGenericText();
}

// Call this before the player watches an ad. Otherwise an opponent would start alone.
void VKX_PhotonManager::WithdrawOffer() {
  const VKX_CarControllerV3* car = CurrentCar();
  if (InRoom() && car && IsFree(*car)) CanceCreateLiveEvent();
}

// --- Claiming

void VKX_PhotonManager::JoinRace(VKX_PhotonNetwork* opponent, SceneObject* notificationToHide, bool joiningFromLobby) {
  VKX_CarControllerV3* car = CurrentCar();
  // If the notification stayed visible, it would block all later ones.
  if (!SupportsLiveRaceProtocol() || _raceJoinState != RaceJoinState::None || !InRoom() || !car || !IsFree(*car))
    return Hide(notificationToHide);
  // Here the notification stays, so that the player can get gas and then join.
  if (!PlayerInfo::Instance()->HasResource({ResourceType::Gas, PlayerInfo::ONLINE_RACE_GAS_COST}))
    return CanvasManager::Instance()->ShowAdRewardPopup(/*watchAdButtonEnabled*/ false);
  if (!opponent || !IsRaceOpen(*opponent)) {
    Hide(notificationToHide);
    return ShowUnavailable();
  }
  const std::string key = KeyOf(opponent->ViewID());
  CleanupRaceProperties(car, /*resetStatus*/ true);  // withdraws the player's offer
  CanvasManager::Instance()->SearchingForRace(false);
  IsJoiningFromLobby = joiningFromLobby;
  _pendingRaceOpponent = opponent;
  _pendingRaceNotification = notificationToHide;
  _pendingRaceKey = key;
  _pendingRaceTrackId = opponent->liveRaceTrackId;
  _raceJoinState = RaceJoinState::ClaimPending;
  _raceJoinDeadline = Time::RealNow() + RACE_JOIN_TIMEOUT_SECONDS;
  // Refused if another player was faster: see OnRaceClaimResponse().
  if (!Rooms().SetProperties({{key, MyID}}, {{key, UNCLAIMED_RACE}})) CancelPendingRaceJoin(/*showError*/ true);
}

// Offers by players who have lost the connection don't count. Their cars stay in the room while their slots are kept.
bool VKX_PhotonManager::IsOffered(int hostViewId) {
  const NetView* view = Rooms().View(hostViewId);
  const RoomPlayer* host = view ? view->Owner() : nullptr;
  return host && !host->inactive && ClaimantOf(Rooms().Room()->properties, KeyOf(hostViewId)) == UNCLAIMED_RACE;
}

// Players who have claimed a race and wait for its host have the status Searching, too, but offer no race themselves.
bool VKX_PhotonManager::IsRaceOpen(const VKX_PhotonNetwork& host) {
  const NetView* view = host.object->Get<NetView>();
  return view && !view->IsMine() && host.raceStatus == LiveRaceStatus::Searching && IsOffered(view->id);
}

bool VKX_PhotonManager::TryJoinFirstAvailableRace(bool joiningFromLobby) {
  for (const NetView* view : Rooms().Views()) {
    auto* car = view->object->Get<VKX_PhotonNetwork>();
    if (!car || car->HasTimedOut() || !IsRaceOpen(*car)) continue;
    JoinRace(car, nullptr, joiningFromLobby);
    return true;
  }
  return false;
}

bool VKX_PhotonManager::TryJoinRaceBackupCreate(bool joiningFromLobby) {
  if (!TryJoinFirstAvailableRace(joiningFromLobby)) return TryCreateLiveEvent(joiningFromLobby);
  replacesOffer = _raceJoinState != RaceJoinState::None;
  return true;
}

void VKX_PhotonManager::OnRaceClaimUpdated(const Json& changed) {
  if (!SupportsLiveRaceProtocol()) return CancelPendingRaceJoin(/*showError*/ true);
  if (changed.contains(KeyOf(MyPhotonViewID()))) claimExpires = Time::RealNow() + RACE_JOIN_TIMEOUT_SECONDS;
  if (_raceJoinState == RaceJoinState::None || !changed.contains(_pendingRaceKey)) return;
  const std::optional<std::string> claimant = ClaimantOf(changed, _pendingRaceKey);
  if (claimant != MyID) {
    const bool mayStillSucceed = claimant == UNCLAIMED_RACE && _raceJoinState == RaceJoinState::ClaimPending;
    if (!mayStillSucceed) CancelPendingRaceJoin(/*showError*/ true);
    return;
  }
  if (_raceJoinState != RaceJoinState::ClaimPending) return;
  VKX_CarControllerV3* car = CurrentCar();
  const bool offerStands = _pendingRaceOpponent && _pendingRaceOpponent->liveRaceTrackId == _pendingRaceTrackId &&
                           _pendingRaceOpponent->raceStatus == LiveRaceStatus::Searching;
  const bool canRace = car && car->liveRaceStatus == LiveRaceStatus::None;
  if (!offerStands || !canRace) return CancelPendingRaceJoin(/*showError*/ true);
  _raceJoinState = RaceJoinState::WaitingForHost;
  _raceJoinDeadline = Time::RealNow() + RACE_JOIN_TIMEOUT_SECONDS;
  car->SetupForOnlineRace(_pendingRaceOpponent.Get());
}

void VKX_PhotonManager::OnRaceClaimResponse(const Answer& answer) {
  if (_raceJoinState == RaceJoinState::ClaimPending && answer.refusal != Refusal::None)
    CancelPendingRaceJoin(/*showError*/ true);
}

void VKX_PhotonManager::OnUpdate() {
  if (CurrentState.ReconnectingFromDisconnect && Input::Pressed("Pad B")) Input::back.Raise();  // cancels reconnecting
  if (Time::RealNow() >= claimExpires) {  // comes first, because a failed join offers the race again by itself
    claimExpires = INFINITY;
    CheckOwnOffer();
  }
  if (_raceJoinState == RaceJoinState::None)
    TakeEarlierOffer();
  else if (Time::RealNow() >= _raceJoinDeadline)
    CancelPendingRaceJoin(/*showError*/ true);
  // Answers all requests together. Otherwise a stranger could make this client send as much as they like.
  constexpr double answerInterval = 0.25;  // seconds
  if (mayHaveRequests && Rooms().IsMaster() && Time::RealNow() - requestsAnsweredAt >= answerInterval) {
    mayHaveRequests = false;
    requestsAnsweredAt = Time::RealNow();
    FinalizePlayersInRoom(Rooms().Room()->properties);
  }
  if (Time::RealNow() >= cleanupDue) {
    cleanupDue = INFINITY;
    CleanupOrphanedRaces();
  }
}

// Players who offer races at the same time would wait for each other. So the second of them in the room joins the
// first, and a third keeps waiting. If several earlier offers stand for ten seconds, one of their hosts doesn't answer
// the others, so the player joins the latest. After a failed join, the player first tries all other offers.
void VKX_PhotonManager::TakeEarlierOffer() {
  const NetView* ownView = SearchingCar();
  if (!ownView) return failedRaces.clear();
  if (!IsOffered(ownView->id)) return;
  std::vector<VKX_PhotonNetwork*> earlierHosts;
  for (const NetView* view : Rooms().Views()) {
    if (view->id >= ownView->id || failedRaces.contains(KeyOf(view->id))) continue;
    auto* other = view->object->Get<VKX_PhotonNetwork>();
    if (other && !other->HasTimedOut() && IsRaceOpen(*other)) earlierHosts.push_back(other);
  }
  const bool hasWaited = claimExpires == INFINITY;  // the player's own offer has been open for ten seconds
  if (earlierHosts.empty() && hasWaited) failedRaces.clear();
  if (earlierHosts.empty() || (earlierHosts.size() > 1 && !hasWaited)) return;
  JoinRace(earlierHosts.back(), nullptr, IsJoiningFromLobby);
  replacesOffer = _raceJoinState != RaceJoinState::None;
}

// Whoever has claimed this player's race should have come by now.
void VKX_PhotonManager::CheckOwnOffer() {
  const NetView* ownView = SearchingCar();
  if (!ownView || !InRoom()) return;
  if (const auto claimant = ClaimantOf(Rooms().Room()->properties, KeyOf(ownView->id))) return ReopenOffer(*claimant);
  // The room's master has removed the race, because its claimant left while this game was minimised.
  TryCreateLiveEvent(IsJoiningFromLobby);
}

// Reopens this player's race if `claimant` has claimed it, but won't come. Otherwise nobody else could join.
void VKX_PhotonManager::ReopenOffer(const std::string& claimant) {
  const NetView* ownView = SearchingCar();
  if (ownView && IsRaceClaimedBy(ownView->id, claimant))
    Rooms().SetProperties({{KeyOf(ownView->id), UNCLAIMED_RACE}}, {{KeyOf(ownView->id), claimant}});
}

bool VKX_PhotonManager::ConfirmPendingRace(const VKX_PhotonNetwork* host, int trackId) {
  if (_raceJoinState != RaceJoinState::WaitingForHost || !host || host != _pendingRaceOpponent.Get() ||
      trackId != _pendingRaceTrackId || !IsRaceClaimedBy(host->ViewID(), MyID))
    return false;
  Hide(_pendingRaceNotification);
  ClearPendingRaceJoin();
  return true;
}

void VKX_PhotonManager::ClearPendingRaceJoin() {
  _raceJoinState = RaceJoinState::None;
  _pendingRaceOpponent = nullptr;
  _pendingRaceNotification = nullptr;
  _pendingRaceKey.clear();
  replacesOffer = false;
}

void VKX_PhotonManager::CancelPendingRaceJoin(bool showError) {
  if (_raceJoinState == RaceJoinState::None) return;
  const Ref<SceneObject> notification = _pendingRaceNotification;
  const std::string key = _pendingRaceKey;
  const bool wasWaitingForHost = _raceJoinState == RaceJoinState::WaitingForHost;
  const bool offersAgain = showError && replacesOffer;
  ClearPendingRaceJoin();
  // Only takes effect if the claim is still this player's.
  if (SupportsLiveRaceProtocol() && InRoom()) Rooms().SetProperties({{key, UNCLAIMED_RACE}}, {{key, MyID}});
  Hide(notification);
  if (showError) failedRaces.insert(key);
  if (offersAgain && TryCreateLiveEvent(IsJoiningFromLobby)) return;
  if (VKX_CarControllerV3* car = CurrentCar(); car && wasWaitingForHost) ResetStatus(*car);
  if (showError) ShowUnavailable();
}

bool VKX_PhotonManager::HasRaceClaim(const Json& properties, int hostViewId, const std::string& userId) {
  return !userId.empty() && ClaimantOf(properties, KeyOf(hostViewId)) == userId;
}
bool VKX_PhotonManager::IsRaceClaimedBy(int hostViewId, const std::string& userId) {
  return SupportsLiveRaceProtocol() && InRoom() && HasRaceClaim(Rooms().Room()->properties, hostViewId, userId);
}

// --- Cleanup

void VKX_PhotonManager::CleanupRaceProperties(VKX_CarControllerV3* car, bool resetStatus) {
  if (!car) return;
  if (resetStatus) ResetStatus(*car);
  const NetView* view = car->object->Get<NetView>();
  if (!view) return;
  if (InRoom() && Rooms().Room()->properties.contains(KeyOf(view->id)))
    Rooms().SetProperties({{KeyOf(view->id), nullptr}});
  Log("[Race Debug] Cleaned up race properties for ViewID: {}", view->id);
}

void VKX_PhotonManager::CleanupPotentialCurrentRace() { CleanupRaceProperties(CurrentCar(), /*resetStatus*/ false); }

void VKX_PhotonManager::CleanupRace(int viewId) {
  if (!InRoom()) return;
  const std::string key = KeyOf(viewId);
  const auto claimant = ClaimantOf(Rooms().Room()->properties, key);
  if (!claimant) return;
  const NetView* view = Rooms().View(viewId);
  const bool mine = view && view->IsMine();
  if (mine || *claimant == MyID || !Rooms().Room()->Player(*claimant))
    Rooms().SetProperties({{key, nullptr}}, {{key, *claimant}});
}

void VKX_PhotonManager::ForceCleanupRace(int viewId) {
  const std::string key = KeyOf(viewId);
  Log("[Race Debug] Force cleaning race: {}", key);
  Rooms().SetProperties({{key, nullptr}});
  Log("[Race Debug] Force cleaned up race {}", key);
}

// Removes races whose claimants have left for good.
void VKX_PhotonManager::CleanupOrphanedRaces() {
  if (!InRoom() || !Rooms().IsMaster()) return;
  Json orphans = Json::object();
  for (const auto& [key, value] : Rooms().Room()->properties.items()) {
    if (!key.starts_with(racePrefix) || !value.is_string()) continue;
    const std::string claimant = value.get<std::string>();
    if (claimant.empty() || Rooms().Room()->Player(claimant)) continue;
    Log("[Race Debug] Cleaning up orphaned race {} from player {}", key, claimant);
    orphans[key] = nullptr;
  }
  if (!orphans.empty()) Rooms().SetProperties(orphans);
}

std::optional<int> VKX_PhotonManager::GetOpponentsCarId() const {
  const VKX_CarControllerV3* car = CurrentCar();
  const auto* network = car ? car->object->Get<VKX_PhotonNetwork>() : nullptr;
  if (!network || !network->IsMatchedOpponent(network->GetOpponentVOZ())) return {};
  return network->GetOpponentVOZ()->networkCarId;
}
