#pragma once
#include <atomic>
#include <deque>
#include <mutex>
#include <thread>

#include "services/rooms/RoomMessages.h"

struct _ENetEvent;
struct _ENetHost;
struct _ENetPeer;

namespace services::rooms {

inline constexpr size_t linkChannels = 2;  // for reliable messages, and for those that may get lost
void StartTransport();
void SetTimeouts(_ENetPeer* peer);  // how soon a silent connection counts as lost
// Waits up to `timeout` milliseconds for the next event, like enet_host_service. If this program stood still because
// the machine was asleep, that time doesn't count towards the timeouts.
int WaitForEvent(_ENetHost* host, _ENetEvent* event, uint32_t timeout);
void SendPacket(_ENetPeer* peer, std::string_view bytes, bool reliable);

// A player's connection to a room server. It has a thread of its own, so that loading a scene doesn't end it. The main
// thread can send and fetch messages at any time.
class RoomLink {
 public:
  enum class State { Connecting, Open, Closed };

  RoomLink(std::string host, uint16_t port);
  ~RoomLink();  // disconnects properly
  State GetState() const { return state; }
  void Send(std::string bytes, bool reliable);
  struct Message {
    std::string bytes;
    double came;  // real time of arrival, which may be long before a slow frame fetches it
  };
  std::deque<Message> Fetch();  // everything that has arrived, in order

  // Simulates a bad connection, for all connections of this program.
  struct Conditions {
    double delay = 0, jitter = 0;  // seconds, each way
    double loss = 0;               // fraction of unreliable messages
    double cutUntil = 0;           // real time until which the connection is interrupted
  };
  static void SimulateConditions(Conditions conditions);

 private:
  void Work(std::string host, uint16_t port);

  std::atomic<State> state = State::Connecting;
  std::atomic<bool> ending = false;
  std::mutex lock;                     // guards what follows
  std::deque<std::string> sending[2];  // the index is `reliable`
  std::deque<Message> received;
  size_t unreadBytes = 0;  // in `received`
  std::thread thread;      // must stay last: it uses the other members from the start
};

}  // namespace services::rooms
