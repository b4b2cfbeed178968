#include "services/rooms/NetView.h"

namespace services::rooms {

REGISTER(NetView)

std::map<std::string, RemoteFunctions::Function>& RemoteFunctions::All() {
  static std::map<std::string, Function> all;
  return all;
}

bool NetView::IsMine() const {
  if (!client || !id) return false;
  return owner ? owner == client->Number() : client->IsMaster();
}

const RoomPlayer* NetView::Owner() const {
  if (!client || !client->Room()) return nullptr;
  const auto& players = client->Room()->players;
  const auto found = players.find(owner ? owner : client->Room()->master);
  return found == players.end() ? nullptr : &found->second;
}

void NetView::Observe(Streamed* component) {
  if (!engine::Contains(observed, component)) observed.push_back(component);
}

bool NetView::SendCall(const std::string& function, To to, int player, Json arguments) {
  if (!client || !client->Room() || !id) return false;
  return client->Send(services::rooms::Call{id, function, std::move(arguments), to, player, client->Time()});
}

// Its client may have been destroyed earlier in the same frame.
void NetView::OnDestroy() {
  if (!RoomClient::Exists(client)) return;
  if (client->Room() && IsMine()) client->Send(RemoveView{id});
  // The player may have returned already, with a new view of the same id.
  if (!client->View(id)) client->views.erase(id);
}

}  // namespace services::rooms
