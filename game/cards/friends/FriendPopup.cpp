#include "game/cards/friends/FriendPopup.h"

#include "game/cards/arenas/CanvasFindingOpponent.h"
#include "game/cards/friends/CustomMatchBackend.h"
#include "game/cards/friends/FriendListPrefab.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/matches/MatchType.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"
#include "services/rooms/RoomClient.h"

REGISTER(FriendPopup)

namespace {

// Shows a message if there are none left.
bool HasCoopMatchesLeft() {
  if (PlayerPrefsHandler::Instance()->CoopModeCount() > 0) return true;
  ToastInMenu(SayTagged("txtNoCoopGamesLeft", "You don't have any coop games left!"));
  return false;
}

// Returns a text in the language of the player who will read it.
std::string SayTo(const PublicProfile& reader, const char* tag, const char* english) {
  const auto text = LocalizationManager::IsActive() ? LocalizationManager::Instance()->GetTextWithTag(
                                                          tag, reader.GetLanguageCode(), XMLDatabase::General)
                                                    : std::nullopt;
  return Format(text.value_or(english), UserData::Instance->Nickname());
}

}  // namespace

CanvasFindingOpponent* FriendPopup::SearchScreen() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  CanvasFindingOpponent* search = menus ? menus->OldFindingOpponentScreen.Get() : nullptr;
  return search && search->customGame ? search : nullptr;
}

void FriendPopup::EndSearch(const std::string& why) {
  if (CanvasFindingOpponent* search = SearchScreen()) return search->GiveUp(why);
  ToastInMenu(why);
}

void FriendPopup::Init(const PublicProfile& profile) {
  pp = profile;
  UpdateDisplay();
}

void FriendPopup::UpdateDisplay() {
  QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (!friends) return LogError("there are no friends to show one of");
  if (const PublicProfile* newer = friends->FindProfile(pp.PhotonUserId)) pp = *newer;
  const QvFriendInfo info(pp);
  using Status = QvFriendInfo::PendingStatus;
  const Status status = info.GetAddStatus();
  if (status == Status::IncomingPending && !friends->IsAsking(pp)) return CloseWindow();  // the request was withdrawn
  const bool isFriend = status == Status::Friends;
  SetText(friendName, pp.Nickname);
  SetText(friendStatus, info.GetAddStatusText());
  if (friendStatus) friendStatus->colour = info.IsOnline() ? onlineColour : offlineColour;
  SetText(trophiesText, isFriend ? Format("<sprite=trophy> {0:N0}", pp.Trophies) : "<sprite=trophy> ???");
  const bool hasAvatar = isFriend && CosmeticResources::ShowAvatar(avatar, pp.AvatarId);
  ShowPart(avatar, hasAvatar);
  ShowPart(unknownAvatar, !hasAvatar);

  SetButton(isFriend && info.IsOnline() ? ButtonState::Invite : ButtonState::Disabled);
  ShowPart(friendRequestContainer, !isFriend);
  ShowPart(removeFriendContainer, isFriend);
  ShowPart(acceptFriendButton, status == Status::IncomingPending);
  SetText(friendRequestContainerTitleText, status == Status::OutgoingPending ? Say("Cancel Request") : Say("Refuse"));
  if (isFriend && friends->HasPvPInvite(pp)) SetButton(ButtonState::JoinPvp);
  if (isFriend && friends->HasCoopInvite(pp)) SetButton(ButtonState::JoinCoop);
}

void FriendPopup::SetButton(ButtonState state) {
  for (const auto& part : {inviteToPVPButton, inviteToCoopButton}) ShowPart(part, state == ButtonState::Invite);
  for (const auto& part : {disabledPvpButton, disabledCoopButton}) ShowPart(part, state == ButtonState::Disabled);
  ShowPart(joinPvpButton, state == ButtonState::JoinPvp);
  ShowPart(joinCoopButton, state == ButtonState::JoinCoop);
}

// --- Inviting

void FriendPopup::InvitePvp() { InviteToMode(MatchType::Multiplayer); }

void FriendPopup::InviteCoop() {
  if (HasCoopMatchesLeft()) InviteToMode(MatchType::MultiplayerCoop);
}

void FriendPopup::InviteToMode(MatchType matchType) {
  if (!QvPhotonManager::Instance || inviteOpen) return;
  SetButton(ButtonState::Disabled);
  if (QvPhotonManager::Instance->Rooms().GetState() == services::rooms::RoomClient::State::Offline)
    return OnRoomFailed(CustomMatchError::NotConnected);
  QvPhotonManager::Instance->Rooms().playerJoined.Add(this, &FriendPopup::OnPlayerJoined);
  QvPhotonFriends::OnMessage.Add(this, &FriendPopup::JoinFriendInstead);
  QvPhotonFriends::OnListsChanged.Add(this, &FriendPopup::OnListsChanged);
  _customMatchBackend = object->Add<CustomMatchBackend>();
  _customMatchBackend->Init(matchType);
  _customMatchBackend->UseLobby(QvPhotonManager::CustomGameLobbyName);
  _customMatchBackend->SetupCustomMatch();
  if (!SearchScreen()) return;  // SetupCustomMatch() has told the player that there is no internet
  _customMatchBackend->CreatePhotonRoom(
      {this, &FriendPopup::OnRoomFailed},
      {this, [this, matchType](const std::string& code) { OnRoomCreated(matchType, code); }}, pp.PhotonUserId);
}

// NotConnected is the only error that can occur here.
void FriendPopup::OnRoomFailed(CustomMatchError) {
  LogError("[FriendPopup] NotConnected");
  inviteOpen = false;
  EndSearch(SayTagged("txtCannotConnect", "Cannot connect to Internet!"));
}

void FriendPopup::OnRoomCreated(MatchType matchType, const std::string& code) {
  inviteOpen = true;
  if (CanvasFindingOpponent* search = SearchScreen()) search->Expect(pp.Nickname, pp.AvatarId, pp.Trophies);
  Routines::Stop(this, "invite");
  // Not Run(): if the room is created again, this window is already hidden, and Run() would start nothing.
  Routines::Run(this, SendInvite(matchType, code), "invite");
}

// Retries for a while: after a restart of the service, the room may exist before messages can be sent again.
Routine FriendPopup::SendInvite(MatchType matchType, std::string code) {
  constexpr double timeout = 8;  // seconds
  const std::string invite =
      InviteMessage::Write(matchType, code, UserData::Instance->userDataInfo.lastConnectedRegion);
  const double end = Time::RealNow() + timeout;
  const auto secondsLeft = [end] { return float(std::max(end - Time::RealNow(), 0.0)); };
  Task<> sent;
  do {
    SocialService::Connect();
    co_await Until([] { return SocialService::IsAvailable(); }, secondsLeft());
    if (!QvPhotonManager::Friends()) break;
    sent = QvPhotonManager::Friends()->SendPrivateMessage(pp, invite);
    co_await Until([sent] { return sent.Done(); }, secondsLeft());
  } while (!sent.Succeeded() && !SocialService::IsAvailable() && secondsLeft() > 0);
  if (!inviteOpen) co_return;
  if (sent && sent.Succeeded()) {
    object->SetActive(false);
    co_return NotifyFriend(matchType);
  }
  Log("Invite not sent");
  WithdrawInvite();
  EndSearch(SayTagged("txtInviteNotSent", "Invite not sent - Please try again"));
}

void FriendPopup::NotifyFriend(MatchType matchType) {
  const bool duel = matchType == MatchType::Multiplayer;
  SocialController::Instance->YeetNotificationToUser(
      pp,
      duel ? SayTo(pp, "MatchInvitePVP", "{0} is inviting you to a PvP battle!")
           : SayTo(pp, "MatchInviteCoop", "{0} is inviting you to a Coop battle!"),
      SayTo(pp, "MatchInviteCoopMsg", "Join them from the Social tab!"));
}

// Cancels the invite. If it was sent twice, the friend would otherwise still see it after the match.
void FriendPopup::OnPlayerJoined() {
  if (!inviteOpen) return;
  inviteOpen = false;
  if (QvPhotonFriends* friends = QvPhotonManager::Friends())
    friends->SendPrivateMessage(pp, InviteMessage::CancelInviteMessage);
}

// The invite ends if the two are no longer friends.
void FriendPopup::OnListsChanged() {
  if (!inviteOpen || QvFriendInfo(pp).GetAddStatus() == QvFriendInfo::PendingStatus::Friends) return;
  WithdrawInvite();
  EndSearch(SayTagged("txtMatchGone", "{0} has gone home", pp.Nickname));
}

void FriendPopup::CancelMatchInvites() {
  if (QvPhotonFriends* friends = QvPhotonManager::Friends())
    friends->SendPrivateMessage(pp, InviteMessage::CancelInviteMessage);
  inviteOpen = false;
  CloseWindow();
}

void FriendPopup::OnDestroy() { WithdrawInvite(); }

void FriendPopup::WithdrawInvite() {
  if (!inviteOpen) return;
  inviteOpen = false;
  if (QvPhotonFriends* friends = QvPhotonManager::Friends())
    friends->SendPrivateMessage(pp, InviteMessage::CancelInviteMessage);
  QvPhotonManager::LeaveRoom();
}

// If two friends invite each other at the same time, one of them joins the other's room. Otherwise both would wait
// forever. Called after each message, also after the player's own invite, because the friend's may have come before it.
void FriendPopup::JoinFriendInstead() {
  QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (!inviteOpen || !friends) return;
  if (UserData::Instance->PhotonUserID() < pp.PhotonUserId) return;  // the friend joins this player
  const bool duel = friends->HasPvPInvite(pp);
  if (!duel && !friends->HasCoopInvite(pp)) return;
  WithdrawInvite();
  QvPhotonManager::JoinModeFromFriendInvite(duel ? MatchType::Multiplayer : MatchType::MultiplayerCoop, pp);
}

// --- Joining, accepting, removing

void FriendPopup::JoinPvP() {
  QvPhotonManager::JoinModeFromFriendInvite(MatchType::Multiplayer, pp);
  CloseWindow();
}

void FriendPopup::JoinCoop() {
  if (HasCoopMatchesLeft()) QvPhotonManager::JoinModeFromFriendInvite(MatchType::MultiplayerCoop, pp);
  CloseWindow();
}

void FriendPopup::AcceptFriend() {
  ShowPart(acceptFriendButton, false);
  if (QvPhotonFriends* friends = QvPhotonManager::Friends())
    friends->AcceptFriendRequest(pp, {this, &FriendPopup::OnAccepted});
}

void FriendPopup::OnAccepted(QvAddFriendStatus status) {
  const auto say = [this](const char* tag, const char* english) { ToastInMenu(SayTagged(tag, english, pp.Nickname)); };
  switch (status) {
    case QvAddFriendStatus::Success:
      say("FriendAccept", "Added {0}!");
      if (SocialController::Instance)
        SocialController::Instance->YeetNotificationToUser(
            pp, SayTo(pp, "AcceptFriendRequestTitle", "{0} accepted your friend request!"),
            SayTo(pp, "AcceptFriendRequestMsg", "You can now invite each other to games!"));
      FriendListPrefab::Report("accept_request", pp.Nickname);
      break;
    case QvAddFriendStatus::AlreadyFriend:
      say("FriendAlreadyFriend", "{0} is already your friend!");
      break;
    case QvAddFriendStatus::AlreadyPending:
      say("FriendAlreadyPending", "You already sent a friend request to {0}!");
      break;
    case QvAddFriendStatus::NotExist:
      say("FriendNotExist", "Error: {0} does not exist!");
      break;
    case QvAddFriendStatus::Yourself:
      say("FriendYourself", "You cannot add yourself!");
      break;
    case QvAddFriendStatus::UnknownError:
      say("FriendUnknown", "Error: {0} could not be added!");
  }
  if (FriendListPrefab::Instance()) FriendListPrefab::Instance()->DisplayFriends();
  CloseWindow();
}

void FriendPopup::RemoveFriend() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  const auto remove = [self = Ref<FriendPopup>(this), friendPp = pp] {
    if (!SocialService::IsAvailable())  // the friend would never hear of it
      return ToastInMenu(SayTagged("txtCannotConnect", "Cannot connect to Internet!"));
    const bool wasFriend = Contains(UserData::Instance->userDataInfo.friendPhotonIDs, friendPp.PhotonUserId);
    if (FriendListPrefab::Instance()) FriendListPrefab::Instance()->RemoveFriend(friendPp);
    FriendListPrefab::Report(wasFriend ? "delete_friend" : "reject_request", friendPp.Nickname);
    if (self) self->CloseWindow();
  };
  if (QvFriendInfo(pp).GetAddStatus() != QvFriendInfo::PendingStatus::Friends) return remove();  // only a request
  // OK means "No", so that a key pressed by habit keeps the friend. A tap outside the popup keeps them, too. The tags
  // of both answers mention a surrender, but only this dialog uses them.
  menus->ShowGenericPopup(
      {.title = SayTagged("txtRemoveFriend", "Remove Friend"),
       .message =
           SayTagged("msgRemoveFriend", "Are you sure you want to remove {0} from your friends list?", pp.Nickname),
       .ok = SayTagged("txtSurrenderPopupOkBtn", "No"),
       .cancel = SayTagged("txtSurrenderPopupCancelBtn", "Yes"),
       .onCancel = {this, remove},
       .callCancelOnTapOff = false,
       .alreadyLocalized = true});
}
