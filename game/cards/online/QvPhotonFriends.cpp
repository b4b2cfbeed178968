#include "game/cards/online/QvPhotonFriends.h"

#include "engine/base/Format.h"
#include "game/cards/online/QvChatClient.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/matches/MatchType.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/texts/TextStyles.h"
#include "game/shared/core/text/Say.h"

namespace {

using Ids = std::vector<std::string>;

constexpr size_t longestHistory = 200;  // messages with one friend

UserDataInfo& OwnData() { return UserData::Instance->userDataInfo; }

std::string PathOfProfile(const std::string& id) {
  return fmt::format("{}/{}/profile", SocialController::SocialPath, id);
}

// Players whose rejection matters: friends, and players who have got a request.
Ids FriendsAndRequested() {
  Ids all = OwnData().friendPhotonIDs;
  const Ids& asked = OwnData().outgoingFriendRequests;
  all.insert(all.end(), asked.begin(), asked.end());
  return all;
}

void AddOnce(Ids& ids, const std::string& id) {
  if (!Contains(ids, id)) ids.push_back(id);
}

}  // namespace

QvPhotonFriends::QvPhotonFriends() {
  if (!UserData::Instance) LogError("Can not initialize QvPhotonFriends without UserData!");
  Log("Instantiating QvPhotonFriends..");
  ChatClient = std::make_unique<QvChatClient>();
  ChatClient->UpdateOnlineTime();
}
QvPhotonFriends::~QvPhotonFriends() = default;

// --- Profiles

const QvFriendInfo& QvPhotonFriends::GetFriend(const PublicProfile& publicProfile) {
  const auto found = friends.find(publicProfile.PhotonUserId);
  if (found != friends.end()) return found->second;
  return friends[publicProfile.PhotonUserId] = QvFriendInfo(publicProfile);
}

const PublicProfile* QvPhotonFriends::FindProfile(const std::string& photonId) const {
  return Lookup(profiles, photonId);
}

// Listens for changes of a player's profile.
void QvPhotonFriends::Follow(const std::string& photonId) {
  if (photonId.empty() || followed.contains(photonId)) return;
  followed[photonId].profileListener = SocialService::Data().Listen(
      PathOfProfile(photonId), {this, [this, photonId](const Json& value, const std::string&) {
                                  PublicProfile profile;
                                  if (value.is_object() && FromJson(value, profile).empty())
                                    OnProfile(photonId, profile);
                                }});
}

// Players can choose any name, so it is marked as a guest's unless they have claimed it.
void QvPhotonFriends::OnProfile(const std::string& photonId, PublicProfile profile) {
  const auto found = followed.find(photonId);
  if (found == followed.end()) return;
  profile.PhotonUserId = photonId;  // even if the profile claims another id
  profile.Nickname = Trimmed(StandardUI::Scripts::Utils::TextStyles::CleanPlayerName(profile.Nickname));
  if (found->second.nameListener) SocialService::Data().StopListening(found->second.nameListener);
  found->second.nameListener =
      SocialService::Data().Listen(SocialController::PathOfName(profile.Nickname),
                                   {this, [this, photonId, profile](const Json& holder, const std::string&) {
                                      PublicProfile& shown = profiles[photonId] = profile;
                                      if (holder != photonId && !shown.Nickname.empty())
                                        shown.Nickname = SayTagged("txtGuestName", "{0} (guest)", profile.Nickname);
                                      UpdateLists();
                                    }});
}

// Stops listening for players who no longer matter.
void QvPhotonFriends::UnfollowOthers(const std::set<std::string>& wanted) {
  for (auto at = followed.begin(); at != followed.end();) {
    if (wanted.contains(at->first)) {
      ++at;
      continue;
    }
    SocialService::Data().StopListening(at->second.profileListener);
    if (at->second.nameListener) SocialService::Data().StopListening(at->second.nameListener);
    profiles.erase(at->first);
    at = followed.erase(at);
  }
}

void QvPhotonFriends::UpdateLists() {
  std::set<std::string> wanted;
  const auto profilesOf = [&](const Ids& ids) {
    Profiles list;
    for (const std::string& id : ids) {
      Follow(id);
      wanted.insert(id);
      if (const PublicProfile* profile = FindProfile(id)) list.push_back(*profile);
    }
    return list;
  };
  const Ids& friendIds = OwnData().friendPhotonIDs;
  Ids asking;
  for (const auto& [id, ticks] : incoming)  // only the newest: loading more than the list can show would cost too much
    if (friendIds.size() + asking.size() < maxRows) asking.push_back(id);
  LatestPolledFriendsPublicProfiles = profilesOf(friendIds);
  LatestPolledIncomingFriendRequests = profilesOf(asking);
  LatestPolledOutgoingFriendRequests = profilesOf(OwnData().outgoingFriendRequests);
  UnfollowOthers(wanted);
  for (const PublicProfile& profile : LatestPolledFriendsPublicProfiles)
    friends[profile.PhotonUserId] = QvFriendInfo(profile);
  OnListsChanged();
}

// Writes the profile that others see, if it has changed. If it is longer than SocialService::Rules() allows, it is
// refused, and friends keep seeing the old one.
void QvPhotonFriends::PublishProfile() {
  if (!SocialService::IsAvailable()) return;
  PublicProfile own = UserData::Instance->Pp();
  own.FirebaseUid.clear();   // private
  own.LastUpdatedTicks = 0;  // a new time alone isn't a change
  const std::string text = own.GetPublicProfileJson();
  if (published == text) return;
  published = text;
  own.LastUpdatedTicks = UserData::Instance->Pp().LastUpdatedTicks;
  SocialService::Data()
      .Write(PathOfProfile(own.PhotonUserId), ToJson(own))
      .Then([self = Ref<QvPhotonFriends>(this)](const Task<>& written) {
        if (!written.Succeeded() && self) self->published.clear();
      });
}

// --- Messages and invites

void QvPhotonFriends::SaveAndDisplayMessage(const PublicProfile& pp, const QvMessage& message) {
  std::vector<QvMessage>& history = GetMessages(pp);
  history.push_back(message);
  while (history.size() > longestHistory) history.erase(history.begin());
  Log("There are now {} messages from a friend", history.size());
  OnMessage(pp, message);
  OnListsChanged();
}

// Messages from strangers are ignored.
void QvPhotonFriends::SaveAndDisplayMessage(const std::string& photonId, const std::string& message) {
  if (!Contains(OwnData().friendPhotonIDs, photonId)) return;
  const PublicProfile* profile = FindProfile(photonId);
  PublicProfile sender = profile ? *profile : PublicProfile{.PhotonUserId = photonId};
  // A friend can only wait in one room at a time, so a new invite cancels the earlier ones.
  std::vector<QvMessage>& history = GetMessages(sender);
  const bool isInvite = InviteMessage::IsInviteMessage(message);
  if (isInvite && !history.empty()) history.push_back({sender, InviteMessage::CancelInviteMessage});
  SaveAndDisplayMessage(sender, {sender, message});
}

Task<> QvPhotonFriends::SendPrivateMessage(const PublicProfile& pp, const std::string& message) {
  const Task<> written = ChatClient->SendPrivateMessage(pp.PhotonUserId, message);
  written.Then([self = Ref<QvPhotonFriends>(this), pp, message](const Task<>& done) {
    if (done.Succeeded() && self) self->SaveAndDisplayMessage(pp, {UserData::Instance->Pp(), message});
  });
  return written;
}

std::optional<std::string> QvPhotonFriends::GetLatestInvite(const PublicProfile& sender, MatchType matchType,
                                                            const std::vector<QvMessage>& messages) {
  for (auto at = messages.rbegin(); at != messages.rend(); ++at) {
    if (at->sender.PhotonUserId != sender.PhotonUserId) continue;
    if (InviteMessage::IsCancelInvitesMessage(at->message)) return {};
    if (InviteMessage::IsInviteMessage(at->message) &&
        InviteMessage::GetInviteMessageMatchType(at->message) == matchType)
      return at->message;
  }
  return {};
}

bool QvPhotonFriends::HasInvite(const PublicProfile& pp, MatchType matchType) {
  return OnlinePhotonFriends.contains(pp.PhotonUserId) && GetLatestInvite(pp, matchType, GetMessages(pp));
}
bool QvPhotonFriends::HasPvPInvite(const PublicProfile& pp) { return HasInvite(pp, MatchType::Multiplayer); }
bool QvPhotonFriends::HasCoopInvite(const PublicProfile& pp) { return HasInvite(pp, MatchType::MultiplayerCoop); }

// --- Becoming friends

void QvPhotonFriends::SendFriendRequest(const std::string& name, const Action<QvAddFriendStatus>& callback) {
  if (LowerCase(name) == LowerCase(UserData::Instance->Nickname())) return callback(QvAddFriendStatus::Yourself);
  if (!SocialService::IsAvailable()) return callback(QvAddFriendStatus::UnknownError);
  SocialService::Data()
      .Read(SocialController::PathOfName(name))
      .Then([self = Ref<QvPhotonFriends>(this), callback](const Task<Json>& read) {
        if (!self || !read.Succeeded()) return callback(QvAddFriendStatus::UnknownError);
        if (!read.Value().is_string()) return callback(QvAddFriendStatus::NotExist);
        self->SendRequestToId(read.Value().get<std::string>(), callback);
      });
}

void QvPhotonFriends::AcceptFriendRequest(const PublicProfile& pp, const Action<QvAddFriendStatus>& callback) {
  SendRequestToId(pp.PhotonUserId, callback);
}

void QvPhotonFriends::SendRequestToId(const std::string& photonId, const Action<QvAddFriendStatus>& callback) {
  if (photonId == UserData::Instance->PhotonUserID()) return callback(QvAddFriendStatus::Yourself);
  if (Contains(OwnData().friendPhotonIDs, photonId)) return callback(QvAddFriendStatus::AlreadyFriend);
  if (Contains(OwnData().outgoingFriendRequests, photonId)) return callback(QvAddFriendStatus::AlreadyPending);
  if (!SocialController::Instance) return callback(QvAddFriendStatus::UnknownError);
  SocialController::Instance->SetFriendRequestOnFirebase(
      PublicProfile{.PhotonUserId = photonId},
      {this, [this, photonId, callback](SocialController::SendFriendRequestErrors error) {
         if (error != SocialController::SendFriendRequestErrors::NoError)
           return callback(QvAddFriendStatus::UnknownError);
         if (Contains(OwnData().friendPhotonIDs, photonId)) return callback(QvAddFriendStatus::Success);  // asked twice
         AddOnce(OwnData().outgoingFriendRequests, photonId);
         if (incoming.contains(photonId)) BecomeFriends(photonId);
         UserData::Instance->SaveUserData(true);
         UpdateLists();
         callback(QvAddFriendStatus::Success);
       }});
}

void QvPhotonFriends::BecomeFriends(const std::string& photonId) {
  AddOnce(OwnData().friendPhotonIDs, photonId);
  std::erase(OwnData().outgoingFriendRequests, photonId);
  incoming.erase(photonId);
  SocialController::Instance->ClearFriendRequest(photonId, UserData::Instance->PhotonUserID(), {});
  UserData::Instance->SaveUserData(true);
  ChatClient->UpdateOnlineFriends();
}

void QvPhotonFriends::ResolveFriendRequestsAndUpdateDisplay() {
  CheckOutgoingAndRemovedFriendRequests();
  UpdateLists();
}

void QvPhotonFriends::CheckOutgoingAndRemovedFriendRequests() {
  if (!SocialController::Instance) return;
  SocialController::Instance->GetRejectedRequests(
      FriendsAndRequested(), {this, [this](const SocialController::Times* rejected) {
                                if (rejected && !rejected->empty()) {
                                  for (const auto& [id, ticks] : *rejected) {
                                    Forget(id);
                                    const auto request = incoming.find(id);  // stays if it is newer than the rejection
                                    if (request != incoming.end() && request->second < ticks) incoming.erase(request);
                                  }
                                  UserData::Instance->SaveUserData(true);  // before the rejections are deleted
                                  SocialController::Instance->ClearRejectedRequests({});
                                  UpdateLists();
                                }
                                // Only now, because somebody who removed the player and then sent a request is no
                                // longer a friend, but has to be accepted first.
                                CheckIncomingFriendRequests();
                              }});
}

void QvPhotonFriends::CheckIncomingFriendRequests() {
  if (!SocialController::Instance) return;
  SocialController::Instance->GetFriendRequests(
      OwnData().outgoingFriendRequests,
      {this, [this](const SocialController::Times* requests) {
         if (!requests) return;
         incoming = *requests;
         for (const auto& [id, ticks] : *requests) {  // not `incoming`, which BecomeFriends() changes
           const bool isFriend = Contains(OwnData().friendPhotonIDs, id);
           // A friend who sends a request has lost their own list of friends. A request in return puts the player back
           // on it. If they haven't lost it, they answer, too, so answering each time would never end.
           if (isFriend && answered.insert(id).second)
             SocialController::Instance->SetFriendRequestOnFirebase({.PhotonUserId = id}, {});
           if (isFriend || Contains(OwnData().outgoingFriendRequests, id)) BecomeFriends(id);
         }
         UpdateLists();
         ChatClient->CheckMessages();  // only now, because a new friend's invite would be ignored like a stranger's
       }});
}

void QvPhotonFriends::Forget(const std::string& id) {
  std::erase(OwnData().friendPhotonIDs, id);
  std::erase(OwnData().outgoingFriendRequests, id);
  messages.erase(id);
  friends.erase(id);
}

void QvPhotonFriends::DeleteFriendBackend(const PublicProfile& pp) {
  if (!SocialController::Instance) return LogError("there is no social database, cannot remove friend");
  const std::string id = pp.PhotonUserId, own = UserData::Instance->PhotonUserID();
  const Action<bool> logFailure = [](bool done) {
    if (!done) LogError("clearing the friend request in the database failed");
  };
  SocialController::Instance->SetRejectedRequest(id, {});
  SocialController::Instance->ClearFriendRequest(id, own, logFailure);
  SocialController::Instance->ClearFriendRequest(own, id, logFailure);
  Forget(id);
  incoming.erase(id);
  Log("Removing a friend from UserData: {} friends left", OwnData().friendPhotonIDs.size());
  UserData::Instance->SaveUserData(true);
  UpdateLists();
}
