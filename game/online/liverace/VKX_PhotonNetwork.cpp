#include "game/online/liverace/VKX_PhotonNetwork.h"

REGISTER(VKX_PhotonNetwork)
int VKX_PhotonNetwork::ViewID() const {
  NotBuilt("VKX_PhotonNetwork::ViewID");
  return {};
}
bool VKX_PhotonNetwork::IsMatchedOpponent(const VKX_PhotonNetwork*) const {
  NotBuilt("VKX_PhotonNetwork::IsMatchedOpponent");
  return {};
}
