#include "game/cards/friends/FriendListPrefab.h"

#include "game/cards/friends/CustomMatchForm.h"
#include "game/cards/friends/FriendPopup.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/matches/MatchType.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"

REGISTER(FriendQvButton)
REGISTER(FriendPrefab)
REGISTER(FriendListPrefab)

namespace {

constexpr double updateInterval = 5;  // seconds in real time

// Friends who have invited the player come first, then those who are online.
int SortRank(const PublicProfile& profile) {
  QvPhotonFriends& friends = *QvPhotonManager::Friends();
  if (friends.HasPvPInvite(profile) || friends.HasCoopInvite(profile)) return 0;
  return friends.GetFriend(profile).IsOnline() ? 1 : 2;
}

// Also removes players without a name.
void Sort(std::vector<PublicProfile>& profiles, bool areFriends) {
  std::erase_if(profiles, [](const PublicProfile& profile) { return profile.Nickname.empty(); });
  std::stable_sort(profiles.begin(), profiles.end(), [&](const PublicProfile& a, const PublicProfile& b) {
    const int rankOfA = areFriends ? SortRank(a) : 0, rankOfB = areFriends ? SortRank(b) : 0;
    return rankOfA != rankOfB ? rankOfA < rankOfB : a.Nickname < b.Nickname;
  });
}

}  // namespace

// --- Buttons that pause the updates

void FriendQvButton::OnPointerDown(const PointerEvent& event) {
  FriendButtonDown = down = true;
  QvButton::OnPointerDown(event);
}
void FriendQvButton::OnPointerUp(const PointerEvent& event) {
  if (down) FriendButtonDown = down = false;
  QvButton::OnPointerUp(event);
}
void FriendQvButton::OnPointerExit(const PointerEvent& event) {
  if (down) FriendButtonDown = down = false;
  QvButton::OnPointerExit(event);
}
void FriendQvButton::OnDisable() {
  if (down) FriendButtonDown = down = false;
  QvButton::OnDisable();
}

// --- A row

void FriendPrefab::Display(const PublicProfile& profile) {
  pp = profile;
  UpdateDisplay();
}

void FriendPrefab::UpdateDisplay() {
  lastUpdate = Time::RealNow();
  QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (!friends) return;
  const QvFriendInfo info(pp);
  const QvFriendInfo::PendingStatus status = info.GetAddStatus();
  const bool isFriend = status == QvFriendInfo::PendingStatus::Friends;
  SetText(nameText, pp.Nickname);
  SetText(onlineStatusText, info.GetAddStatusText());
  if (onlineStatusText) onlineStatusText->colour = isFriend && info.IsOnline() ? onlineColour : quietColour;
  SetText(trophiesText, isFriend ? Format("<sprite=trophy> {0:N0}", pp.Trophies) : "<sprite=trophy> ???");

  // Only friends see each other's avatars.
  const bool hasAvatar = isFriend && CosmeticResources::ShowAvatar(avatar, pp.AvatarId);
  ShowPart(avatar, hasAvatar);
  ShowPart(unknownAvatar, !hasAvatar);
  ShowPart(onlineStatusIcon, isFriend);
  if (onlineStatusIcon) onlineStatusIcon->colour = info.IsOnline() ? onlineColour : offlineColour;

  const bool duel = isFriend && friends->HasPvPInvite(pp), coop = isFriend && friends->HasCoopInvite(pp);
  ShowPart(notification, duel || coop || status == QvFriendInfo::PendingStatus::IncomingPending);
  ShowPart(joinButton, duel || coop);
  if (joinButton) joinButton->label = duel ? Say("Join PvP") : Say("Join Coop");
}

void FriendPrefab::OnLateUpdate() {
  if (!pp.PhotonUserId.empty() && Time::RealNow() - lastUpdate > updateInterval) UpdateDisplay();
}

void FriendPrefab::JoinMode() {
  QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (!friends) return ToastInMenu(SayTagged("txtFriendsNotReady", "Friends not ready yet! Try again later.."));
  if (friends->HasPvPInvite(pp)) return QvPhotonManager::JoinModeFromFriendInvite(MatchType::Multiplayer, pp);
  if (PlayerPrefsHandler::Instance()->CoopModeCount() > 0)
    return QvPhotonManager::JoinModeFromFriendInvite(MatchType::MultiplayerCoop, pp);
  ToastInMenu(SayTagged("txtNoCoopGamesLeft", "You don't have any coop games left!"));
}

void FriendPrefab::ShowPopup() {
  if (FriendListPrefab::Instance()) FriendListPrefab::Instance()->ShowPopupFor(pp);
}

// --- The list

void FriendListPrefab::OnCreate() {
  if (!_instance)
    _instance = this;
  else if (_instance != this)
    Destroy(object);
}

void FriendListPrefab::OnEnable() { Subscribe(QvPhotonFriends::OnListsChanged, &FriendListPrefab::ListsChanged); }

void FriendListPrefab::OnLateUpdate() {
  if (stale) DisplayFriends();
}

// Friends first, in the order of SortRank(), then incoming and outgoing requests.
void FriendListPrefab::DisplayFriends() {
  const QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (friendNick) friendNick->hint = SayTagged("txtEnterFriendName", "Enter your friend's name!");
  if (FriendQvButton::FriendButtonDown || !friends) return;
  stale = false;
  std::vector<PublicProfile> listed = friends->LatestPolledFriendsPublicProfiles;
  std::vector<PublicProfile> incoming = friends->LatestPolledIncomingFriendRequests;
  Sort(listed, /*areFriends*/ true);
  Sort(incoming, /*areFriends*/ false);
  listed.insert(listed.end(), incoming.begin(), incoming.end());
  for (const PublicProfile& profile : friends->LatestPolledOutgoingFriendRequests)
    if (!profile.Nickname.empty()) listed.push_back(profile);
  if (listed.size() > QvPhotonFriends::maxRows) listed.resize(QvPhotonFriends::maxRows);

  ShowRows(rows, listed, friendPrefab.Get(), scrollSnapContent.Get(),
           [](FriendPrefab& row, const PublicProfile& profile) { row.Display(profile); });
  ShowPart(nobodyYet, listed.empty());
  UpdateBadge();
  if (_activeFriendPopup && _activeFriendPopup->Active()) _activeFriendPopup->UpdateDisplay();
}

// Each request or invite lights the badge only once, so that players can take their time to answer.
void FriendListPrefab::UpdateBadge() {
  std::set<std::string> unanswered;
  for (const Ref<FriendPrefab>& row : rows)
    if (row && row->object->ActiveSelf() && row->IsNotified()) unanswered.insert(row->Profile().PhotonUserId);
  const bool hasNew = !std::ranges::includes(notified, unanswered);
  notified = std::move(unanswered);
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && (hasNew || notified.empty())) menus->SetNotification(NotifyOption::Friends, hasNew);
}

void FriendListPrefab::ShowPopupFor(const PublicProfile& pp) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!friendPopup || !menus) return;
  _activeFriendPopup = CopyObject(friendPopup.Get(), menus->contentContainer.Get())->Get<FriendPopup>();
  _activeFriendPopup->Init(pp);
}

void FriendListPrefab::JoinByCode() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!customMatchForm || !menus) return;
  CopyObject(customMatchForm.Get(), menus->contentContainer.Get())
      ->Get<CustomMatchForm>()
      ->Init(MatchType::Multiplayer, QvPhotonManager::CustomGameLobbyName);
}

void FriendListPrefab::SendFriendRequest() {
  QvPhotonFriends* friends = QvPhotonManager::Friends();
  const std::string name = friendNick ? UserData::SanitizeNickname(friendNick->Words()) : "";
  if (name.empty())
    return ToastInMenu(SayTagged("txtEnterFriendName", "Enter the nickname of a friend you want to add!"));
  if (!friends) return ToastInMenu(SayTagged("txtFriendsNotReady", "Friends not ready yet! Try again later.."));
  friends->SendFriendRequest(name, {this, [this, name](QvAddFriendStatus status) { OnRequestAnswered(name, status); }});
}

void FriendListPrefab::OnRequestAnswered(const std::string& name, QvAddFriendStatus status) {
  switch (status) {
    case QvAddFriendStatus::Success:
      ToastInMenu(SayTagged("FriendSuccess", "Successfully sent {0} a friend request!", name));
      Report("send_request", name);
      friendNick->SetWords("");
      break;
    case QvAddFriendStatus::AlreadyFriend:
      ToastInMenu(SayTagged("FriendAlreadyFriend", "{0} is already a friend!", name));
      break;
    case QvAddFriendStatus::AlreadyPending:
      ToastInMenu(SayTagged("FriendAlreadyPending", "You already have a pending friend request to {0}", name));
      break;
    case QvAddFriendStatus::NotExist:
      ToastInMenu(SayTagged("FriendNotExist", "Could not find friend {0} (did you spell it correctly?)", name));
      break;
    case QvAddFriendStatus::Yourself:
      ToastInMenu(SayTagged("FriendYourself", "You can't add yourself as a friend!", name));
      break;
    case QvAddFriendStatus::UnknownError:
      ToastInMenu(
          SayTagged("FriendUnknown", "An unknown error occured - Please restart your game or contact support", name));
  }
  if (QvPhotonFriends* friends = QvPhotonManager::Friends()) friends->ResolveFriendRequestsAndUpdateDisplay();
}

void FriendListPrefab::RemoveFriend(const PublicProfile& pp) {
  QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (!friends) return LogError("there are no friends to remove one from");
  const bool shown = std::any_of(rows.begin(), rows.end(), [&](const Ref<FriendPrefab>& row) {
    return row && row->object->ActiveSelf() && row->Profile().PhotonUserId == pp.PhotonUserId;
  });
  if (!shown) return;
  friends->DeleteFriendBackend(pp);
  ToastInMenu(SayTagged("txtRemovedFriend", "Successfully removed friend {0}", pp.Nickname));
}

void FriendListPrefab::Report(const std::string& type, const std::string& nickname) {
  const UserDataInfo& record = UserData::Instance->userDataInfo;
  const QvPhotonFriends* friends = QvPhotonManager::Friends();
  CardReport::Send("Achievement", {.counter = "friends",
                                   .type = type,
                                   .type_2 = nickname,
                                   .game_mode = std::to_string(record.friendPhotonIDs.size()),
                                   .game_mode_2 = fmt::format(
                                       "{}_{}", friends ? friends->LatestPolledIncomingFriendRequests.size() : 0,
                                       record.outgoingFriendRequests.size())});
}
