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

inline constexpr size_t linkChannels = 2;  // for what must arrive, and for what may get lost
void StartTransport();
void SetPatience(_ENetPeer* peer);  // how soon a silent line counts as cut
// Waits up to `patience` milliseconds for the next event, like enet_host_service. Time in which this whole program
// stood still, because the machine slept, does not count as silence of the other side.
int Attend(_ENetHost* host, _ENetEvent* event, uint32_t patience);
void SendPacket(_ENetPeer* peer, std::string_view bytes, bool safe);

// A player's connection to a room server, on a thread of its own: loading a scene must not end it. The main thread
// hands over and fetches messages whenever it likes.
class RoomLink {
 public:
  enum class State { Connecting, Open, Closed };

  RoomLink(std::string host, uint16_t port);
  ~RoomLink();  // says good-bye
  State Now() const { return state; }
  void Send(std::string bytes, bool safe);
  struct Message {
    std::string bytes;
    double came;  // real time: frames may be slow to fetch it
  };
  std::deque<Message> Fetch();  // all that has come, in order

  // For trying out what happens on a bad line; holds for all connections of this program.
  struct Weather {
    double delay = 0, jitter = 0;  // seconds, each way
    double loss = 0;               // share of what need not arrive
    double cutUntil = 0;           // real time
  };
  static void SetWeather(Weather weather);

 private:
  void Work(std::string host, uint16_t port);

  std::atomic<State> state = State::Connecting;
  std::atomic<bool> ending = false;
  std::mutex lock;  // of the lists
  std::deque<std::string> sending[2];
  std::deque<Message> received;
  std::thread thread;  // stays last: it uses the others from the start
};

}  // namespace services::rooms
