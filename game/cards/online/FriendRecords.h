#pragma once
#include "game/cards/record/player/PublicProfile.h"

enum class MatchType : int;

// A message from one player to another: a text, an invite to a match, or the cancellation of invites.
struct QvMessage {
  PublicProfile sender;
  std::string message;
};

// How somebody is related to the player, and whether they are online.
class QvFriendInfo {
 public:
  enum class PendingStatus { OutgoingPending, IncomingPending, Friends };
  static constexpr int offline = 0, online = 2;

  PublicProfile Profile;
  std::string PhotonId;

  QvFriendInfo() = default;
  explicit QvFriendInfo(const PublicProfile& profile);  // online if they were seen recently
  QvFriendInfo(const PublicProfile& profile, int status, const std::string& id)
      : Profile(profile), PhotonId(id), _onlineStatus(status) {}
  bool IsOnline() const { return _onlineStatus == online; }
  // IncomingPending for strangers, too. Only QvPhotonFriends::IsAsking() tells whether there is a request.
  PendingStatus GetAddStatus() const;
  std::string GetAddStatusText() const;  // as shown to the player
  std::string ToString() const;

 private:
  int _onlineStatus = offline;
};

// Invites are sent as texts: type of match, code of the room, region.
struct InviteMessage {
  static constexpr const char* CancelInviteMessage = "CancelInvite";
  static std::string Write(MatchType matchType, const std::string& roomName, const std::string& region);

  static MatchType GetInviteMessageMatchType(const std::string& message);  // None for other texts
  static std::optional<std::string> GetRoomNameFromMessage(const std::string& message);
  static std::optional<std::string> GetPunRegionNameFromMessage(const std::string& message);
  static bool IsInviteMessage(const std::string& message);
  static bool IsCancelInvitesMessage(const std::string& message) { return message == CancelInviteMessage; }
};
