#pragma once
#include <map>
#include <set>

#include "game/Game.h"

struct PublicProfile;

// Reads and writes what players of the card game share in the social database: friend requests, messages, the time when
// they were last online, and who owns which name. Callbacks run later, on the main thread.
class SocialController : public Component {
 public:
  enum class SendFriendRequestErrors { ErrorNotInit, InvalidPhotonId, Faulted, Cancelled, NoError };
  using Times = OrderedMap<std::string, int64_t>;                          // by the player's id, newest first; in ticks
  using Messages = std::map<std::string, std::map<int64_t, std::string>>;  // by sender and time

  static inline Ref<SocialController> Instance;
  static constexpr const char* SocialPath = "socials";  // the paths in SocialService::Rules() begin with it, too

  bool Initialized() const { return initialized; }

  // Claims a name for the player. The callback receives whether it is theirs now. Without the service, it always is.
  static void ClaimName(const std::string& name, const Action<bool>& callback);
  static void ClaimOwnName();
  static Task<> ReleaseName();  // works in the garage, too; only the owner of a name can delete it
  static std::string PathOfName(const std::string& name);  // holds the id of the player with that name

  void SetFriendRequestOnFirebase(const PublicProfile& pp, const Action<SendFriendRequestErrors>& callback);
  // If there are very many entries, returns only the newest, and in any case those of the players in `alwaysInclude`.
  // Null if the request failed.
  void GetFriendRequests(const std::vector<std::string>& alwaysInclude, const Action<const Times*>& callback);
  void GetRejectedRequests(const std::vector<std::string>& alwaysInclude, const Action<const Times*>& callback);
  // Tells a player that their request is rejected, or their friendship over.
  void SetRejectedRequest(const std::string& photonId, const Action<bool>& callback);
  void ClearRejectedRequests(const Action<bool>& callback);
  void ClearFriendRequest(const std::string& requesterPhotonId, const std::string& targetPhotonId,
                          const Action<bool>& callback);

  // Succeeds as soon as the message is in the other player's inbox.
  static Task<> SendPrivateMessage(const std::string& senderPhotonId, const std::string& targetPhotonId, int64_t ticks,
                                   const std::string& message);
  // Deletes the messages afterwards. Until that is done, further calls are ignored and their callbacks never called.
  void GetIncomingMessages(const Action<const Messages*>& callback);
  void ClearMessages(const std::vector<std::string>& pathsToClear, const Action<>& callback);

  void UpdateOnlineTime(const std::string& updatingPhotonId, int64_t timestamp);
  // Subscribes only once to each player: callbacks of later calls are never called for them.
  void EnsureSubscribedToOnlineTimes(const std::vector<std::string>& photonIdsToCheck,
                                     const Action<std::string, int64_t>& timestampCallback);

  // Sends a push notification to the other player's device.
  void YeetNotificationToUser(const PublicProfile& pp, const std::string& title, const std::string& body);

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(SocialController, Component)

 private:
  Routine GetTimes(std::string folder, std::vector<std::string> alwaysInclude, Action<const Times*> callback);
  bool initialized = false, fetchingMessages = false;
  std::set<std::string> subscribedIds;  // players whose online time is followed
};
