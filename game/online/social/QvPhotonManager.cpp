#include "game/online/social/QvPhotonManager.h"

#include "services/rooms/RoomClient.h"

REGISTER(QvPhotonManager)

QvPhotonManager::QvPhotonManager() : rooms(std::make_unique<services::rooms::RoomClient>()) {}
QvPhotonManager::~QvPhotonManager() = default;

void QvPhotonManager::ResetPhotonToJoinedStatus() { NotBuilt("QvPhotonManager::ResetPhotonToJoinedStatus"); }
void QvPhotonManager::Disconnect() { NotBuilt("QvPhotonManager::Disconnect"); }
void QvPhotonManager::WhenReady(const Action<>&) { NotBuilt("QvPhotonManager::WhenReady"); }
void QvPhotonManager::InvokeAllPhotonReadyCallbacks() { NotBuilt("QvPhotonManager::InvokeAllPhotonReadyCallbacks"); }
bool QvPhotonManager::PhotonNetworkClientStateNotReadyToCreateRoom() {
  NotBuilt("QvPhotonManager::PhotonNetworkClientStateNotReadyToCreateRoom");
  return {};
}
QvPhotonManager::CustomMatchStatus QvPhotonManager::GetCustomMatchStatus() {
  NotBuilt("QvPhotonManager::GetCustomMatchStatus");
  return {};
}
const services::rooms::RoomPlayer* QvPhotonManager::OtherPlayer() {
  NotBuilt("QvPhotonManager::OtherPlayer");
  return {};
}
void QvPhotonManager::LeaveRoom() { NotBuilt("QvPhotonManager::LeaveRoom"); }
void QvPhotonManager::CheckStartGame() { NotBuilt("QvPhotonManager::CheckStartGame"); }
void QvPhotonManager::JoinModeFromFriendInvite(MatchType, const PublicProfile&) {
  NotBuilt("QvPhotonManager::JoinModeFromFriendInvite");
}
void QvPhotonManager::JoinFriendGameFromBackend(CustomMatchBackend*, const PublicProfile&, MatchType,
                                                const std::string&, const std::string&) {
  NotBuilt("QvPhotonManager::JoinFriendGameFromBackend");
}
void QvPhotonManager::SetNickName(const std::string&) { NotBuilt("QvPhotonManager::SetNickName"); }
void QvPhotonManager::OnCreate() {
  if (!Instance) Instance = this;
}
void QvPhotonManager::SetPlayerCustomProperties() { NotBuilt("QvPhotonManager::SetPlayerCustomProperties"); }
void QvPhotonManager::JoinRandomRoom(const std::string&) { NotBuilt("QvPhotonManager::JoinRandomRoom"); }
void QvPhotonManager::JoinRandomCoopRoom() { NotBuilt("QvPhotonManager::JoinRandomCoopRoom"); }
