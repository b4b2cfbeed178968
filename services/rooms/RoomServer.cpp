#include "services/rooms/RoomServer.h"

#include <enet/enet.h>
#include <linux/filter.h>
#include <sys/socket.h>

#include <cerrno>
#include <cstring>

#include "engine/base/Time.h"
#include "services/rooms/RoomLink.h"

namespace services::rooms {
namespace {

constexpr size_t maxConnections = 4000;                    // the transport allows 4095
constexpr size_t maxIncompleteBytes = maxMessageSize * 8;  // bytes of a player's messages that are incomplete or unread
// What may wait to be sent to one player. The transport goes through all of it whenever it sends anything.
constexpr size_t maxQueuedBytes = maxAnswerSize * 4, maxQueuedMessages = 2000;
constexpr size_t maxEarlyMessages = 1000;  // messages of one player that wait for an earlier one
constexpr double queuesInterval = 1;       // seconds between checks of the queues
constexpr double maxReadTime = 0.02;       // seconds per step for reading players' messages
constexpr double fetchInterval = 0.003;    // longest time in seconds between reads from the network
// An address may add one new player in ten minutes for every four connections that it may have.
constexpr int connectionsForNewId = 4;
// Messages per second, for each connection that an address may have, whether used or not. Together this is enough for
// 200 players who drive around in full cities. The comment at `rooms` in settings.json repeats this number.
constexpr int messagesOfConnection = 5;

// Whether too much is waiting to be sent to a player.
bool ReadsTooSlowly(ENetPeer& peer) {
  ENetList* const lists[] = {
      &peer.outgoingCommands,
      &peer.sentReliableCommands,
#if ENET_VERSION >= ENET_VERSION_CREATE(1, 3, 18)
      &peer.outgoingSendReliableCommands,
#endif
  };
  size_t messages = 0, bytes = 0;
  for (ENetList* list : lists)
    for (auto at = enet_list_begin(list); at != enet_list_end(list); at = enet_list_next(at)) {
      ++messages;
      bytes += reinterpret_cast<const ENetOutgoingCommand*>(at)->fragmentLength;
    }
  return messages > maxQueuedMessages || bytes > maxQueuedBytes;
}

size_t EarlyMessages(ENetPeer& peer) {
  size_t count = 0;
  for (size_t i = 0; i < peer.channelCount; ++i) count += enet_list_size(&peer.channels[i].incomingReliableCommands);
  return count;
}

// Makes the system drop packets that are empty or too long. The transport would stop reading at each of them, so a few
// thousand per second would keep it from reading others.
void DropUnreadablePackets(ENetSocket socket) {
  constexpr uint32_t header = 8;  // bytes; the filter also sees the UDP header
  sock_filter steps[] = {
      BPF_STMT(BPF_LD | BPF_W | BPF_LEN, 0),
      BPF_JUMP(BPF_JMP | BPF_JGT | BPF_K, header + ENET_PROTOCOL_MAXIMUM_MTU, 1, 0),
      BPF_JUMP(BPF_JMP | BPF_JGT | BPF_K, header, 1, 0),
      BPF_STMT(BPF_RET | BPF_K, 0),  // drops the packet
      BPF_STMT(BPF_RET | BPF_K, UINT32_MAX),
  };
  const sock_fprog filter{std::size(steps), steps};
  if (setsockopt(socket, SOL_SOCKET, SO_ATTACH_FILTER, &filter, sizeof(filter)) != 0)
    engine::LogWarning("[RoomServer] empty packets cannot be dropped: {}", std::strerror(errno));
}

// Prepares a slot for a new connection. Frees one if necessary and possible.
void FreeSlot(ENetHost* host) {
  // The transport may leave a connection that has ended in its list of those with events. If its slot were used again,
  // the list would lose others.
  ENetList* queue = &host->dispatchQueue;
  for (auto at = enet_list_begin(queue); at != enet_list_end(queue);) {
    auto* peer = reinterpret_cast<ENetPeer*>(at);
    at = enet_list_next(at);
    if (peer->state == ENET_PEER_STATE_DISCONNECTED) enet_list_remove(&peer->dispatchList);
  }
  // If all slots are taken, or all that the sender's address may have, frees that of the unconfirmed connection that
  // was answered longest ago. Otherwise a few packets with forged senders would keep everybody out.
  const std::span slots(host->peers, host->peerCount);
  const auto ofSender = [&](const ENetPeer& peer) {
    return peer.state != ENET_PEER_STATE_DISCONNECTED && peer.address.host == host->receivedAddress.host;
  };
  const bool addressIsFull = size_t(std::ranges::count_if(slots, ofSender)) >= host->duplicatePeers;
  // 0: the slot is free; UINT32_MAX: it must not be freed.
  const auto answeredAt = [&](const ENetPeer& peer) -> uint32_t {
    if (addressIsFull && !ofSender(peer)) return UINT32_MAX;
    if (peer.state == ENET_PEER_STATE_DISCONNECTED) return 0;
    return peer.state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT && peer.lastSendTime ? peer.lastSendTime : UINT32_MAX;
  };
  ENetPeer& oldest = *std::ranges::min_element(slots, {}, answeredAt);
  if (answeredAt(oldest) < UINT32_MAX) enet_peer_reset(&oldest);
}

// Whether too many messages before this one are missing. The transport keeps such messages, and compares each new one
// with all of them, so thousands would stop the service.
bool IsTooFarAhead(const ENetHost& host, uint8_t channel, uint16_t number) {
  constexpr int maxAhead = 2 * int(maxEarlyMessages);
  const size_t sender = size_t(host.receivedData[0] << 8 | host.receivedData[1]) & ENET_PROTOCOL_MAXIMUM_PEER_ID;
  if (sender >= host.peerCount || channel >= host.peers[sender].channelCount) return false;  // the transport drops it
  const uint16_t last = host.peers[sender].channels[channel].incomingReliableSequenceNumber;
  return int16_t(ENET_NET_TO_HOST_16(number) - last) > maxAhead;
}

// Returns 1 to drop packets with messages that are too long, or of kinds that SendPacket() never uses. The transport
// would keep any number of these, and reserve memory for all fragments that a message only claims to have.
int DropUnusualPackets(ENetHost* host, ENetEvent*) {
  constexpr uint32_t maxFragments = maxMessageSize / 256;  // each holds more than 500 bytes
  const uint8_t *at = host->receivedData, *const end = at + host->receivedDataLength;
  constexpr uint8_t hasTime = ENET_PROTOCOL_HEADER_FLAG_SENT_TIME >> 8;
  at += *at & hasTime ? sizeof(ENetProtocolHeader) : sizeof(ENetProtocolHeader::peerID);
  while (at < end) {
    const auto& command = *reinterpret_cast<const ENetProtocol*>(at);
    const uint8_t kind = command.header.command & ENET_PROTOCOL_COMMAND_MASK;
    const size_t size = kind < ENET_PROTOCOL_COMMAND_COUNT ? enet_protocol_command_size(kind) : 0;
    if (size == 0 || size > size_t(end - at)) return 0;  // the transport stops here, too
    at += size;
    switch (kind) {
      case ENET_PROTOCOL_COMMAND_SEND_RELIABLE:
        if (IsTooFarAhead(*host, command.header.channelID, command.header.reliableSequenceNumber)) return 1;
        at += ENET_NET_TO_HOST_16(command.sendReliable.dataLength);
        break;
      case ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED:
        at += ENET_NET_TO_HOST_16(command.sendUnsequenced.dataLength);
        break;
      case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:
        if (ENET_NET_TO_HOST_32(command.sendFragment.fragmentCount) > maxFragments ||
            ENET_NET_TO_HOST_32(command.sendFragment.totalLength) > maxMessageSize ||
            IsTooFarAhead(*host, command.header.channelID, command.sendFragment.startSequenceNumber))
          return 1;
        at += ENET_NET_TO_HOST_16(command.sendFragment.dataLength);
        break;
      case ENET_PROTOCOL_COMMAND_DISCONNECT:
        // The transport can't confirm this without a time, and would keep the slot for ever.
        if ((command.header.command & ENET_PROTOCOL_COMMAND_FLAG_ACKNOWLEDGE) && !(*host->receivedData & hasTime))
          return 1;
        break;
      case ENET_PROTOCOL_COMMAND_CONNECT:
        if (at < end) return 1;  // players send it alone
        FreeSlot(host);
        break;
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:
      case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT:
        return 1;
    }
  }
  return 0;
}

}  // namespace

RoomServer::RoomServer(const Settings& settings)
    : host(nullptr, enet_host_destroy),
      hall(settings.rules),
      started(engine::Time::RealNow()),
      lastBusy(started),
      queuesCheckedAt(started) {
  StartTransport();
  ENetAddress address{ENET_HOST_ANY, settings.port};
  if (enet_address_set_host_ip(&address, settings.address.c_str()) != 0)
    throw std::runtime_error("rooms cannot be served at " + settings.address);
  host.reset(enet_host_create(&address, maxConnections, linkChannels, 0, 0));
  if (!host)
    throw std::runtime_error(
        fmt::format("rooms cannot be served at {}:{}: {}", settings.address, settings.port, std::strerror(errno)));
  DropUnreadablePackets(host->socket);
  host->maximumPacketSize = maxAnswerSize;  // also applies to what players send, but RoomHall refuses long messages
  host->maximumWaitingData = maxIncompleteBytes;
  host->intercept = DropUnusualPackets;
  host->duplicatePeers = size_t(settings.mostOfAddress);
  hall.maxRoomsPerAddress = size_t(settings.mostOfAddress);
  hall.newIdsPerAddress = std::max(1, settings.mostOfAddress / connectionsForNewId);
  hall.maxMessagesPerAddress = settings.mostOfAddress * messagesOfConnection;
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
}

uint16_t RoomServer::Port() const {
  ENetAddress address{};
  enet_socket_get_address(host->socket, &address);
  return address.port;
}

void RoomServer::Send(RoomHall::Peer to, std::string_view bytes, RoomHall::Delivery delivery) {
  const auto found = peers.find(to);
  if (found != peers.end()) SendPacket(found->second, bytes, delivery == RoomHall::Delivery::Reliable);
}

void RoomServer::Step(float timeout) {
  ENetEvent event;
  int found = WaitForEvent(host.get(), &event, uint32_t(timeout * 1000));
  double fetched = engine::Time::RealNow();
  const double end = fetched + maxReadTime;  // so that a flood of messages doesn't delay the answers to earlier ones
  for (; found > 0; found = enet_host_service(host.get(), &event, 0)) {
    hall.SetTime(engine::Time::RealNow() - started);
    const auto number = RoomHall::Peer(reinterpret_cast<uintptr_t>(event.peer->data));
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
      SetTimeouts(event.peer);
      peers[++lastPeer] = event.peer;
      event.peer->data = reinterpret_cast<void*>(uintptr_t(lastPeer));
      hall.Connected(lastPeer, event.peer->address.host);
    } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
      peers.erase(number);
      hall.Disconnected(number);
    } else {
      hall.Received(number, {reinterpret_cast<const char*>(event.packet->data), event.packet->dataLength});
      enet_packet_destroy(event.packet);
    }
    const double now = engine::Time::RealNow();
    if (now > end) break;
    if (now - fetched < fetchInterval) continue;
    // The system only buffers few messages for this program. Empties the buffer, so that none get lost.
    enet_host_service(host.get(), nullptr, 0);
    fetched = engine::Time::RealNow();
  }
  const double now = engine::Time::RealNow();
  if (now - queuesCheckedAt >= queuesInterval) {
    queuesCheckedAt = now;
    CheckQueues();
  }
  hall.Step(now - started);
  if (!hall.Empty()) lastBusy = now;
}

// Disconnects players for whom too much has to be kept in memory.
void RoomServer::CheckQueues() {
  std::map<RoomHall::Peer, const char*> faults;
  for (const auto& [number, peer] : peers) {
    if (ReadsTooSlowly(*peer)) faults[number] = "they read nothing";
    if (EarlyMessages(*peer) > maxEarlyMessages) faults[number] = "they leave out a message";
  }
  for (const auto& [number, fault] : faults) {
    hall.Warn(number, fmt::format("is dropped: {}", fault));
    enet_peer_disconnect_now(peers.at(number), 0);
    peers.erase(number);
    hall.Disconnected(number);
  }
}

double RoomServer::EmptyFor() const { return engine::Time::RealNow() - lastBusy; }

}  // namespace services::rooms
