#pragma once
#include "game/cards/record/player/PublicProfile.h"

enum class MatchType : int;

// A message from one player to another: a text, an invite to a match, or the one that takes invites back.
struct QvMessage {
  PublicProfile sender;
  std::string message;
};

// Somebody's relation to the player, and whether he is online.
class QvFriendInfo {
 public:
  enum class PendingStatus { OutgoingPending, IncomingPending, Friends };
  static constexpr int offline = 0, online = 2;

  PublicProfile Profile;
  std::string PhotonId;

  QvFriendInfo() = default;
  explicit QvFriendInfo(const PublicProfile& profile);  // online when he was seen lately
  QvFriendInfo(const PublicProfile& profile, int status, const std::string& id)
      : Profile(profile), PhotonId(id), _onlineStatus(status) {}
  bool IsOnline() const { return _onlineStatus == online; }
  // Whoever is neither a friend nor asked by the player counts as asking him: QvPhotonFriends::IsAsking() knows better.
  PendingStatus GetAddStatus() const;
  std::string GetAddStatusText() const;  // as players read it
  std::string ToString() const;

 private:
  int _onlineStatus = offline;
};

// Invites travel as texts: kind of match, code of the room, region.
struct InviteMessage {
  static constexpr const char* CancelInviteMessage = "CancelInvite";
  static std::string Write(MatchType matchType, const std::string& roomName, const std::string& region);

  static MatchType GetInviteMessageMatchType(const std::string& message);  // None for other texts
  static std::optional<std::string> GetRoomNameFromMessage(const std::string& message);
  static std::optional<std::string> GetPunRegionNameFromMessage(const std::string& message);
  static bool IsInviteMessage(const std::string& message);
  static bool IsCancelInvitesMessage(const std::string& message) { return message == CancelInviteMessage; }
};
