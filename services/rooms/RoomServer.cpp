#include "services/rooms/RoomServer.h"

#include <enet/enet.h>

#include "engine/base/Time.h"
#include "services/rooms/RoomLink.h"

namespace services::rooms {
namespace {

constexpr size_t mostConnections = 4000;               // the transport ends at 4095
constexpr size_t mostUnfinished = largestMessage * 8;  // bytes of one player's messages that have not come whole
constexpr double keptWhileEmpty = 240;                 // seconds

}  // namespace

RoomServer::RoomServer(const Settings& settings)
    : hall(settings.rules), started(engine::Time::RealNow()), lastBusy(started) {
  StartTransport();
  ENetAddress address{ENET_HOST_ANY, settings.port};
  if (enet_address_set_host_ip(&address, settings.address.c_str()) != 0)
    throw std::runtime_error("rooms cannot be served at " + settings.address);
  host = enet_host_create(&address, mostConnections, linkChannels, 0, 0);
  if (!host) throw std::runtime_error(fmt::format("port {} is taken", settings.port));
  host->maximumPacketSize = largestAnswer;  // for what is sent; RoomHall refuses long messages of players
  host->maximumWaitingData = mostUnfinished;
  if (!settings.dataRules.empty()) hall.data = std::make_unique<SharedData>(settings.dataRules, settings.dataFile);
  hall.send = [this](RoomHall::Peer to, std::string_view bytes, RoomHall::Delivery delivery) {
    Send(to, bytes, delivery);
  };
  hall.drop = [this](RoomHall::Peer peer) {
    if (const auto found = peers.find(peer); found != peers.end()) enet_peer_disconnect_later(found->second, 0);
  };
}

RoomServer::~RoomServer() {
  for (const auto& [number, peer] : peers) enet_peer_disconnect_now(peer, 0);
  enet_host_destroy(host);
}

uint16_t RoomServer::Port() const {
  ENetAddress address{};
  enet_socket_get_address(host->socket, &address);
  return address.port;
}

void RoomServer::Send(RoomHall::Peer to, std::string_view bytes, RoomHall::Delivery delivery) {
  const auto found = peers.find(to);
  if (found != peers.end()) SendPacket(found->second, bytes, delivery == RoomHall::Delivery::Safe);
}

void RoomServer::Step(float patience) {
  ENetEvent event;
  int left = 1000;  // so that a flood does not hold up the rest
  for (int found = Attend(host, &event, uint32_t(patience * 1000)); found > 0 && --left > 0;
       found = enet_host_service(host, &event, 0)) {
    const auto number = RoomHall::Peer(reinterpret_cast<uintptr_t>(event.peer->data));
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
      SetPatience(event.peer);
      peers[++lastPeer] = event.peer;
      event.peer->data = reinterpret_cast<void*>(uintptr_t(lastPeer));
      hall.Connected(lastPeer);
    } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
      peers.erase(number);
      hall.Disconnected(number);
    } else {
      hall.Received(number, {reinterpret_cast<const char*>(event.packet->data), event.packet->dataLength});
      enet_packet_destroy(event.packet);
    }
  }
  const double now = engine::Time::RealNow();
  hall.Step(now - started);
  if (!hall.Empty()) lastBusy = now;
}

double RoomServer::EmptyFor() const { return engine::Time::RealNow() - lastBusy; }

int ServeRooms(const RoomServer::Settings& settings) {
  RoomServer server(settings);
  engine::Log("[RoomServer] serves rooms at {}:{}", settings.address, server.Port());
  constexpr float patience = 0.02f;
  while (server.EmptyFor() < keptWhileEmpty) server.Step(patience);
  return 0;
}

}  // namespace services::rooms
