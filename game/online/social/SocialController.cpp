#include "game/online/social/SocialController.h"

REGISTER(SocialController)

void SocialController::ClaimName(const std::string&, const Action<bool>& callback) {
  NotBuilt("SocialController::ClaimName");
  callback(true);
}
void SocialController::SetFriendRequestOnFirebase(const PublicProfile&, const Action<SendFriendRequestErrors>&) {
  NotBuilt("SocialController::SetFriendRequestOnFirebase");
}
void SocialController::GetFriendRequests(const Action<const Times*>&) {
  NotBuilt("SocialController::GetFriendRequests");
}
void SocialController::GetRejectedRequests(const Action<const Times*>&) {
  NotBuilt("SocialController::GetRejectedRequests");
}
void SocialController::SetRejectedRequest(const std::string&, const Action<bool>&) {
  NotBuilt("SocialController::SetRejectedRequest");
}
void SocialController::ClearRejectedRequests(const Action<bool>&) {
  NotBuilt("SocialController::ClearRejectedRequests");
}
void SocialController::ClearFriendRequest(const std::string&, const std::string&, const Action<bool>&) {
  NotBuilt("SocialController::ClearFriendRequest");
}
void SocialController::SendPrivateMessage(const std::string&, const std::string&, int64_t, const std::string&) {
  NotBuilt("SocialController::SendPrivateMessage");
}
void SocialController::GetIncomingMessages(const Action<const Messages*>&) {
  NotBuilt("SocialController::GetIncomingMessages");
}
void SocialController::ClearMessages(std::vector<std::string>, const Action<>&) {
  NotBuilt("SocialController::ClearMessages");
}
void SocialController::UpdateOnlineTime(const std::string&, int64_t) { NotBuilt("SocialController::UpdateOnlineTime"); }
void SocialController::EnsureSubscribedToOnlineTimes(const std::vector<std::string>&,
                                                     const Action<std::string, int64_t>&) {
  NotBuilt("SocialController::EnsureSubscribedToOnlineTimes");
}
void SocialController::YeetNotificationToUser(const PublicProfile&, const std::string&, const std::string&) {
  NotBuilt("SocialController::YeetNotificationToUser");
}
void SocialController::OnCreate() {
  if (!Instance) Instance = this;
}
