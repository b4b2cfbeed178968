#include "game/cards/online/FriendRecords.h"

#include "engine/base/Format.h"
#include "game/cards/online/CloudRegion.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/matches/MatchType.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

namespace {

// Unlike SplitAt(), this also returns an empty field after the last comma, since a player may have no region yet.
std::vector<std::string> FieldsOf(const std::string& message) {
  std::vector<std::string> fields;
  for (size_t from = 0; from <= message.size();) {
    const size_t to = std::min(message.find(',', from), message.size());
    fields.push_back(message.substr(from, to - from));
    from = to + 1;
  }
  return fields;
}

}  // namespace

// --- Friends

QvFriendInfo::QvFriendInfo(const PublicProfile& profile) : Profile(profile), PhotonId(profile.PhotonUserId) {
  const QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (friends && friends->OnlinePhotonFriends.contains(PhotonId)) _onlineStatus = online;
}

QvFriendInfo::PendingStatus QvFriendInfo::GetAddStatus() const {
  if (!UserData::Instance) return PendingStatus::IncomingPending;
  const UserDataInfo& record = UserData::Instance->userDataInfo;
  if (Contains(record.friendPhotonIDs, PhotonId)) return PendingStatus::Friends;
  return Contains(record.outgoingFriendRequests, PhotonId) ? PendingStatus::OutgoingPending
                                                           : PendingStatus::IncomingPending;
}

std::string QvFriendInfo::GetAddStatusText() const {
  switch (GetAddStatus()) {
    case PendingStatus::OutgoingPending:
      return SayTagged("FriendOutgoing", "Outgoing Request");
    case PendingStatus::IncomingPending:
      return SayTagged("FriendIncoming", "Incoming Request");
    case PendingStatus::Friends:
      break;
  }
  return IsOnline() ? SayTagged("FriendOnline", "Online") : SayTagged("FriendOffline", "Offline");
}

std::string QvFriendInfo::ToString() const {
  return JsonText(Json{{"Profile", ToJson(Profile)}, {"_onlineStatus", _onlineStatus}, {"PhotonId", PhotonId}});
}

// --- Invites

// Other versions of the game read the fields by position, too, so add new ones at the end.
std::string InviteMessage::Write(MatchType matchType, const std::string& roomName, const std::string& region) {
  return fmt::format("{},{},{}", NameOf(matchType), roomName, region);
}

MatchType InviteMessage::GetInviteMessageMatchType(const std::string& message) {
  const std::vector<std::string> fields = FieldsOf(message);
  if (fields.size() < 3) return MatchType::None;
  const std::string_view type = Trimmed(fields[0]);
  if (const auto named = Parse<MatchType>(type)) return *named;
  const auto number = ParseInteger(type);
  return number && *number >= 0 && *number <= int64_t(MatchType::None) ? MatchType(*number) : MatchType::None;
}

std::optional<std::string> InviteMessage::GetRoomNameFromMessage(const std::string& message) {
  const std::vector<std::string> fields = FieldsOf(message);
  if (fields.size() < 3 || fields[1].size() != QvPhotonManager::codeLength) return {};
  return fields[1];
}

std::optional<std::string> InviteMessage::GetPunRegionNameFromMessage(const std::string& message) {
  const std::vector<std::string> fields = FieldsOf(message);
  if (fields.size() < 3) return {};
  return CloudRegion::GetPunRegionName(fields[2]);
}

bool InviteMessage::IsInviteMessage(const std::string& message) {
  return GetInviteMessageMatchType(message) != MatchType::None && GetRoomNameFromMessage(message) &&
         GetPunRegionNameFromMessage(message);
}
