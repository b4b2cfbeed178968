#pragma once
#include <set>

#include "game/cards/online/FriendRecords.h"

class QvChatClient;

enum class QvAddFriendStatus : int { Success, AlreadyFriend, AlreadyPending, NotExist, Yourself, UnknownError };

// Keeps the player's friends, their messages and invites, and the friend requests. Two players are friends once each
// has sent the other a request. Each of them then adds the other one as a friend, and deletes the received request.
class QvPhotonFriends : public Object {
 public:
  using QvAddFriendStatus = ::QvAddFriendStatus;
  using Profiles = std::vector<PublicProfile>;
  static constexpr int MaxFriends = 100;             // not a limit: a player can have more
  static constexpr size_t maxRows = MaxFriends + 1;  // in the list of friends; requests that don't fit aren't loaded

  std::map<std::string, int64_t> OnlinePhotonFriends;  // when each friend who is online was last seen, in ticks
  Profiles LatestPolledFriendsPublicProfiles, LatestPolledIncomingFriendRequests, LatestPolledOutgoingFriendRequests;
  std::unique_ptr<QvChatClient> ChatClient;
  double LastFriendLoopTime = 0;         // game time
  double LastOnlineFriendCheckTime = 0;  // game time
  static inline Event<> OnListsChanged;  // what the list of friends shows has changed
  static inline Event<const PublicProfile&, const QvMessage&> OnMessage;
  // Passes the id of a player whose latest message may be an invite. They needn't be a friend.
  static inline Event<const std::string&> OnPossibleInvite;

  QvPhotonFriends();
  ~QvPhotonFriends() override;

  // Created on the first call for a player.
  const QvFriendInfo& GetFriend(const PublicProfile& publicProfile);
  const PublicProfile* FindProfile(const std::string& photonId) const;  // null if it isn't loaded yet

  // Messages and invites
  std::vector<QvMessage>& GetMessages(const PublicProfile& info) { return messages[info.PhotonUserId]; }
  void SaveAndDisplayMessage(const PublicProfile& pp, const QvMessage& message);
  void SaveAndDisplayMessage(const std::string& photonId, const std::string& message);  // a message from a friend
  // Succeeds as soon as the message is in the friend's inbox.
  Task<> SendPrivateMessage(const PublicProfile& pp, const std::string& message);
  static std::optional<std::string> GetLatestInvite(const PublicProfile& sender, MatchType matchType,
                                                    const std::vector<QvMessage>& messages);
  bool HasInvite(const PublicProfile& pp, MatchType matchType);
  bool HasPvPInvite(const PublicProfile& pp);
  bool HasCoopInvite(const PublicProfile& pp);

  // Friendships
  void SendFriendRequest(const std::string& name, const Action<QvAddFriendStatus>& callback);
  void AcceptFriendRequest(const PublicProfile& pp, const Action<QvAddFriendStatus>& callback);
  bool IsAsking(const PublicProfile& pp) const { return incoming.contains(pp.PhotonUserId); }
  void DeleteFriendBackend(const PublicProfile& pp);  // also rejects a request, or withdraws one
  void ResolveFriendRequestsAndUpdateDisplay();
  void PublishProfile();

 private:
  void CheckIncomingFriendRequests();
  void CheckOutgoingAndRemovedFriendRequests();
  void SendRequestToId(const std::string& photonId, const Action<QvAddFriendStatus>& callback);
  void BecomeFriends(const std::string& photonId);
  void Forget(const std::string& id);  // keeps a request that was received from them
  void Follow(const std::string& photonId);
  void OnProfile(const std::string& photonId, PublicProfile profile);
  void UnfollowOthers(const std::set<std::string>& wanted);
  void UpdateLists();

  std::map<std::string, std::vector<QvMessage>> messages;  // by the other player's id, oldest first
  std::map<std::string, QvFriendInfo> friends;
  std::map<std::string, PublicProfile> profiles;  // of friends, and of players with requests
  struct Followed {
    int profileListener = 0, nameListener = 0;  // ids for StopListening()
  };
  std::map<std::string, Followed> followed;
  OrderedMap<std::string, int64_t> incoming;  // requests, with their time; newest first
  std::set<std::string> answered;             // friends who have got a request in return
  std::string published;                      // the last profile written, as text
};
