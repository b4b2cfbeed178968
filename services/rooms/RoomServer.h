#pragma once
#include "services/rooms/RoomHall.h"

struct _ENetHost;
struct _ENetPeer;

namespace services::rooms {

// The room service on the network: a RoomHall that players reach over UDP.
class RoomServer {
 public:
  struct Settings {
    std::string address = "127.0.0.1";  // "0.0.0.0" opens it to other machines
    uint16_t port = 0;                  // 0: any that is free
    std::vector<PropertyRule> rules;
    std::vector<DataRule> dataRules;  // none: nothing is kept for players
    std::filesystem::path dataFile;
    // Connections from one address: enough for a school or a mobile network behind it. Tests play many on one machine.
    int mostOfAddress = 400;
  };
  explicit RoomServer(const Settings& settings);  // throws when the port is taken
  ~RoomServer();
  uint16_t Port() const;
  void Step(float patience);  // seconds to wait for a message when none is there
  double EmptyFor() const;    // seconds without players and rooms

 private:
  void DropWhoReadsNothing();
  void Send(RoomHall::Peer to, std::string_view bytes, RoomHall::Delivery delivery);

  _ENetHost* host = nullptr;
  std::map<RoomHall::Peer, _ENetPeer*> peers;
  RoomHall::Peer lastPeer = 0;
  RoomHall hall;
  const double started;
  double lastBusy, queuesLookedAt;
};

}  // namespace services::rooms
