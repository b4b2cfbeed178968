#include "game/online/liverace/VKX_PhotonManager.h"

REGISTER(VKX_PhotonManager)
void VKX_PhotonManager::ConnectToRegion(const std::string&) { NotBuilt("VKX_PhotonManager::ConnectToRegion"); }
void VKX_PhotonManager::LeaveRoom() { NotBuilt("VKX_PhotonManager::LeaveRoom"); }
std::string VKX_PhotonManager::GetRoomInfo() const {
  NotBuilt("VKX_PhotonManager::GetRoomInfo");
  return {};
}
std::string VKX_PhotonManager::GetRoomName() const {
  NotBuilt("VKX_PhotonManager::GetRoomName");
  return {};
}
int VKX_PhotonManager::GetOnlinePlayersCount() const {
  NotBuilt("VKX_PhotonManager::GetOnlinePlayersCount");
  return {};
}
int VKX_PhotonManager::MyPhotonViewID() const {
  NotBuilt("VKX_PhotonManager::MyPhotonViewID");
  return {};
}
std::optional<int> VKX_PhotonManager::GetOpponentsCarId() const {
  NotBuilt("VKX_PhotonManager::GetOpponentsCarId");
  return {};
}
void VKX_PhotonManager::CleanupRace(int) { NotBuilt("VKX_PhotonManager::CleanupRace"); }
void VKX_PhotonManager::CancelSearch() { NotBuilt("VKX_PhotonManager::CancelSearch"); }
void VKX_PhotonManager::ConnectToServer(bool, const std::string&) { NotBuilt("VKX_PhotonManager::ConnectToServer"); }
