#pragma once
#include <map>
#include <set>

#include "game/Game.h"

struct PublicProfile;

// What players of the card game leave for each other in the social database: requests, messages, when they were last
// there, and who has which name. Answers come later, on the main thread.
class SocialController : public Component {
 public:
  enum class SendFriendRequestErrors { ErrorNotInit, InvalidPhotonId, Faulted, Cancelled, NoError };
  using Times = OrderedMap<std::string, int64_t>;                          // by the player's id, newest first; in ticks
  using Messages = std::map<std::string, std::map<int64_t, std::string>>;  // by sender and time

  static inline Ref<SocialController> Instance;
  static constexpr const char* SocialPath = "socials";  // the paths in SocialService::Rules() begin with it, too

  bool Initialized() const { return initialized; }

  // Makes a name the player's own. Tells whether it is his now; without the service every name is free.
  static void ClaimName(const std::string& name, const Action<bool>& callback);
  static Task<> GiveNameBack();                            // also from the garage; only its owner has the key to do it
  static std::string PathOfName(const std::string& name);  // holds the id of the player with that name

  void SetFriendRequestOnFirebase(const PublicProfile& pp, const Action<SendFriendRequestErrors>& callback);
  // When there are very many, only the newest are returned, and in any case those of the players in `certainly`. None:
  // the request failed.
  void GetFriendRequests(const std::vector<std::string>& certainly, const Action<const Times*>& callback);
  void GetRejectedRequests(const std::vector<std::string>& certainly, const Action<const Times*>& callback);
  void SetRejectedRequest(const std::string& photonId, const Action<bool>& callback);
  void ClearRejectedRequests(const Action<bool>& callback);
  void ClearFriendRequest(const std::string& requesterPhotonId, const std::string& targetPhotonId,
                          const Action<bool>& callback);

  // Succeeds once it lies in the other player's inbox.
  static Task<> SendPrivateMessage(const std::string& senderPhotonId, const std::string& targetPhotonId, int64_t ticks,
                                   const std::string& message);
  // They are deleted afterwards. Until that is done, another call gets no answer.
  void GetIncomingMessages(const Action<const Messages*>& callback);
  void ClearMessages(const std::vector<std::string>& pathsToClear, const Action<>& callback);

  void UpdateOnlineTime(const std::string& updatingPhotonId, int64_t timestamp);
  // Follows each player once: later callbacks for him are never called.
  void EnsureSubscribedToOnlineTimes(const std::vector<std::string>& photonIdsToCheck,
                                     const Action<std::string, int64_t>& timestampCallback);

  // A notification on the other player's device.
  void YeetNotificationToUser(const PublicProfile& pp, const std::string& title, const std::string& body);

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(SocialController, Component)

 private:
  void ClaimOwnName();
  Routine GetTimes(std::string folder, std::vector<std::string> certainly, Action<const Times*> callback);
  bool initialized = false, getIncomingRunning = false;
  std::set<std::string> subscribedPaths;  // ids whose time is followed
};
