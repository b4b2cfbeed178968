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
    std::vector<DataRule> dataRules;  // empty: nothing is stored for players
    std::filesystem::path dataFile;
    // Largest number of connections from one address: enough for a school or a mobile network behind it. Tests need
    // more, because all their players are on one machine.
    int mostOfAddress = 400;
  };
  explicit RoomServer(const Settings& settings);  // throws when the port is taken
  ~RoomServer();
  uint16_t Port() const;
  void Step(float timeout);  // `timeout`: seconds to wait if there is no message
  double EmptyFor() const;   // seconds without players and rooms

 private:
  void CheckQueues();
  void Send(RoomHall::Peer to, std::string_view bytes, RoomHall::Delivery delivery);

  std::unique_ptr<_ENetHost, void (*)(_ENetHost*)> host;
  std::map<RoomHall::Peer, _ENetPeer*> peers;
  RoomHall::Peer lastPeer = 0;
  RoomHall hall;
  const double started;
  double lastBusy, queuesCheckedAt;
};

}  // namespace services::rooms
