#pragma once
#include <set>

#include "game/cards/online/FriendRecords.h"

class QvChatClient;

enum class QvAddFriendStatus : int { Success, AlreadyFriend, AlreadyPending, NotExist, Yourself, UnknownError };

// The player's friends: who they are, who is online, what they wrote, and who wants to become one. A friendship is a
// request from each to the other: a player who finds one from somebody he has asked himself has a new friend, and
// deletes the request.
class QvPhotonFriends : public Object {
 public:
  using QvAddFriendStatus = ::QvAddFriendStatus;
  using Profiles = std::vector<PublicProfile>;
  static constexpr int MaxFriends = 100;              // that their list has room for; a player may have more
  static constexpr size_t mostRows = MaxFriends + 1;  // one more is shown; requests beyond are not looked up

  std::map<std::string, int64_t> OnlinePhotonFriends;  // when each was last there, in ticks
  Profiles LatestPolledFriendsPublicProfiles, LatestPolledIncomingFriendRequests, LatestPolledOutgoingFriendRequests;
  std::unique_ptr<QvChatClient> ChatClient;
  double LastFriendLoopTime = 0, LastOnlineFriendCheckTime = 0;  // game time
  static inline Event<> OnListsChanged;                          // of friends and requests
  static inline Event<const PublicProfile&, const QvMessage&> OnMessage;
  static inline Event<const std::string&> MayInvite;  // the id of a friend whose latest message may be an invite

  QvPhotonFriends();
  ~QvPhotonFriends() override;

  // By the player's id; made when first asked for.
  const QvFriendInfo& GetFriend(const PublicProfile& publicProfile);
  const PublicProfile* FindProfile(const std::string& photonId) const;  // none: not known yet

  // Messages and invites
  std::vector<QvMessage>& GetMessages(const PublicProfile& info) { return messages[info.PhotonUserId]; }
  void SaveAndDisplayMessage(const PublicProfile& pp, const QvMessage& message);
  void SaveAndDisplayMessage(const std::string& photonId, const std::string& message);  // from a friend
  // Succeeds once it lies in the friend's inbox.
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
  void DeleteFriendBackend(const PublicProfile& pp);  // or refuses, or takes a request back
  void ResolveFriendRequestsAndUpdateDisplay();
  void PublishProfile();

 private:
  void CheckIncomingFriendRequests();
  void CheckOutgoingAndRemovedFriendRequests();
  void Ask(const std::string& photonId, const Action<QvAddFriendStatus>& callback);
  void BecomeFriends(const std::string& photonId);
  void Forget(const std::string& id);  // all but a request of his own
  void Know(const std::string& photonId);
  void OnProfile(const std::string& photonId, PublicProfile profile);
  void ForgetAllBut(const std::set<std::string>& wanted);
  void UpdateLists();

  std::map<std::string, std::vector<QvMessage>> messages;  // by the other player's id, oldest first
  std::map<std::string, QvFriendInfo> friends;
  std::map<std::string, PublicProfile> profiles;  // of everybody who matters here
  struct Followed {
    int profileHeard = 0, nameHeard = 0;  // the numbers of their listeners
  };
  std::map<std::string, Followed> known;
  OrderedMap<std::string, int64_t> incoming;  // requests, with their time; newest first
  std::string published;
};
